#include "prepare/lloyds/lloyds.h"

#include <algorithm>
#include <optional>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/client/year_records.h"
#include "engine/output/form_year.h"
#include "engine/output/warnings.h"
#include "prepare/area_fields.h"
#include "prepare/income_source.h"
#include "prepare/losses_carried_back.h"
#include "records/fields/income_source.h"
#include "records/fields/lloyds.h"
#include "records/fields/main_return.h"
#include "records/fields/self_employment.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "store/class_4_details.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace lloyds_page;

bool is_new_return() {
  return current_client().tax_year >= kFirstYearOfNewReturn;
}

// The new return has whole pounds, in the member's favour.
mm_buffer deduction(const Record& entered, MoneyField field) {
  return GetFacsformYear() >= kFirstYearOfNewReturn ? to_pounds(entered.money(field), kRoundUp) : entered.money(field);
}

// Syndicates' profits, and other receipts. Until 2009 a total that was entered counts in place of their sum.
void ComputeLloydsBlock4(Record& page) {
  namespace receipts = lloyds_receipts;
  constexpr int kLastYearOfEnteredTotal = 2009;
  const Record entered = read_year_record(receipts::kRecord);
  add_fields(page,
             {{kSyndicateProfits, receipts::kSyndicateProfits},
              {kReserveFundWithdrawal, receipts::kReserveFundWithdrawal},
              {kStopLossRecoveries, receipts::kStopLossRecoveries},
              {kCompensation, receipts::kCompensation}},
             entered);
  const bool has_total = GetFacsformYear() <= kLastYearOfEnteredTotal && IsMegaSet(entered.money(receipts::kTotal));
  if (GetFacsformYear() == kFirstTaxYear) {
    page.add(kCompensation,
             entered.sum({receipts::kSyndicatesForeignTax, receipts::kBox3L58D, receipts::kOtherReceipts}));
    page.set_money(kReceipts, has_total ? entered.money(receipts::kTotal) - entered.money(receipts::kForeignTaxRepaid)
                                        : page.sum(kAllReceipts));
    return;
  }
  page.set_money(kSyndicatesForeignTax, deduction(entered, receipts::kSyndicatesForeignTax));
  add_fields(page,
             {{kForeignTaxRepaid, receipts::kForeignTaxRepaid},
              {kBox3L58D, receipts::kBox3L58D},
              {kOtherReceipts, receipts::kOtherReceipts}},
             entered);
  page.set_money(kReceipts, has_total ? entered.money(receipts::kTotal) : page.sum(kAllReceipts));
}

// Syndicates' losses, and expenses. Until 2007 a total that was entered counts in place of their sum.
void ComputeLloydsBlock5(Record& page) {
  const Record entered = read_year_record(lloyds_expenses::kRecord);
  for (std::size_t i = 0; i < kAllExpenses.size(); ++i) {
    page.set_money(kAllExpenses[i], deduction(entered, lloyds_expenses::kAll[i]));
  }
  const mm_buffer total = entered.money(lloyds_expenses::kTotal);
  page.set_money(kExpenses,
                 GetFacsformYear() < kFirstYearOfNewReturn && IsMegaSet(total) ? total : page.sum(kAllExpenses));
}

// Foreign tax.
void ComputeLloydsBlock6(Record& page) {
  const Record entered = read_year_record(lloyds_foreign_tax::kRecord);
  page.set_money(kForeignTaxOnFundsAgain, page.money(kForeignTaxOnFunds));
  page.set_money(kSyndicatesForeignTaxAgain, page.money(kSyndicatesForeignTax));
  page.set_money(kUnitedStatesTax, deduction(entered, lloyds_foreign_tax::kUnitedStates));
  page.set_money(kCanadianTax, deduction(entered, lloyds_foreign_tax::kCanada));
  page.set_money(kFurtherForeignTax, deduction(entered, lloyds_foreign_tax::kFurtherPayments));
  page.set_money(kBox3L79, deduction(entered, lloyds_foreign_tax::kBox3L79));
  page.set_letter(kClaimsForeignTaxRelief, entered.letter(lloyds_foreign_tax::kClaimsRelief));
  page.set_money(kForeignTax, page.sum({kForeignTaxOnFunds, kUnitedStatesTax, kCanadianTax, kSyndicatesForeignTax,
                                        kFurtherForeignTax}));
}

