#include "prepare/other_income.h"

#include <algorithm>
#include <optional>
#include <string>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/form_year.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/income_source.h"
#include "prepare/year_sources.h"
#include "records/layouts.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

enum OtherIncomeSourceKind { kCasualEarnings = 1, kPostCessationReceipts = 5, kCountedApart = 23 };

int tax_year() {
  return current_client().tax_year;
}

mm_buffer total_of_records(int type, std::int32_t first_field, std::int32_t second_field) {
  mm_buffer total;
  for (const Record& record : read_year_records(type)) total += record.money(first_field) + record.money(second_field);
  return total;
}

// A name and up to three lines more, in the fields after it.
std::string description_of(const Record& source, std::int32_t name_field) {
  std::string description = source.text(name_field);
  for (std::int32_t field = name_field + 1; field <= name_field + 3; ++field) {
    const std::string line = source.text(field);
    if (!line.empty()) description += " " + line;
  }
  return description;
}

// Receipts of a trade that has ended may be taxed in an earlier year.
bool belongs_to_earlier_year(int kind, const Record& entry) {
  return kind == kPostCessationReceipts && tax_year() >= kFirstYearInPounds && entry.integer(2602) != tax_year();
}

void add_earlier_receipt(int receipt_year, const mm_buffer& amount) {
  TaxData& figures = tax_data();
  figures.OtherIncomeItems.emplace_back(receipt_year, amount.amount);
  figures.SundryFigures[11] += amount.amount;
  figures.OtherIncomeValue1 = std::max(figures.OtherIncomeValue1, receipt_year);
  ++figures.OtherIncomeValue2;
}

// Answers what the entry gives: a negative amount is a loss of the year, and no income.
double add_entry(MainReturnAreas& areas, int kind, const Record& entry, double share) {
  const mm_buffer amount = times(entry.money(2600), share);
  const double deductions = entry.amount(2605) * share;
  const bool is_income = ttdoubcmp(amount.amount, 0) >= 0;
  if (kind == kCasualEarnings) areas.other_income_kind_1.add(43500, amount);
  if (kind == kCountedApart) {
    if (is_income) tax_data().SundryFigures[10] += amount.amount;
    return 0;
  }
  if (belongs_to_earlier_year(kind, entry)) {
    if (is_income) add_earlier_receipt(entry.integer(2602), amount);
    return 0;
  }
  if (is_income) {
    add_fields(areas.main_return, {{30402, 2601}, {30403, 2600}}, entry, share);
    tax_data().SundryFigures[9] += deductions;
  }
  return amount.amount - deductions;
}

// Answers the year's net profit, below 0 for a loss.
double AddOtherIncomeSources(MainReturnAreas& areas) {
  double net_profit = 0;
  for (const YearSource& source : read_year_sources(kOtherIncomeType, 60)) {
    areas.main_return.set_text(30407, source.record.text(2558).substr(0, 1));
    if (is_savings_income(source.record)) continue;
    const int kind = source.record.integer(2554);
    for (const Record& entry : source.entries) net_profit += add_entry(areas, kind, entry, source.share);
    const bool counts_this_year =
        std::ranges::any_of(source.entries, [&](const Record& entry) { return !belongs_to_earlier_year(kind, entry); });
    const std::string description = description_of(source.record, 2550);
    if (counts_this_year && !description.empty()) tax_data().OtherIncomeTexts1.push_back(description);
  }
  if (tax_year() < 1999) {
    const double accrued = SumWeldRecords64().amount - SumWeldRecords10014().amount;
    areas.main_return.add(30403, std::max(accrued, 0.0));
  }
  return net_profit;
}

void PrepareOtherIncomeLosses(Record& main_return, double net_profit) {
  const int form_year = GetFacsformYear();
  double& loss_of_year = tax_data().ForeignLloydsFigures[4];
  if (form_year >= 2010 && ttdoubcmp(net_profit, 0) < 0) loss_of_year = ttround(-net_profit, 0, kRoundUp);

  const std::optional<Record> found = find_year_record(103);
  if (!found) return;
  const Record& losses = *found;
  mm_buffer used = losses.money(9051);
  mm_buffer carried_forward = losses.money(9052);
  if (form_year < kFirstYearInPounds) {
    if (ttdoubcmp(used, main_return.money(30403)) > 0) used = main_return.money(30403);
    carried_forward = losses.money(9050);
    if (form_year >= 2000) carried_forward = carried_forward - losses.money(9051) + losses.money(9052);
  }
  add_fields(main_return, {{30404, 9050}}, losses);
  main_return.add(30405, used);
  main_return.add(30406, carried_forward);
  round_fields(main_return, {30404, 30405, 30406}, tax_year() < kFirstYearInPounds ? TruncatePounds : RoundUpPounds);

  if (form_year >= 2010 && IsMegaSet(losses.money(9054))) loss_of_year = losses.amount(9054);
  if (form_year >= 2014) {
    add_fields(main_return, {{30408, 9055}, {30409, 9056}}, losses);
    round_fields(main_return, {30408, 30409}, TruncatePounds);
  }
}

