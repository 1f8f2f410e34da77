#include "prepare/foreign/foreign_income.h"

#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/other_income.h"
#include "prepare/year_sources.h"
#include "records/layouts.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

constexpr int kForeignIncomeRecord = 7;
constexpr std::int32_t kForeignPages = 30060, kReliefClaimed = 30061;

bool finish_main_return(ForeignIncome& income) {
  income.other_income_sources = WriteOtherIncomeAndMainReturn(income.relief_claimed);
  return income.other_income_sources > 0;
}

constexpr ForeignSubStep kSubSteps[] = {
    {finish_main_return, true},
};

// By the client's last residence record.
bool IsRemittanceCandidate() {
  const std::vector<Record> residence = read_year_records(40000);
  if (residence.empty() || !residence.back().yes(7600)) return false;
  return residence.back().text(7601) == "N" || residence.back().yes(7602);
}

void run_sub_steps(ForeignIncome& income) {
  const int tax_year = current_client().tax_year;
  for (const ForeignSubStep& step : foreign_sub_steps()) {
    if (tax_year < step.first_tax_year || tax_year > step.last_tax_year || !step.prepare(income)) continue;
    income.found = true;
    income.pages_needed = income.pages_needed || step.needs_pages;
  }
}

void apply_foreign_details(const Record& details, ForeignIncome& income, Record& main_return) {
  if (details.yes(8810)) main_return.set_yes(30062, true);
  const auto& results = tax_data().IncomeTaxResults;
  const bool has_dividends = ttdoubcmp(income.record.amount(35051) + results[kForeignDividendsOfKindD], 0) > 0;
  const bool has_interest = ttdoubcmp(income.record.amount(35052) + results[kOtherForeignSecurities], 0) > 0;
  if ((details.yes(8816) && has_dividends) || (details.yes(8817) && has_interest)) income.pages_needed = true;
  if (equal_ignoring_case(details.text(8812), "Y")) main_return.set_yes(kReliefClaimed, true);
}

void RoundForeignIncomeRecord(Record& record) {
  round_fields(record, {35000, 35010, 35030}, RoundUpForYear);
  round_fields(record, {35005, 35015, 35020, 35035}, TruncateForYear);
  round_fields(record, {35040, 35045}, RoundUpPounds);
}

void InsertForeignIncomeRecord(ForeignIncome& income, Record& main_return) {
  Record details(fac_layout_8800_786());
  if (ReadYearRecord101(details)) apply_foreign_details(details, income, main_return);
  if (income.relief_claimed) main_return.set_yes(kReliefClaimed, true);
  if (!main_return.yes(kReliefClaimed)) main_return.set_yes(kReliefClaimed, false);
  if (income.pages_needed) main_return.set_yes(kForeignPages, true);

  RoundForeignIncomeRecord(income.record);
  if (foreign_tax_relief().final_pass()) income.record.add(35040, foreign_tax_relief().GetBalanceFloored());
  write_return_record(income.record, current_client().client_id, kForeignIncomeRecord);
}

}  // namespace

std::span<const ForeignSubStep> foreign_sub_steps() {
  return kSubSteps;
}

void PrepareForeignIncomeData() {
  delete_return_records(current_client().client_id, kForeignIncomeRecord, kForeignIncomeRecord);
  Record& main_return = main_return_areas().main_return;
  ForeignIncome income{Record(fac_layout_35000_207())};
  income.record.set_yes(35050, IsRemittanceCandidate());
  income.found = income.pages_needed = main_return.yes(kReliefClaimed);
  run_sub_steps(income);
  if (income.found) InsertForeignIncomeRecord(income, main_return);
  TaxData& figures = tax_data();
  if (figures.ComputationFileFound) figures.ForeignTotals.Populate(income.pages_needed);
}

}  // namespace quay