// There is no UK tax to credit foreign tax against, so it adds to the loss.
void use_loss(Record& page, const Record& claims) {
  page.set_money(kLoss, page.money(kExpenses) - page.money(kIncome));
  page.set_money(kForeignTaxInLoss, page.money(kForeignTax));
  page.set_money(kAllowableLoss, page.sum({kLoss, kForeignTaxInLoss}));
  mm_buffer left = page.money(kAllowableLoss);
  for (const FieldSum& claim : {FieldSum{kLossAgainstIncome, lloyds_losses::kAgainstIncome},
                                FieldSum{kLossCarriedBack, lloyds_losses::kCarriedBack}}) {
    page.set_money(claim.total, smaller(claims.amount(claim.field), left));
    left -= page.money(claim.total);
  }
  page.set_money(kLossLeft, left);
}

void tax_profit(Record& page, const Record& claims) {
  page.set_money(kProfit, page.money(kIncome) - page.money(kExpenses));
  if (!page.yes(kClaimsForeignTaxRelief)) page.set_money(kForeignTaxDeducted, page.money(kForeignTax));
  const mm_buffer profit = excess(page.money(kProfit), page.money(kForeignTaxDeducted));
  page.set_money(kLossBroughtForwardUsed, smaller(claims.amount(lloyds_losses::kToUse), profit));
  page.set_money(kTaxableProfit, profit - page.money(kLossBroughtForwardUsed));
}

void ComputeLloydsProfitOrLoss(Record& page, const Record& claims) {
  (is_above(page.money(kExpenses), page.money(kIncome)) ? use_loss : tax_profit)(page, claims);
}

void check_loss_claims(const Record& page, const Record& claims) {
  const mm_buffer claimed = claims.sum({lloyds_losses::kAgainstIncome, lloyds_losses::kCarriedBack});
  if (!is_above(claimed, page.money(kAllowableLoss))) return;
  warn_about_return("Lloyd's: relief is claimed for a loss of " + Mega2Text(claimed) +
                    ", but the year's loss is only " + Mega2Text(page.money(kAllowableLoss)) + ".");
}

void copy_class_4_details(Record& page) {
  using namespace class_4_details;
  const std::optional<Record> details =
      find_class_4_details(current_client().int_ref(), class_4_details::kRecord, current_client().tax_year);
  if (!details) return;
  if (details->yes(kExcepted) || details->yes(kDeferred)) {
    page.set_yes(details->yes(kExcepted) ? kIsExceptedFromClass4 : kDefersClass4, true);
    page.set_money(kClass4Adjustment, details->money(kAdjustment));
  } else {
    page.set_yes(kIsExceptedFromClass4, false);
    page.set_yes(kDefersClass4, false);
  }
}

bool has_any_amount(const Record& record) {
  return std::ranges::any_of(record.layout().fields(), [&](const Field& field) {
    return field.kind == FieldKind::Money && !is_zero(record.money(MoneyField(field.id)));
  });
}

void claim_foreign_tax_relief(Record& page) {
  const CForeignTaxReliefManager::SourceKey key{0, 0, 0, 0};
  // The old return names the funds' foreign income, but it is the whole profit that bears the credit.
  const bool names_funds = !is_new_return() && is_positive(page.money(kForeignIncome));
  const mm_buffer gross = page.money(names_funds ? kForeignIncome : kTaxableProfit), tax = page.money(kForeignTax);
  if (!is_positive(tax)) return;
  if (!is_positive(gross)) {
    if (is_positive(page.money(kProfit))) {
      warn_about_return("Lloyd's: relief is claimed for foreign tax of " + Mega2Text(tax) +
                        ", but there is no income to give it on. Without the claim the tax comes off the profit.");
    }
    return;
  }
  if (!foreign_tax_relief().HasEntry(key)) return page.set_money(kTaxableProfit, {});
  track_source(key, gross, tax, tracked::kLloyds);
  Record source(income_source_page::layout());
  source.set_text(income_source_page::kCode, "LU3");
  source.set_text(income_source_page::kCountry, is_new_return() ? "LYD" : "Lloyds");
  source.set_money(income_source_page::kForeignTax, tax);
  source.set_money(income_source_page::kTaxable, gross);
  source.set_yes(income_source_page::kClaimsForeignTaxRelief, true);
  WriteIncomeSourceRecord(source, 0, kLloydsSource, 0);
}