void forget_other_income() {
  TaxData& figures = tax_data();
  figures.SundryFigures[9] = figures.SundryFigures[10] = figures.SundryFigures[11] = 0;
  figures.OtherIncomeItems.clear();
  figures.OtherIncomeValue1 = figures.OtherIncomeValue2 = 0;
  figures.OtherIncomeTexts1.clear();
  figures.ForeignLloydsFigures[4] = 0;
}

// Income of a source that paid tax, of the client's share.
struct TaxedIncome {
  mm_buffer gross;
  mm_buffer tax;  // for which foreign tax credit relief may be claimed
  mm_buffer uk_tax;
};

TaxedIncome total_income(const YearSource& source) {
  return {source.total(8350), source.total(8351), source.total(8354)};
}

void track(const YearSource& source, const TaxedIncome& income) {
  CForeignTaxReliefManager& tracker = foreign_tax_relief();
  tracker.AddTaxDeducted(income.tax);
  if (!tracker.IsCollecting() || source.entries.empty()) return;
  const double rate = ttdoubcmp(income.gross.amount, 0) > 0 ? income.tax.amount / income.gross.amount : 0;
  tracker.AddEntry({source.key, 4}, rate, income.gross.amount, income.tax.amount, 1);
  tracker.AddToLastEntryGross(income.gross);
  tracker.AddToLastEntryTax(income.tax);
}

void add_taxed_income(Record& main_return, const YearSource& source, const TaxedIncome& income) {
  if (!IsMegaSet(income.gross) && !IsMegaSet(income.uk_tax)) return;
  main_return.set_yes(30400, true);
  main_return.add(30403, income.gross);
  main_return.add(30402, income.uk_tax);
  main_return.set_money(30401, main_return.money(30403) - main_return.money(30402));
  tax_data().OtherIncomeTexts2.push_back(description_of(source.record, 8300));
}

void WriteOtherIncomeSourceRecord(const YearSource& source, const TaxedIncome& income, int number) {
  Record record(fac_layout_35100_204());
  record.set_text(35100, source.record.text(tax_year() < kFirstYearInPounds ? 8311 : 8313));
  record.set_money(35105, income.gross);
  record.set_money(35110, income.uk_tax);
  record.set_money(35115, income.tax);
  record.set_money(35120, income.gross);
  record.set_yes(35135, source.record.yes(8312));
  record.set_text(35140, "4");
  record.set_text(35180, "Other Income");
  record.set_integer(35190, kOtherIncome);
  RoundIncomeSourceRecord(record);
  WriteIncomeSourceRecord(record, CalcSourceRateKey(record.amount(35120), record.amount(35115)), kOtherIncomeSource,
                          number);
}

}  // namespace

bool is_savings_income(const Record& source) {
  constexpr int kSavingsKinds[] = {3, 9, 14, 15, 16, 22};
  return std::ranges::find(kSavingsKinds, source.integer(2554)) != std::end(kSavingsKinds);
}

mm_buffer SumWeldRecords64() {
  return total_of_records(64, 3152, 3153);
}

mm_buffer SumWeldRecords10014() {
  return total_of_records(10014, 3252, 3253);
}

void PrepareOtherIncome(MainReturnAreas& areas) {
  forget_other_income();
  Record& main_return = areas.main_return;
  const double net_profit = AddOtherIncomeSources(areas);
  PrepareOtherIncomeLosses(main_return, net_profit);
  round_fields(main_return, {30403}, RoundUpFrom2008);
  round_fields(main_return, {30402}, RoundUpForYear);
  main_return.set_money(30401, main_return.money(30403) - main_return.money(30402));
  round_fields(main_return, {30401}, TruncateForYear);
  answer_question(main_return, 30400, {30401, 30402, 30403});
}

int WriteOtherIncomeAndMainReturn(bool& relief_claimed) {
  MainReturnAreas& areas = main_return_areas();
  tax_data().OtherIncomeTexts2.clear();
  delete_income_sources({kOtherIncomeSource});
  int written = 0;
  for (const YearSource& source : read_year_sources(94, 95)) {
    const bool claims_relief = source.record.yes(8312);
    if (claims_relief && !foreign_tax_relief().HasEntry({source.key, 4})) continue;
    const TaxedIncome income = total_income(source);
    if (claims_relief) track(source, income);
    add_taxed_income(areas.main_return, source, income);
    WriteOtherIncomeSourceRecord(source, income, ++written);
    if (claims_relief) {
      areas.main_return.set_yes(30060, true);
      relief_claimed = true;
    }
    areas.planner.add(42027, income.gross);
    areas.planner.add(42028, income.tax);
  }
  write_return_record(areas.main_return, current_client().client_id, 1);
  return written;
}

}  // namespace quay
