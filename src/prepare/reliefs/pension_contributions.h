#pragma once

#include "records/main_return.h"

namespace quay {

// Relief for contributions to pension schemes: fields 30500 to 30524 of the main return. Payments to schemes outside
// the UK and one-off payments have no field: they stand in TaxData's Unrecorded.
void PreparePensionContributions(MainReturnAreas& areas);

}  // namespace quay
