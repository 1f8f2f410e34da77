#include "worksheets/payments_on_account.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/income/claim_reasons.h"
#include "engine/output/box_notes.h"
#include "engine/output/warnings.h"
#include "records/client_years.h"
#include "records/fields/foreign.h"
#include "records/fields/property.h"
#include "records/fields/repayment.h"
#include "records/fields/self_employment.h"
#include "records/file_manager.h"
#include "records/layouts.h"
#include "records/tax_account.h"
#include "rules/tax_years.h"
#include "store/involvements.h"
#include "store/told_year.h"
#include "taxdata/ceased_sources.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/results.h"
#include "worksheets/run_records.h"

namespace quay {
namespace {

constexpr int kReadFailed = 3132;

std::string reason_of(const Record& claim) {
  std::string own_text = claim.text(payments_claim::kOwnReason);
  for (const TextField line : payments_claim::kFurtherLinesOfReason) {
    if (const std::string text = claim.text(line); !text.empty()) own_text += "\n" + text;
  }
  return PracticeCategoryName(claim.integer(payments_claim::kReason), own_text);
}

std::optional<PaymentsClaim> claim_for_next_year() {
  return find_payments_claim(current_client().client_id, current_client().tax_year + 1);
}

bool has_ceased(std::int32_t business) {
  constexpr std::size_t kCeasedAt = 53;
  RawRecord record;
  Open_KELP1201();
  KELP1201().key = {business};
  const int answer = KELP1201().read_raw(op::Equal, record);
  if (answer != status::Ok && !ends_search(answer)) BTError(&KELP1201(), "TradeCeased", kReadFailed);
  Close_KELP1201();
  if (answer != status::Ok) return false;
  const DayNumber ceased = record.long_at(kCeasedAt);
  return ceased != kNoDate && ceased <= current_client().year_end;
}

bool has_ceased_trade() {
  for (const Record& trade : read_run_records(trade_page::layout(), trade_page::kRecord)) {
    if (has_ceased(trade.integer(trade_page::kBusiness))) return true;
  }
  return false;
}

// Of what bears tax without any being deducted, beside what has ceased.
bool another_source_goes_on() {
  using namespace PersonalTax::Data;
  const CurrentClientContext& client = current_client();
  const TaxData& figures = tax_data();
  for (const Record* lettings :
       {&figures.PropertyRecordCopy1, &figures.PropertyRecordCopy2, &figures.PropertyRecordCopy3}) {
    if (is_positive(lettings->money(property_page::kTaxableProfit))) return true;
  }
  const Record abroad = read_run_record(foreign_property_totals::layout(), foreign_property_totals::kRecord);
  if (is_positive(abroad.money(foreign_property_totals::kChargeable))) return true;
  InvolvementsDA trades(client.int_ref());  // also those that only begin in the next year, for which the payments are
  trades.Read(InvolvementsDA::kTrades, client.year_start, tax_year_end(client.tax_year + 1));
  return std::ranges::any_of(trades.get_Trades(), [&](const TradeData& trade) {
    return trade.ended == kNoDate || trade.ended > client.year_end;
  });
}

PaymentsOnAccount smaller(const PaymentsOnAccount& a, const PaymentsOnAccount& b) {
  return {quay::smaller(a.first, b.first), quay::smaller(a.second, b.second)};
}

}  // namespace

std::optional<mm_buffer> payment_on_account_of_worksheets() {
  if (TaxDuePaymentsRecord due; current_client().tax_year <= kFirstYearOfWorksheets) {
    return read_result(due) ? std::optional(due.payment_on_account) : std::nullopt;
  }
  NextYearPaymentsResult next_year;
  return read_result(next_year) ? std::optional(next_year.payment_on_account) : std::nullopt;
}

bool payments_on_account_are_unknown(std::int32_t client_id, int tax_year) {
  using namespace account_type;
  if (std::ranges::count(years_of_client(client_id), tax_year - 1) == 0) return false;
  return !is_in_tax_account(client_id, tax_year, FirstPaymentOnAccount) &&
         !is_in_tax_account(client_id, tax_year - 1, BalancingPayment) &&
         !is_in_tax_account(client_id, tax_year - 1, OverpaidBalance);
}

std::optional<PaymentsClaim> find_payments_claim(std::int32_t client_id, int tax_year) {
  Record claim(payments_claim::layout());
  Open_KELP4000();
  KELP4000().key = {payments_claim::kRecord, client_id, tax_year};
  const int answer = KELP4000().read(op::Equal, &claim);
  if (answer != status::Ok && !ends_search(answer)) BTError(&KELP4000(), "PaymentsOnAccountClaim", kReadFailed);
  Close_KELP4000();
  if (answer != status::Ok) return std::nullopt;
  return PaymentsClaim{{claim.real(payments_claim::kFirstPayment), claim.real(payments_claim::kSecondPayment)},
                       reason_of(claim)};
}

ReducedPayment ApplyPaymentsOnAccountClaim(const mm_buffer& computed_payment) {
  const auto claim = claim_for_next_year();
  if (!claim) return {};
  TaxData& figures = tax_data();
  const mm_buffer& first = claim->reduced.first;
  const bool reduces = is_above(computed_payment, first) || is_above(computed_payment, claim->reduced.second);
  if (!reduces && !figures.ComputationFileFound) return {};

  figures.IncomeTaxResults[IncomeTaxFigure::kReducedPaymentOnAccount] = first.amount;
  figures.IncomeTaxResults[IncomeTaxFigure::kReductionIsClaimed] = 1;
  figures.ClaimReason = "Reason for claim" +
                        std::string(current_client().tax_year < kFirstYearOfNewReturn ? ":\n" : " -\n") +
                        claim->reason + "\n";
  WriteBoxNote(figures.ClaimReason, kMainReturnNotes, 0, 0, 14, ReturnPage::TaxCalculationQuestion18);
  return {true, first};
}

PaymentsOnAccount in_pence(double each) {
  return {ttround(each, 2, kTruncate), ttround(each, 2, kRoundUp)};
}

bool next_file_takes_payments_of_print(const PaymentsOnAccount& asked) {
  const CurrentClientContext& client = current_client();
  const auto told = PersonalTax::Data::told_year(client.int_ref(), client.tax_year + 1);
  if (!told) return false;
  const JsonValue* payments = told->member("payments_on_account");
  if (!payments) return true;
  const double paid = pounds_in(*payments, "january_paid") + pounds_in(*payments, "july_paid");
  return payments->kind == JsonValue::Kind::Object && !payments->member("january") && !payments->member("july") &&
         !is_above(paid, asked.first + asked.second);
}

NextPayments next_payments() {
  const std::int32_t client = current_client().client_id;
  const int next_year = current_client().tax_year + 1;
  const bool has_file = tax_data().ComputationFileFound, is_online = tax_data().has_online_result();
  const mm_buffer of_worksheets = payment_on_account_of_worksheets().value_or(mm_buffer());
  const PaymentsOnAccount computed = has_file ? in_pence(result_figure(Result::kPaymentOnAccountWithoutAClaim))
                                              : PaymentsOnAccount{of_worksheets, of_worksheets};
  const auto claim = find_payments_claim(client, next_year);
  const PaymentsOnAccount asked = has_file ? in_pence(result_figure(Result::kPaymentOnAccount))
                                  : claim  ? smaller(computed, claim->reduced)
                                           : computed;
  const bool were_entered =
      payments_on_account_were_entered(client, next_year) && !next_file_takes_payments_of_print(asked);
  if (!is_online && !were_entered) return {computed, asked, asked};
  const PaymentsOnAccount charged = GetPaymentsOnAccountCharged(client, next_year),
                          outstanding = GetPaymentsOnAccountOutstanding(client, next_year);
  if (is_online) return {charged, outstanding, outstanding};
  return {charged, has_file ? asked : outstanding, asked};
}

void warn_of_ceased_trade() {
  if (!source_has_ceased() && !has_ceased_trade()) return;
  if (!is_positive(next_payments().due.first)) return;
  const auto claim = claim_for_next_year();  // one to pay nothing has only its reason
  if (claim && (IsMegaSet(claim->reduced.first) || IsMegaSet(claim->reduced.second) || !claim->reason.empty())) return;
  const std::string changed_hands =
      "  If the client carries it on with a partner, or alone after one, docs/trades.md tells how to enter that.";
  if (another_source_goes_on()) {
    return warn_about_return("One trade has ceased, while others or lettings go on." + changed_hands +
                             "  If the next year's tax will be less, enter \"reduced_payments_on_account\".");
  }
  warn_about_return(
      "Trade has ceased.  Next year's payment on account may not be required.  Please make a claim to reduce "
      "to zero if payments will not apply." +
      changed_hands);
}

}  // namespace quay
