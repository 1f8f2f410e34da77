#pragma once

#include "records/main_return.h"

namespace quay {

// State pension and taxable benefits: the first half of question 11 of the main return. The pension's lump sum,
// employment and support allowance, and their taxes, have no field: they stand in TaxData's Unrecorded.
void PreparePensionsAndBenefits(MainReturnAreas& areas);

}  // namespace quay
