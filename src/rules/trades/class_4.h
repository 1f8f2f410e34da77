#pragma once

#include "platform/dates/dates.h"
#include "rules/rates.h"

namespace quay {

// Class 4 National Insurance on the profits of the self-employed: SSCBA 1992 s15.
struct Class4Charge {
  double above_lower_limit = 0;  // of the profits
  double at_main_rate = 0;
  double at_additional_rate = 0;
  double main = 0;  // contributions
  double additional = 0;
};

enum class Class4Liability {
  kFull,
  kDeferred,  // for somebody who pays Class 1 too: only the additional rate, on everything
  kExcepted
};
Class4Charge class_4_charge(double profits, Class4Liability liability, const RatesData& rates);

// By the age on the first day of the tax year. Not so when the birthday is unknown.
bool IsNicExemptByStateRetirementAge(bool woman, DayNumber born, int tax_year);
bool IsUnderSixteenAtYearStart(DayNumber born, int tax_year);  // until 2012 the young had to apply

}  // namespace quay
