#pragma once

#include "records/main_return.h"

namespace quay {

// Annual payments and giving to charity: fields 30609, 30610, 30616, 30617, 30620 to 30623 and 30625 to 30628 of the
// main return. Patent royalties have no field: they stand in TaxData's Unrecorded.
void PrepareAnnualPaymentsAndGifts(MainReturnAreas& areas);
void PrepareGiftAid(MainReturnAreas& areas);

}  // namespace quay
