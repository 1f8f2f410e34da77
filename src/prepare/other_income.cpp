#include "prepare/other_income.h"

#include <algorithm>
#include <optional>
#include <string>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/form_year.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/income_source.h"
#include "prepare/losses_carried_back.h"
#include "prepare/year_sources.h"
#include "records/fields/income_source.h"
#include "records/fields/main_return.h"
#include "records/fields/other_income.h"
#include "records/fields/planner.h"
#include "records/fields/savings.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = main_return_page;

// Years of the form.
constexpr int kFirstYearOfAddingLossOfYear = 2000, kFirstYearOfLossBox = 2010, kFirstYearOfFurtherLosses = 2014;

constexpr std::size_t kPartsOfKey = 4;

mm_buffer SumWeldRecords64() {
  return total_of_records(accrued_income_charge::kRecord,
                          {accrued_income_charge::kAmount, accrued_income_charge::kFurtherAmount});
}

mm_buffer SumWeldRecords10014() {
  return total_of_records(accrued_income_relief::kRecord,
                          {accrued_income_relief::kAmount, accrued_income_relief::kFurtherAmount});
}

// The name, and the further lines that aren't empty.
std::string description_of(const Record& source, std::span<const TextField> lines) {
  std::string description = source.text(lines.front());
  for (const TextField field : lines.subspan(1)) {
    const std::string line = source.text(field);
    if (!line.empty()) description += " " + line;
  }
  return description;
}

// Receipts of a trade that has ended may be taxed in an earlier year.
bool belongs_to_earlier_year(int kind, const Record& entry) {
  return kind == other_income_source::kPostCessationReceipts && current_tax_year() >= kFirstYearOfNewReturn &&
         entry.integer(other_income_entry::kTaxYear) != current_tax_year();
}

void add_earlier_receipt(int receipt_year, const mm_buffer& amount) {
  if (!is_positive(amount)) return;
  TaxData& figures = tax_data();
  figures.OtherIncomeItems.emplace_back(receipt_year, amount.amount);
  figures.SundryFigures[SundryFigure::kEarlierYearsReceipts] += amount.amount;
  figures.OtherIncomeValue1 = std::max(figures.OtherIncomeValue1, receipt_year);
  ++figures.OtherIncomeValue2;
}

// Answers what the entry gives: a negative amount is a loss of the year, and no income.
double add_entry(MainReturnAreas& areas, int kind, const Record& entry, double share) {
  const mm_buffer amount = times(entry.money(other_income_entry::kGross), share);
  const double deductions = entry.amount(other_income_entry::kDeductions) * share;
  const bool is_income = !is_negative(amount);
  if (kind == other_income_source::kCasualEarnings) areas.other_income_kind_1.add(casual_earnings_page::kTotal, amount);
  if (kind == other_income_source::kCountedApart) {
    if (is_income) tax_data().SundryFigures[SundryFigure::kOtherIncomeCountedApart] += amount.amount;
    return 0;
  }
  if (belongs_to_earlier_year(kind, entry)) {
    add_earlier_receipt(entry.integer(other_income_entry::kTaxYear), excess(amount, deductions));
    return 0;
  }
  if (is_income) {
    areas.main_return.add(page::kOtherIncomeGross, amount);
    areas.main_return.add(page::kOtherIncomeTax, times(entry.money(other_income_entry::kTax), share));
    tax_data().SundryFigures[SundryFigure::kExpensesOfOtherIncome] += deductions;
  }
  return amount.amount - deductions;
}

// Answers the year's net profit, below 0 for a loss.
double AddOtherIncomeSources(MainReturnAreas& areas) {
  double net_profit = 0;
  for (const YearSource& source : read_year_sources(other_income_source::kRecord, other_income_entry::kRecord)) {
    areas.main_return.set_letter(page::kBox13_1A, source.record.letter(other_income_source::kBox13_1A));
    if (is_savings_income(source.record)) continue;
    const int kind = source.record.integer(other_income_source::kKind);
    for (const Record& entry : source.entries) net_profit += add_entry(areas, kind, entry, source.share);
    const bool counts_this_year =
        std::ranges::any_of(source.entries, [&](const Record& entry) { return !belongs_to_earlier_year(kind, entry); });
    const std::string description = description_of(source.record, other_income_source::kDescription);
    if (counts_this_year && !description.empty()) tax_data().OtherIncomeTexts1.push_back(description);
  }
  if (current_tax_year() < kFirstYearOfAccruedIncomeAsSavings) {
    areas.main_return.add(page::kOtherIncomeGross, not_below_zero(accrued_income()));
  }
  return net_profit;
}

