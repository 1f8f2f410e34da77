#include "reports/tax_computation/payments_warnings.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "engine/client/after_death.h"
#include "engine/client/current_client.h"
#include "engine/client/repayment_account.h"
#include "engine/client/told_of_year.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "records/fields/repayment.h"
#include "records/payments_on_account.h"
#include "records/tax_account.h"
#include "rules/tax_years.h"
#include "session/earlier_years.h"
#include "store/return_dates.h"
#include "store/told_year.h"
#include "trading/trades.h"
#include "worksheets/results.h"

namespace quay {
namespace {

constexpr const char* kPayments = "payments_on_account";

// HMRC can't have asked for any before it knew of the business, but may have for the one before or for a letting.
bool has_only_new_business() {
  const CurrentClientContext& client = current_client();
  const std::vector<Trade> trades = trades_of(client.int_ref());
  const auto is_new = [&](const Trade& trade) { return trade.dates(client.tax_year).joined >= client.year_start; };
  const auto is_long_gone = [&](const Trade& trade) { return trade.ended_before(client.tax_year - 1); };
  IncomeResult income;
  return std::ranges::any_of(trades, is_new) &&
         std::ranges::all_of(trades, [&](const Trade& trade) { return is_new(trade) || is_long_gone(trade); }) &&
         read_result(income) && is_zero(income.property_total);
}

void warn_of_missing_payments(const AmountsDue& due) {
  const CurrentClientContext& client = current_client();
  const std::string problem = strprintf("No payments on account of %d are known, so ", client.tax_year) +
                              (is_positive(due.balance + due.first_on_account) ? "none come off what is due. "
                                                                               : "they are missing from the refund. ");
  if (told_of_year(kPayments)) return;
  if (misses_payments_on_account(client.client_id, client.tax_year)) {
    warn_on_print(problem + strprintf("Print %d as final, or enter \"payments_on_account\".", client.tax_year - 1));
    return;
  }
  const bool holds_year_before = std::ranges::count(years_of_client(client.client_id), client.tax_year - 1) > 0;
  const bool are_known = is_in_tax_account(client.client_id, client.tax_year, account_type::FirstPaymentOnAccount);
  if (!holds_year_before && !are_known && !has_only_new_business()) {
    warn_on_print(problem + "Enter \"payments_on_account\", or 0 if HMRC asked for none.");
  }
}

std::string to_pay_or_get(double balance) {
  if (is_zero(balance)) return "nothing is to pay";
  return strprintf("£%.2f is to %s", std::abs(balance), balance > 0 ? "pay" : "get back");
}

bool tells_what_was_paid(const PMCO_INT_REF& client, int tax_year) {
  const auto told = PersonalTax::Data::told_year(client, tax_year);
  const JsonValue* payments = told ? told->member(kPayments) : nullptr;
  return payments && (payments->member("january_paid") || payments->member("july_paid"));
}

// What of the year's payments on account comes off and isn't paid, and whether the practice knows that.
struct UnpaidPayments {
  double amount = 0;
  bool is_told = false;
};

UnpaidPayments unpaid_payments() {
  const CurrentClientContext& client = current_client();
  const PaymentsOnAccount due = GetPaymentsOnAccountOutstanding(client.client_id, client.tax_year),
                          made = GetPaymentsOnAccountMade(client.client_id, client.tax_year);
  const double paid = (made.first + made.second).amount;
  return {std::max((due.first + due.second).amount - paid, 0.0),
          is_positive(paid) || tells_what_was_paid(client.int_ref(), client.tax_year)};
}

// With the next payment on account, as the page has both in one sum.
std::string really_due(const AmountsDue& amounts, double unpaid) {
  const double for_year = amounts.balance.amount + unpaid, in_all = for_year + amounts.first_on_account.amount;
  const std::string text = to_pay_or_get(for_year) + " for the year";
  if (!is_positive(amounts.first_on_account) || !is_positive(in_all)) return text;
  return text + strprintf(is_positive(for_year) ? ", and £%.2f in all by 31 January %d"
                                                : ", but £%.2f is to pay in all by 31 January %d",
                          in_all, current_client().tax_year + 1);
}

// Else it only lowers what is due in January.
bool is_refund(const mm_buffer& balance, const AmountsDue& amounts) {
  return is_negative(balance + amounts.first_on_account);
}

void warn_of_unpaid_payments(const AmountsDue& amounts) {
  const CurrentClientContext& client = current_client();
  const auto [unpaid, is_told] = unpaid_payments();
  if (!is_positive(unpaid)) return;
  const std::string really = really_due(amounts, unpaid);
  if (is_told) {
    warn_on_print(
        strprintf("£%.2f of the payments on account of %d isn't paid, though it comes off here. So %s. What has "
                  "been paid since is entered as \"january_paid\" and \"july_paid\".",
                  unpaid, client.tax_year, really.c_str()));
  } else if (is_refund(amounts.balance, amounts)) {
    warn_on_print(
        strprintf("The refund is right only if the payments on account of %d, £%.2f, were paid. If not, %s. Enter "
                  "\"january_paid\" and \"july_paid\" in \"payments_on_account\".",
                  client.tax_year, unpaid, really.c_str()));
  }
}

// HMRC may round them otherwise.
bool are_alike(const PaymentsOnAccount& some, const PaymentsOnAccount& others) {
  constexpr double kRounding = 1;
  return std::abs((some.first - others.first).amount) < kRounding &&
         std::abs((some.second - others.second).amount) < kRounding;
}

std::string both_of(const PaymentsOnAccount& payments) {
  if (is_zero(payments.first + payments.second)) return "nothing";
  return strprintf("£%.2f and £%.2f", payments.first.amount, payments.second.amount);
}

std::string rose_or_fell(const mm_buffer& more_tax) {
  return strprintf("%s by £%.2f", is_positive(more_tax) ? "rose" : "fell", std::abs(more_tax.amount));
}

const char* advice_on_return(int tax_year) {
  return tax_year < kFirstYearOfNewReturn ? "Amend its return if HMRC has it"
                                          : "Say \"amends_return\" there if HMRC has its return";
}

}  // namespace

std::string change_since_print(const PMCO_INT_REF& client, int tax_year, const std::optional<mm_buffer>& owed) {
  const auto printed = PersonalTax::Data::data_of<PersonalTax::Data::PostedYearDA>(client, tax_year);
  const PaymentsOnAccount then{printed.get_FirstCameOff(), printed.get_SecondCameOff()},
      now = GetPaymentsOnAccountOutstanding(client.id, tax_year);
  if (is_negative(then.first)) return {};
  const bool has_other_payments = !are_alike(then, now);
  const bool knows_tax = owed && !printed.get_ChangedSince();  // else the import has told to print the year again
  const mm_buffer more_tax = knows_tax ? *owed - printed.get_Owed() : mm_buffer();
  if (!has_other_payments && is_zero(more_tax)) return {};

  std::string text = strprintf("Since %d was printed, ", tax_year);
  if (!is_zero(more_tax)) text += "its tax " + rose_or_fell(more_tax);
  if (has_other_payments) {
    text += strprintf("%sits payments on account went from %s to %s", is_zero(more_tax) ? "" : ", and ",
                      both_of(then).c_str(), both_of(now).c_str());
  }
  text += ". ";
  if (has_other_payments && is_positive(then.first + then.second) && !tells_what_was_paid(client, tax_year)) {
    text +=
        "If others were paid and not given back, enter those in its \"payments_on_account\": as both \"january\" and "
        "\"january_paid\", and so for July, 0 for none. ";
  }
  if (!is_zero(more_tax)) text += std::string(advice_on_return(tax_year)) + ". ";
  text += strprintf("Print %d again with \"--status final\"", tax_year);
  const bool return_stays = knows_tax && is_zero(more_tax) && !may_have_carried_amounts(client, tax_year);
  return text + (return_stays ? "; its return stays as it is" : "");
}

std::string change_by_print(const PMCO_INT_REF& client, int tax_year, const mm_buffer& more_tax) {
  const auto told = PersonalTax::Data::told_year(client, tax_year);
  if (is_zero(more_tax) || (told && told->member("amends_return"))) return {};
  return strprintf("The tax of %d %s since its last interim or final print. %s", tax_year,
                   rose_or_fell(more_tax).c_str(), advice_on_return(tax_year));
}

std::string payments_entered_otherwise(const PMCO_INT_REF& client, int tax_year) {
  const auto before = PersonalTax::Data::data_of<PersonalTax::Data::PostedYearDA>(client, tax_year - 1);
  const PaymentsOnAccount asked{before.get_FirstOnAccount(), before.get_SecondOnAccount()},
      entered = GetPaymentsOnAccountCharged(client.id, tax_year);
  if (tells_what_was_paid(client, tax_year) || are_alike(asked, entered)) return {};
  const char* const advice =
      is_zero(entered.first + entered.second)
          ? kAdviceIfNoneWereAsked
          : "If the former were paid and not given back, add \"january_paid\" and \"july_paid\".";
  return strprintf(
      "%d was printed with the payments on account that its file enters, %s, but %d asks for %s. %s Else leave "
      "out \"payments_on_account\", and print %d again with \"--status final\"",
      tax_year, both_of(entered).c_str(), tax_year - 1, both_of(asked).c_str(), advice, tax_year);
}

void warn_of_payments_on_account(const AmountsDue& due) {
  const CurrentClientContext& client = current_client();
  if (const std::string change = change_since_print(client.int_ref(), client.tax_year, due.owed); !change.empty()) {
    warn_on_print(change);
  }
  warn_of_unpaid_payments(due);
  const bool asks_for_payments = is_positive(due.first_on_account);
  const bool were_asked_for =
      year_before_asks_for_payments(client.tax_year) && payments_after_death(client.tax_year - 1).empty();
  if (asks_for_payments || were_asked_for) warn_of_missing_payments(due);
  if (!asks_for_payments) return;
  if (const std::string_view text = payments_after_death(client.tax_year); !text.empty()) warn_on_print(text);
}

void warn_of_unclaimed_refund(const AmountsDue& due) {
  const auto [unpaid, is_told] = unpaid_payments();
  const double balance = due.balance.amount + (is_told ? unpaid : 0);
  if (!is_refund(balance, due) || !is_above(-balance, kSmallestRepayment)) return;
  if (says_where_repayment_goes(read_year_record(repayment_claim::kRecord))) return;
  warn_about_pages(
      strprintf("A refund of £%.2f is due, and the return doesn't claim it, as nothing says where it goes. Enter "
                "\"repayment_account\", or \"repayment\": { \"to\": \"client\" } if the client has no account.",
                -balance));
}

}  // namespace quay
