#include "run/run_steps.h"

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/environment.h"
#include "platform/host/host_window.h"
#include "platform/screen/screen.h"
#include "prepare/employment/employments.h"
#include "prepare/employment/ministers.h"
#include "prepare/employment/share_schemes.h"
#include "prepare/foreign/foreign_income.h"
#include "prepare/lloyds/lloyds.h"
#include "prepare/main_return_step.h"
#include "prepare/property/uk_property.h"
#include "prepare/reliefs/pension_contribution_checks.h"
#include "prepare/trusts/trusts_and_estates.h"
#include "records/fields/calculation_details.h"
#include "records/fields/main_return.h"
#include "records/fields/planner.h"
#include "records/fields/residence.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "run/capital_gains.h"
#include "run/policy_gains.h"
#include "run/run_key.h"
#include "run/tax_figure.h"
#include "taxdata/tax_data.h"
#include "trading/national_insurance.h"
#include "trading/partnership_step.h"
#include "trading/sole_trade_step.h"
#include "worksheets/before_2000/working_sheets.h"
#include "worksheets/worksheets.h"

namespace quay {
namespace {

Record& main_return() {
  return main_return_areas().main_return;
}

void prepare_main_return(ComputationRun&) {
  PrepareMainReturnData();
  TaxData& figures = tax_data();
  for (Record* copy : {&figures.LifePoliciesAreaCopy, &figures.PensionContributionsAreaCopy, &figures.ReliefsAreaCopy,
                       &figures.SavingsAreaCopy, &figures.PensionsBenefitsAreaCopy}) {
    copy->copy_fields_from(main_return());
  }
}

void prepare_employments(ComputationRun& run) {
  PrepareEmploymentData();
  tax_data().LoadStudentLoanEarnings(run.client);
}

void note_self_assessment(ComputationRun&) {
  if (ClientIsSelfAssessing()) tax_data().ClientIsSelfAssessingFlag = true;
}

void prepare_trusts_and_estates(ComputationRun& run) {
  PrepareTrustsAndEstatesData();
  take_policy_gains(run.client.id, run.tax_year);
  if (!is_zero(tax_data().IncomeTaxResults[IncomeTaxFigure::kTrustTaxOnPolicyGains])) ask_for_trust_pages();
}

void prepare_sole_trades(ComputationRun& run) {
  ComputeSoleTradeIncome(run.client, run.tax_year, run.adjustments);
}

void prepare_partnerships(ComputationRun& run) {
  ComputePartnershipIncome(run.client, run.tax_year, run.adjustments);
}

void compute_capital_gains(ComputationRun& run) {
  compute_class_4();
  take_new_residents_other_claims();  // they cost the exempt amount
  StartCapitalAssetsComputation(run.client, run.tax_year);
}

void prepare_foreign_income(ComputationRun&) {
  PrepareForeignIncomeData();
  tax_data().OtherIncomeAreaCopy.copy_fields_from(main_return());
  if (find_year_record(residence::kRecord)) main_return().set_yes(main_return_page::kHasNonResidencePages, true);
}

void stamp_main_return(ComputationRun&) {
  WriteMainReturnStamps();
  tax_data().MainReturnFlagsCopy.copy_fields_from(main_return());
}

void take_tax_in_codes() {
  const Record details = read_year_record(calculation_details::kRecord);
  auto& figures = tax_data().NicFigures;
  figures[NicFigure::kEarlierUnderpaymentInCode] = details.amount(calculation_details::kEarlierUnderpaymentInCode);
  figures[NicFigure::kUnderpaymentForLaterCode] = details.amount(calculation_details::kUnderpaymentForLaterCode);
  figures[NicFigure::kOtherDebtInCode] = details.amount(calculation_details::kOtherDebtInCode);
}

void compute_worksheets(ComputationRun& run) {
  if (run.tax_year < kFirstYearOfWorksheets) {
    RunWorkingSheets(class_4_total());
  } else {
    RunWorksheetComputation(class_4_total());
  }
  take_tax_in_codes();
}

void save_planner_data(ComputationRun& run) {
  const MainReturnAreas& areas = main_return_areas();
  write_return_record(areas.planner, run.client.id, planner_page::kRecord);
  write_return_record(areas.savings_deduction, run.client.id, savings_deduction_page::kRecord);
  write_return_record(areas.other_income_kind_1, run.client.id, casual_earnings_page::kRecord);
}

constexpr bool kAlsoInShortRun = true;

constexpr RunStep kPassSteps[] = {
    {5, "Preparing to write SA data", [](ComputationRun&) { AllocMainReturnAreas(); }, kAlsoInShortRun},
    {10, "Preparing main return data", prepare_main_return, kAlsoInShortRun},
    {15, "Preparing employment data", prepare_employments, kAlsoInShortRun},
    {20, "Preparing calculation summary", note_self_assessment},
    {25, "Preparing SA102 data", [](ComputationRun&) { PrepareShareSchemesData(); }},
    {30, "Preparing self employment data", prepare_sole_trades, kAlsoInShortRun},
    {35, "Preparing Lloyds data", [](ComputationRun&) { ComputeLloyds(); }},
    {40, "Preparing partnership data", prepare_partnerships, kAlsoInShortRun},
    {45, "Preparing property data", [](ComputationRun&) { PreparePropertyData(); }, kAlsoInShortRun},
    {50, "Preparing trusts and estates data", prepare_trusts_and_estates},
    {55, "Preparing ministers of religion data", [](ComputationRun&) { PrepareMinistersOfReligionData(); }},
    {60, "Preparing capital gains data", compute_capital_gains},
    {65, "Preparing foreign income data", prepare_foreign_income},
    {70, "Preparing misc data", stamp_main_return},
    {75, "Preparing tax worksheets", compute_worksheets},
    {80, "Calculating tax", ComputeTaxFigure, kAlsoInShortRun},
};

constexpr RunStep kClosingSteps[] = {
    {85, "Validate RAP", [](ComputationRun&) { ValidateRetirementAnnuityPremiums(); }, kAlsoInShortRun, 0, 2006},
    {90, "Validate PPC", [](ComputationRun&) { ValidatePersonalPensionContributions(); }, kAlsoInShortRun},
    {95, "Save planner data", save_planner_data, kAlsoInShortRun},
    {100, "Done", [](ComputationRun&) { FreeMainReturnAreas(); }, kAlsoInShortRun},
};

}  // namespace

std::span<const RunStep> pass_steps() {
  return kPassSteps;
}

std::span<const RunStep> closing_steps() {
  return kClosingSteps;
}

void do_steps(std::span<const RunStep> steps, ComputationRun& run) {
  const bool is_short = environment()->mode == kShortRun;
  for (const RunStep& step : steps) {
    if (run.tax_year < step.first_tax_year || run.tax_year > step.last_tax_year) continue;
    if (is_short && !step.in_short_run) continue;
    host_window().handle_waiting_events();
    if (!IsRunningStandalonePersonalTaxCalc()) screen().progress(step.percent, step.text);
    step.work(run);
  }
}

}  // namespace quay
