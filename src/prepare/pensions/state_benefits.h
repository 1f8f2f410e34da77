#pragma once

#include "records/main_return.h"

namespace quay {

// State pension and taxable benefits: fields 30201 to 30209 and 30215 of the main return. The pension's lump sum,
// employment and support allowance, and their taxes, have no field: they stand in TaxData's Unrecorded.
void PreparePensionsAndBenefits(MainReturnAreas& areas);

}  // namespace quay
