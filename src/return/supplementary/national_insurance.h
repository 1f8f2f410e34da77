#pragma once

#include "return/entry_store.h"
#include "return/pages.h"
#include "trading/national_insurance.h"

namespace quay {

// Class 2 and Class 4 stand on one page of a return: the first of a trade, Lloyd's or a partnership, unless there is
// an adjustment to the profits for Class 4, which a later page is to carry. Every such page offers itself here.
void offer_national_insurance_boxes(PersonalTaxReturn& filler, const EntryGroup& boxes, Class4NicPage page,
                                    bool has_box_for_adjustment = true);

}  // namespace quay
