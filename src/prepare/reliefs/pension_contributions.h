#pragma once

#include "records/main_return.h"

namespace quay {

// Relief for contributions to pension schemes: question 14 of the main return. Payments to schemes outside
// the UK and one-off payments have no field: they stand in TaxData's Unrecorded.
void PreparePensionContributions(MainReturnAreas& areas);

// Since then all personal pensions are paid after basic-rate tax, and share their boxes.
inline constexpr int kFirstYearOfStakeholderPensions = 2002;

}  // namespace quay