void UpdateLloydsLossRecord(const Record& page, const Record& claims) {
  using namespace lloyds_losses;
  const mm_buffer brought_forward = claims.money(is_new_return() ? kBroughtForward : kToUse);
  if (is_new_return())
    tax_data().MinistersLloydsFigures[MinistersLloydsFigure::kLloydsLossBroughtForward] = brought_forward.amount;
  const double left = (page.money(kLossLeft) + brought_forward - page.money(kLossBroughtForwardUsed)).amount;
  as_one_step([&] {
    Record losses = read_year_record(lloyds_losses::kRecord);
    if (is_equal(left, losses.money(kCarriedForward))) return;
    losses.set_money(kCarriedForward, left);
    RecordFile* file = year_file();
    file->key = {current_client().client_id, lloyds_losses::kRecord, 0, 0};
    if (const int answer = insert_or_update(*file, losses); answer != status::Ok) {
      BTError(file, "Lloyd's losses", answer);
    }
  });
}

// A year with a loss has expenses, or a loss brought forward.
bool can_leave_losses(const PMCO_INT_REF& client, int tax_year) {
  return has_year_record(client.id, tax_year, lloyds_expenses::kRecord) ||
         has_year_record(client.id, tax_year, lloyds_losses::kRecord);
}

void carry_losses(const PMCO_INT_REF& client, int, int to_year) {
  using namespace lloyds_losses;
  const mm_buffer left = read_year_record(lloyds_losses::kRecord).money(kCarriedForward);
  bring_forward(client.id, to_year, lloyds_losses::kRecord, kBroughtForward, left,
                R"("loss_brought_forward" of "lloyds")");
  bring_forward(client.id, to_year, lloyds_losses::kRecord, kToUse, left);
}

}  // namespace

const CarriedAmount kLloydsLosses{can_leave_losses, carry_losses};

void ComputeLloyds() {
  delete_income_sources({kLloydsSource});
  Record page(lloyds_page::layout());
  ComputeLloydsBlock1(page);
  ComputeLloydsBlock2(page);
  ComputeLloydsBlock3(page);
  ComputeLloydsBlock4(page);
  ComputeLloydsBlock5(page);
  page.set_money(kIncome, page.sum({kIncomeOfFunds, kReceipts}));
  ComputeLloydsBlock6(page);
  const Record claims = read_year_record(lloyds_losses::kRecord);
  ComputeLloydsProfitOrLoss(page, claims);
  check_loss_claims(page, claims);
  warn_of_loss_carried_back("Lloyd's", SavedTax::kIncomeTaxAndClass4, page.money(kLossCarriedBack));

  if (has_any_amount(page) ||
      is_positive(claims.sum({lloyds_losses::kAgainstIncome, lloyds_losses::kCarriedBack, lloyds_losses::kToUse}))) {
    copy_class_4_details(page);
    if (page.yes(kClaimsForeignTaxRelief)) claim_foreign_tax_relief(page);
    foreign_tax_relief().AddNonResidentAmountC(page.amount(kNotionalTax));
    write_return_record(page, current_client().client_id, lloyds_page::kRecord);
    tax_data().LloydsRecordCopy = page;
    main_return_areas().main_return.set_integer(main_return_page::kLloydsPages, 1);
  }
  UpdateLloydsLossRecord(page, claims);
}

}  // namespace quay
