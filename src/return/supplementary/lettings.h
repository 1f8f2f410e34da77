#pragma once

#include "platform/money/money.h"
#include "return/pages.h"

// What the property pages and the foreign pages must know of each other.

namespace quay {

// Of the property pages, which have the holiday lettings in the EEA too.
struct PropertyPageClaims {
  mm_buffer allowance;
  bool has_expenses = false;
};
PropertyPageClaims claims_on_property_pages(PersonalTaxReturn& filler);

bool is_business_abroad_traditional();  // the choice is made for all lettings abroad together

void write_land_and_property_abroad(PersonalTaxReturn& filler);

}  // namespace quay
