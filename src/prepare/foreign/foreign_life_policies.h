#pragma once

#include <vector>

#include "taxdata/tax_data.h"

namespace quay {

// The gains of the current client's year on foreign life policies, one for each policy, in key order.
std::vector<ForeignLifePolicyGainLine> ReadForeignLifePolicyGains();

}  // namespace quay
