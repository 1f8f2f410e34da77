#pragma once

#include "records/main_return.h"

namespace quay {

// Annual payments and giving to charity, of questions 15 and 15A of the main return. Patent royalties have no field:
// they stand in TaxData's Unrecorded.
void PrepareAnnualPaymentsAndGifts(MainReturnAreas& areas);
void PrepareGiftAid(MainReturnAreas& areas);

}  // namespace quay
