#include "prepare/pensions/state_benefits.h"

#include <algorithm>
#include <string>

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/dates/date_difference.h"
#include "prepare/area_fields.h"
#include "prepare/year_sources.h"
#include "rules/state_pension_age.h"
#include "store/hmrc_pensions.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

constexpr std::int32_t kQuestion = 30200, kStatePension = 30201, kPaidLater = 30214;
constexpr std::int32_t kIncapacityBenefit = 30209, kIncapacityTax = 30208, kJobseekersAllowance = 30205;
constexpr std::int32_t kFurtherPension = 30215;
constexpr std::initializer_list<MoneyField> kIncome = {
    kStatePension, 30202, 30203, 30204, kJobseekersAllowance, 30206, 30207, kIncapacityBenefit, kFurtherPension};

int tax_year() {
  return current_client().tax_year;
}

// State pension

void add_state_pensions(MainReturnAreas& areas, const HmrcPensionsAndStateBenefitsSummaryData& hmrc) {
  Record& main_return = areas.main_return;
  mm_buffer tax, lump_sum;
  for (const Record& pension : read_year_records(68)) {
    add_fields(main_return, {{kStatePension, 5356}}, pension);
    tax += pension.money(5363);
    lump_sum += pension.money(5362);
    add_fields(areas.planner, {{42008, 5356}}, pension);
    add_count(areas.planner, 42009);
    if (pension.integer(5353) > tax_year_end(tax_year())) main_return.set_yes(kPaidLater, true);
  }
  if (hmrc.get_UseHmrc_StatePension_Amount()) main_return.set_money(kStatePension, hmrc.get_StatePension_Amount());
  UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  unrecorded.StatePensionTax = hmrc.get_UseHmrc_StatePension_Tax() ? hmrc.get_StatePension_Tax() : tax;
  unrecorded.StatePensionLumpSum = hmrc.get_UseHmrc_StatePension_LumpSum() ? hmrc.get_StatePension_LumpSum() : lump_sum;
}

bool ReachesStatePensionAgeByYearEnd(DayNumber pension_date) {
  return pension_date <= tax_year_end(tax_year());
}

// Before 2011 the warning told the age.
void CheckStatePensionAge(const Record& main_return) {
  const ClientRecord& client = current_client().client;
  const bool woman = client.gender == ClientRecord::kFemale;
  if (client.date_of_birth == kNoDate || ttdoubcmp(main_return.amount(kStatePension), 0) != 0) return;
  if (tax_year() >= 2011) {
    if (ReachesStatePensionAgeByYearEnd(state_pension_date(woman, client.date_of_birth))) {
      warn_about_return("Exception: Client is of state pension age, but no state pension has been entered");
    }
    return;
  }
  const int pension_age = woman ? 60 : 65;
  const DayNumber end_of_march = tax_year_end(tax_year()) - 5;
  if (WholeYearsBetween(client.date_of_birth, end_of_march) >= pension_age) {
    warn_about_return("Exception: Client is over " + std::to_string(pension_age) +
                      " but no state pension has been entered");
  }
}

// Benefits

constexpr std::int32_t kPensionsPlanned = 42008, kBenefitsPlanned = 42010;
constexpr int kFurtherPensionKind = 6, kIncapacityKind = 7, kSupportAllowanceKind = 9;

struct Benefit {
  int kind;
  std::int32_t total;
  std::int32_t planned;
};
constexpr Benefit kBenefits[] = {
    {1, 30203, kBenefitsPlanned},
    {2, 30202, kPensionsPlanned},
    {3, 30204, kBenefitsPlanned},
    {4, 30207, kBenefitsPlanned},
    {5, 30206, kBenefitsPlanned},
    {kFurtherPensionKind, kFurtherPension, kPensionsPlanned},
    {kIncapacityKind, kIncapacityBenefit, kBenefitsPlanned},
    {8, 30207, kBenefitsPlanned},
};

void add_benefit(MainReturnAreas& areas, const Record& record) {
  const auto* benefit = std::ranges::find(kBenefits, record.integer(504), &Benefit::kind);
  if (benefit == std::end(kBenefits)) return;
  const bool in_state_pension = benefit->kind == kFurtherPensionKind && tax_year() < 2010;
  add_fields(areas.main_return, {{in_state_pension ? kStatePension : benefit->total, 505}}, record);
  if (benefit->kind == kIncapacityKind) add_fields(areas.main_return, {{kIncapacityTax, 509}}, record);
  add_fields(areas.planner, {{benefit->planned, 505}}, record);
}

void add_benefits(MainReturnAreas& areas, const HmrcPensionsAndStateBenefitsSummaryData& hmrc) {
  Record& main_return = areas.main_return;
  mm_buffer support_allowance, support_allowance_tax;
  for (const Record& record : read_year_records(12)) {
    add_benefit(areas, record);
    if (record.integer(504) != kSupportAllowanceKind) continue;
    support_allowance += record.money(505);
    support_allowance_tax += record.money(509);
  }
  for (const Record& allowance : read_year_records(69)) {
    add_fields(main_return, {{kJobseekersAllowance, 5403}}, allowance);
    add_fields(areas.planner, {{kBenefitsPlanned, 5403}}, allowance);
  }

  // HMRC counts both benefits together.
  if (hmrc.get_UseHmrc_IncapacityBenefit_Amount()) {
    main_return.set_money(kIncapacityBenefit, hmrc.get_IncapacityBenefit_Amount());
    support_allowance = {};
  }
  if (hmrc.get_UseHmrc_IncapacityBenefit_Tax()) {
    main_return.set_money(kIncapacityTax, hmrc.get_IncapacityBenefit_Tax());
    support_allowance_tax = {};
  }
  if (hmrc.get_UseHmrc_JobSeekersAllowance()) {
    main_return.set_money(kJobseekersAllowance, hmrc.get_JobSeekersAllowance());
  }

  TruncateForYear(support_allowance);
  RoundUpForYear(support_allowance_tax);
  tax_data().Unrecorded.BenefitKind9Amount = support_allowance;
  tax_data().Unrecorded.BenefitKind9Tax = support_allowance_tax;
}

void report_to_tracker(const Record& main_return) {
  const UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  CForeignTaxReliefManager& tracker = foreign_tax_relief();
  for (const MoneyField field : kIncome) tracker.AddNonResidentAmountA(main_return.amount(field));
  tracker.AddNonResidentAmountA(unrecorded.BenefitKind9Amount.amount);
  tracker.AddNonResidentAmountB(main_return.amount(kIncapacityTax));
  tracker.AddNonResidentAmountB(unrecorded.BenefitKind9Tax.amount);
}

}  // namespace

void PreparePensionsAndBenefits(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  const auto hmrc = data_of<HmrcPensionsAndStateBenefitsSummaryDA>(current_client().int_ref(), tax_year());
  add_state_pensions(areas, hmrc);
  add_benefits(areas, hmrc);
  round_fields(main_return, kIncome, TruncateForYear);
  round_fields(main_return, {kIncapacityTax}, RoundUpForYear);
  report_to_tracker(main_return);
  CheckStatePensionAge(main_return);
  const UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  if (any_set(main_return, kIncome) || any_set(main_return, {kIncapacityTax}) ||
      IsMegaSet(unrecorded.BenefitKind9Amount) || IsMegaSet(unrecorded.BenefitKind9Tax)) {
    main_return.set_yes(kQuestion, true);
  }
}

}  // namespace quay
