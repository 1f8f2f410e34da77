#include "prepare/pensions/state_benefits.h"

#include <algorithm>
#include <string>

#include "engine/client/current_client.h"
#include "engine/client/told_of_year.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/dates/date_difference.h"
#include "prepare/area_fields.h"
#include "prepare/year_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/pensions.h"
#include "records/fields/planner.h"
#include "records/fields/residence.h"
#include "rules/state_pension_age.h"
#include "store/hmrc_pensions.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = main_return_page;

using namespace PersonalTax::Data;

constexpr int kFirstYearOfFurtherPensionField = 2010, kFirstYearOfRisingPensionAge = 2011;

// State pension

void add_state_pensions(MainReturnAreas& areas, const HmrcPensionsAndStateBenefitsSummaryData& hmrc) {
  Record& main_return = areas.main_return;
  mm_buffer tax, lump_sum;
  for (const Record& pension : read_year_records(state_pension::kRecord)) {
    main_return.add(page::kStatePension, pension.money(state_pension::kAmount));
    tax += pension.money(state_pension::kTaxOnLumpSum);
    lump_sum += pension.money(state_pension::kLumpSum);
    areas.planner.add(planner_page::kStatePensions, pension.money(state_pension::kAmount));
    add_count(areas.planner, planner_page::kStatePensionCount);
    if (pension.date(state_pension::kDate) > tax_year_end(current_tax_year())) {
      main_return.set_yes(page::kHasPensionDatedAfterYear, true);
    }
  }
  if (hmrc.get_UseHmrc_StatePension_Amount()) {
    main_return.set_money(page::kStatePension, hmrc.get_StatePension_Amount());
  }
  UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  unrecorded.StatePensionTax = hmrc.get_UseHmrc_StatePension_Tax() ? hmrc.get_StatePension_Tax() : tax;
  unrecorded.StatePensionLumpSum = hmrc.get_UseHmrc_StatePension_LumpSum() ? hmrc.get_StatePension_LumpSum() : lump_sum;
}

bool ReachesStatePensionAgeByYearEnd(DayNumber pension_date) {
  return pension_date <= tax_year_end(current_tax_year());
}

// While the age was the same for everybody, the warning told it.
void CheckStatePensionAge(const Record& main_return) {
  const ClientRecord& client = current_client().client;
  const bool woman = client.gender == ClientRecord::kFemale;
  if (client.date_of_birth == kNoDate || !is_zero(main_return.money(page::kStatePension))) return;
  if (told_of_year("state_pension")) return;  // who puts it off says 0
  const bool is_abroad = read_year_record(residence::kRecord).letter(residence::kIsResident) == 'N';
  const std::string how_to_end_it =
      std::string("\nEnter it as \"state_pension\", or 0 if the client has none or puts it off") +
      (is_abroad ? ", or a treaty relieves it." : ".");
  if (current_tax_year() >= kFirstYearOfRisingPensionAge) {
    if (ReachesStatePensionAgeByYearEnd(state_pension_date(woman, client.date_of_birth))) {
      warn_about_return("Exception: Client is of state pension age, but no state pension has been entered" +
                        how_to_end_it);
    }
    return;
  }
  const int pension_age = woman ? 60 : 65;
  const DayNumber end_of_march = tax_year_end(current_tax_year()) - 5;
  if (WholeYearsBetween(client.date_of_birth, end_of_march) >= pension_age) {
    warn_about_return("Exception: Client is over " + std::to_string(pension_age) +
                      " but no state pension has been entered" + how_to_end_it);
  }
}

// Benefits

struct Benefit {
  int kind;
  MoneyField total, planned;
};
constexpr Benefit kBenefits[] = {
    {state_benefit::kWidowedParentsAllowance, page::kWidowedParentsAllowance, planner_page::kStateBenefits},
    {state_benefit::kBereavementAllowance, page::kBereavementAllowance, planner_page::kStatePensions},
    {state_benefit::kIndustrialDeathBenefit, page::kIndustrialDeathBenefit, planner_page::kStateBenefits},
    {state_benefit::kStatutoryPay, page::kStatutoryPay, planner_page::kStateBenefits},
    {state_benefit::kCarersAllowance, page::kCarersAllowance, planner_page::kStateBenefits},
    {state_benefit::kFurtherStatePension, page::kFurtherStatePension, planner_page::kStatePensions},
    {state_benefit::kIncapacityBenefit, page::kIncapacityBenefit, planner_page::kStateBenefits},
    {state_benefit::kOtherStatutoryPay, page::kStatutoryPay, planner_page::kStateBenefits},
};