void PrepareOtherIncomeLosses(Record& main_return, double net_profit) {
  const int form_year = GetFacsformYear();
  double& loss_of_year = tax_data().ForeignLloydsFigures[ForeignLloydsFigure::kOtherIncomeLoss];
  if (form_year >= kFirstYearOfLossBox && is_negative(net_profit)) loss_of_year = ttround(-net_profit, 0, kRoundUp);

  const std::optional<Record> found = find_year_record(other_income_losses::kRecord);
  if (!found) return;
  const Record& losses = *found;
  mm_buffer used = losses.money(other_income_losses::kUsed);
  mm_buffer carried_forward = losses.money(other_income_losses::kCarriedForward);
  if (form_year < kFirstYearOfNewReturn) {
    used = smaller(used, main_return.money(page::kOtherIncomeGross));
    carried_forward = losses.money(other_income_losses::kBroughtForward);
    if (form_year >= kFirstYearOfAddingLossOfYear)
      carried_forward = carried_forward - losses.money(other_income_losses::kUsed) +
                        losses.money(other_income_losses::kCarriedForward);
  }
  main_return.add(page::kOtherLossesBroughtForward, losses.money(other_income_losses::kBroughtForward));
  main_return.add(page::kOtherLossesUsed, used);
  main_return.add(page::kOtherLossesCarriedForward, carried_forward);
  round_fields(main_return,
               {page::kOtherLossesBroughtForward, page::kOtherLossesUsed, page::kOtherLossesCarriedForward},
               current_tax_year() < kFirstYearInPounds ? TruncatePounds : RoundUpPounds);

  if (form_year >= kFirstYearOfLossBox && IsMegaSet(losses.money(other_income_losses::kLossOfYear))) {
    loss_of_year = losses.amount(other_income_losses::kLossOfYear);
  }
  if (form_year >= kFirstYearOfFurtherLosses) {
    add_fields(main_return,
               {{page::kFurtherOtherLosses, other_income_losses::kFurtherLosses},
                {page::kOtherLossesAgainstIncome, other_income_losses::kAgainstIncome}},
               losses);
    round_fields(main_return, {page::kFurtherOtherLosses, page::kOtherLossesAgainstIncome}, TruncatePounds);
  }
}

// They relieve neither benefits from pre-owned assets, which stand apart, nor what a change of basis brings: ITA 2007
// s152, s1016. HMRC would take off all that the return says.
void cut_losses_to_income(Record& main_return) {
  const mm_buffer income = excess(main_return.money(page::kOtherIncomeGross),
                                  tax_data().SundryFigures[SundryFigure::kExpensesOfOtherIncome] +
                                      tax_data().Unrecorded.AdjustmentIncomeAfterLosses.amount);
  const mm_buffer too_much = excess(main_return.money(page::kOtherLossesUsed), to_pounds(income, kRoundUp));
  if (!is_positive(too_much)) return;
  main_return.add(page::kOtherLossesUsed, minus(too_much));
  warn_about_return("The losses used against other income exceed it by " + Mega2Text(too_much) +
                    ". That part has no relief: carry it forward instead.");
}

void forget_other_income() {
  TaxData& figures = tax_data();
  figures.SundryFigures[SundryFigure::kExpensesOfOtherIncome] =
      figures.SundryFigures[SundryFigure::kOtherIncomeCountedApart] =
          figures.SundryFigures[SundryFigure::kEarlierYearsReceipts] = 0;
  figures.OtherIncomeItems.clear();
  figures.OtherIncomeValue1 = figures.OtherIncomeValue2 = 0;
  figures.OtherIncomeTexts1.clear();
  figures.ForeignLloydsFigures[ForeignLloydsFigure::kOtherIncomeLoss] = 0;
  figures.Unrecorded.AdjustmentIncomeAfterLosses = {};
}

// The client's share, in whole pence.
ForeignTaxedIncome total_income(const YearSource& source) {
  return {to_pence(source.total(foreign_taxed_entry::kGross), kTruncate),
          to_pence(source.total(foreign_taxed_entry::kForeignTax), kRoundUp),
          to_pence(source.total(foreign_taxed_entry::kUkTax), kRoundUp)};
}

// Foreign tax for which no credit is claimed comes off the income: TIOPA 2010 s112.
ForeignTaxedIncome after_foreign_tax(ForeignTaxedIncome income) {
  income.gross = excess(income.gross, income.tax);
  return income;
}

// Once the sources that make up the rest are there.
void add_to_other_income(Record& main_return, const mm_buffer& gross, const mm_buffer& tax) {
  main_return.set_yes(page::kHasOtherIncome, true);
  main_return.add(page::kOtherIncomeGross, gross);
  main_return.add(page::kOtherIncomeTax, tax);
  main_return.set_money(page::kOtherIncomeNet,
                        main_return.money(page::kOtherIncomeGross) - main_return.money(page::kOtherIncomeTax));
}

void add_taxed_income(Record& main_return, const YearSource& source, const ForeignTaxedIncome& income) {
  if (!IsMegaSet(income.gross) && !IsMegaSet(income.uk_tax)) return;
  add_to_other_income(main_return, income.gross, income.uk_tax);
  tax_data().OtherIncomeTexts2.push_back(description_of(source.record, foreign_taxed_source::kDescription));
}

}  // namespace

