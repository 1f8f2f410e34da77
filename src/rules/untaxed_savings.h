#pragma once

#include "rules/rates.h"

namespace quay {

// A year's income before the personal allowance.
struct IncomeWithSavings {
  double savings = 0;
  double earnings = 0;  // all but savings and dividends
  double total = 0;
  double adjusted_net = 0;
  double personal_allowance = 0;
};

// How much more interest would bear no tax and take away no personal allowance: ITA 2007 s12, s12B, s35. Less than 0
// when some already does.
double untaxed_savings_left(const IncomeWithSavings& income, const RatesData& rates);

}  // namespace quay
