#pragma once

#include "platform/records/record.h"

namespace quay {

// A client file gives every expense one amount. The record of residential finance costs holds it in a field of its
// own, and beside it the part that doesn't come off the profit.
void split_residential_finance_costs(Record& expense, int tax_year);

}  // namespace quay
