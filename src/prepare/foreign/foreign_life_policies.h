#pragma once

#include <vector>

#include "prepare/foreign/foreign_income.h"
#include "taxdata/tax_data.h"

namespace quay {

// The gains of the current client's year on foreign life policies, one for each policy, in key order.
std::vector<ForeignLifePolicyGainLine> ReadForeignLifePolicyGains();

bool PrepareForeignLifePolicies(ForeignIncome& income);

}  // namespace quay