void add_benefit(MainReturnAreas& areas, const Record& record) {
  const auto* benefit = std::ranges::find(kBenefits, record.integer(state_benefit::kKind), &Benefit::kind);
  if (benefit == std::end(kBenefits)) return;
  const bool in_state_pension =
      benefit->kind == state_benefit::kFurtherStatePension && current_tax_year() < kFirstYearOfFurtherPensionField;
  areas.main_return.add(in_state_pension ? page::kStatePension : benefit->total, record.money(state_benefit::kAmount));
  if (benefit->kind == state_benefit::kIncapacityBenefit) {
    areas.main_return.add(page::kIncapacityBenefitTax, record.money(state_benefit::kTax));
  }
  areas.planner.add(benefit->planned, record.money(state_benefit::kAmount));
}

void add_benefits(MainReturnAreas& areas, const HmrcPensionsAndStateBenefitsSummaryData& hmrc) {
  Record& main_return = areas.main_return;
  mm_buffer support_allowance, support_allowance_tax;
  for (const Record& record : read_year_records(state_benefit::kRecord)) {
    add_benefit(areas, record);
    if (record.integer(state_benefit::kKind) != state_benefit::kSupportAllowance) continue;
    support_allowance += record.money(state_benefit::kAmount);
    support_allowance_tax += record.money(state_benefit::kTax);
  }
  for (const Record& allowance : read_year_records(jobseekers_allowance::kRecord)) {
    main_return.add(page::kJobseekersAllowance, allowance.money(jobseekers_allowance::kAmount));
    areas.planner.add(planner_page::kStateBenefits, allowance.money(jobseekers_allowance::kAmount));
  }

  // HMRC counts both benefits together.
  if (hmrc.get_UseHmrc_IncapacityBenefit_Amount()) {
    main_return.set_money(page::kIncapacityBenefit, hmrc.get_IncapacityBenefit_Amount());
    support_allowance = {};
  }
  if (hmrc.get_UseHmrc_IncapacityBenefit_Tax()) {
    main_return.set_money(page::kIncapacityBenefitTax, hmrc.get_IncapacityBenefit_Tax());
    support_allowance_tax = {};
  }
  if (hmrc.get_UseHmrc_JobSeekersAllowance()) {
    main_return.set_money(page::kJobseekersAllowance, hmrc.get_JobSeekersAllowance());
  }

  TruncateForYear(support_allowance);
  RoundUpForYear(support_allowance_tax);
  tax_data().Unrecorded.BenefitKind9Amount = support_allowance;
  tax_data().Unrecorded.BenefitKind9Tax = support_allowance_tax;
}

void report_to_tracker(const Record& main_return) {
  const UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  CForeignTaxReliefManager& tracker = foreign_tax_relief();
  for (const MoneyField field : page::kStatePensionAndBenefits) {
    tracker.AddNonResidentAmountA(main_return.amount(field));
  }
  tracker.AddNonResidentAmountA(unrecorded.BenefitKind9Amount.amount);
  tracker.AddNonResidentAmountB(main_return.amount(page::kIncapacityBenefitTax));
  tracker.AddNonResidentAmountB(unrecorded.BenefitKind9Tax.amount);
}

}  // namespace

void PreparePensionsAndBenefits(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  const auto hmrc = data_of<HmrcPensionsAndStateBenefitsSummaryDA>(current_client().int_ref(), current_tax_year());
  add_state_pensions(areas, hmrc);
  add_benefits(areas, hmrc);
  round_fields(main_return, page::kStatePensionAndBenefits, TruncateForYear);
  round_fields(main_return, {page::kIncapacityBenefitTax}, RoundUpForYear);
  report_to_tracker(main_return);
  CheckStatePensionAge(main_return);
  const UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  if (any_set(main_return, page::kStatePensionAndBenefits) || any_set(main_return, {page::kIncapacityBenefitTax}) ||
      IsMegaSet(unrecorded.BenefitKind9Amount) || IsMegaSet(unrecorded.BenefitKind9Tax)) {
    main_return.set_yes(page::kHasPensionsOrBenefits, true);
  }
}

}  // namespace quay
