#pragma once

#include "rules/untaxed_savings.h"

namespace quay {

// What somebody who pays no more than the basic rate pays more without a part of the allowance: ITA 2007 s55B, s55C.
double tax_on_allowance_given(const IncomeWithSavings& income, double given, bool is_scottish, const RatesData& rates);

}  // namespace quay