void WriteOtherIncomeSourceRecord(std::string_view country, const ForeignTaxedIncome& income, bool claims_relief,
                                  int number) {
  Record record(income_source_page::layout());
  record.set_text(income_source_page::kCountry, country);
  record.set_money(income_source_page::kGross, income.gross);
  record.set_money(income_source_page::kUkTax, income.uk_tax);
  record.set_money(income_source_page::kForeignTax, income.tax);
  record.set_money(income_source_page::kTaxable, income.gross);
  record.set_yes(income_source_page::kClaimsForeignTaxRelief, claims_relief);
  record.set_text(income_source_page::kCode, "4");
  record.set_text(income_source_page::kCategory, "Other Income");
  record.set_integer(income_source_page::kIncomeKind, kOtherIncome);
  RoundIncomeSourceRecord(record);
  WriteIncomeSourceRecord(
      record,
      CalcSourceRateKey(record.amount(income_source_page::kTaxable), record.amount(income_source_page::kForeignTax)),
      kOtherIncomeSource, number);
}

bool is_savings_income(const Record& source) {
  return std::ranges::count(other_income_source::kSavingsKinds, source.integer(other_income_source::kKind)) > 0;
}

mm_buffer accrued_income() {
  return SumWeldRecords64() - SumWeldRecords10014();
}

CasualEarnings casual_earnings() {
  CasualEarnings all;
  for (const YearSource& source : read_year_sources(other_income_source::kRecord, other_income_entry::kRecord)) {
    if (source.record.integer(other_income_source::kKind) != other_income_source::kCasualEarnings) continue;
    all.income += source.total(other_income_entry::kGross).amount;
    all.expenses += source.total(other_income_entry::kDeductions).amount;
  }
  return all;
}

void PrepareOtherIncome(MainReturnAreas& areas) {
  forget_other_income();
  Record& main_return = areas.main_return;
  const double net_profit = AddOtherIncomeSources(areas);
  warn_of_receipts_carried_back(tax_data().SundryFigures[SundryFigure::kEarlierYearsReceipts]);
  PrepareOtherIncomeLosses(main_return, net_profit);
  round_fields(main_return, {page::kOtherIncomeGross}, RoundUpFrom2008);
  round_fields(main_return, {page::kOtherIncomeTax}, RoundUpForYear);
  main_return.set_money(page::kOtherIncomeNet,
                        main_return.money(page::kOtherIncomeGross) - main_return.money(page::kOtherIncomeTax));
  round_fields(main_return, {page::kOtherIncomeNet}, TruncateForYear);
  answer_question(main_return, page::kHasOtherIncome,
                  {page::kOtherIncomeNet, page::kOtherIncomeTax, page::kOtherIncomeGross});
}

void add_adjustment_income(const std::string& description, double amount, double losses_used, double losses_left) {
  MainReturnAreas& areas = main_return_areas();
  add_to_other_income(areas.main_return, amount, {});
  areas.main_return.add(page::kOtherLossesUsed, losses_used);
  areas.main_return.add(page::kOtherLossesCarriedForward, losses_left);
  areas.other_income_kind_1.add(casual_earnings_page::kTotal, amount - losses_used);
  tax_data().Unrecorded.AdjustmentIncomeAfterLosses += amount - losses_used;
  tax_data().OtherIncomeTexts1.push_back(description);
}

int WriteOtherIncomeAndMainReturn(bool& relief_claimed) {
  MainReturnAreas& areas = main_return_areas();
  tax_data().OtherIncomeTexts2.clear();
  delete_income_sources({kOtherIncomeSource});
  int written = 0;
  for (const YearSource& source : read_year_sources(foreign_taxed_source::kRecord, foreign_taxed_entry::kRecord)) {
    const bool claims_relief = source.record.yes(foreign_taxed_source::kClaimsForeignTaxRelief);
    if (claims_relief && !foreign_tax_relief().HasEntry({source.key, kPartsOfKey})) continue;
    const ForeignTaxedIncome income = total_income(source);
    if (claims_relief) track_source({source.key, kPartsOfKey}, income.gross, income.tax, tracked::kNonSavings);
    add_taxed_income(areas.main_return, source, claims_relief ? income : after_foreign_tax(income));
    const TextField country = current_tax_year() < kFirstYearOfNewReturn ? foreign_taxed_source::kCountryUntil2007
                                                                         : foreign_taxed_source::kCountry;
    WriteOtherIncomeSourceRecord(source.record.text(country), income, claims_relief, ++written);
    if (claims_relief) {
      areas.main_return.set_yes(page::kHasForeignPages, true);
      relief_claimed = true;
    }
    areas.planner.add(planner_page::kOtherIncome, income.gross);
    areas.planner.add(planner_page::kTaxOnOtherIncome, income.tax);
  }
  cut_losses_to_income(areas.main_return);
  write_return_record(areas.main_return, current_client().client_id, page::kRecord);
  return written;
}

}  // namespace quay
