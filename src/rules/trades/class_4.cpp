#include "rules/trades/class_4.h"

#include <algorithm>

#include "platform/money/money.h"
#include "rules/state_pension_age.h"

namespace quay {

Class4Charge class_4_charge(double profits, Class4Liability liability, const RatesData& rates) {
  const auto& nic = rates.GetNICs();
  Class4Charge charge;
  charge.above_lower_limit = std::max(profits - nic[kClass4LowerLimit], 0.0);
  if (liability == Class4Liability::kExcepted) return charge;

  const double main_band = liability == Class4Liability::kFull ? nic[kClass4UpperLimit] - nic[kClass4LowerLimit] : 0;
  charge.at_main_rate = std::min(charge.above_lower_limit, main_band);
  charge.at_additional_rate = charge.above_lower_limit - charge.at_main_rate;
  charge.main = to_pence(percent_of(charge.at_main_rate, nic[kClass4MainRate]), kTruncate).amount;
  charge.additional = to_pence(percent_of(charge.at_additional_rate, nic[kClass4AdditionalRate]), kTruncate).amount;
  return charge;
}

bool IsNicExemptByStateRetirementAge(bool woman, DayNumber born, int tax_year) {
  const DayNumber pension = state_pension_date(woman, born);
  return pension != kNoDate && pension <= tax_year_start(tax_year);
}

bool IsUnderSixteenAtYearStart(DayNumber born, int tax_year) {
  return tax_year >= 2013 && born > add_years(tax_year_start(tax_year), -16);
}

}  // namespace quay
