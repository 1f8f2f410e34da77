#pragma once

#include "forms/gains/gains_information.h"

namespace quay::forms::gains {

// Pages 4 to 6 from 2000, two disposals on each copy. Answers the texts about shares that their boxes can't hold.
Lines print_details_pages(ReturnPrint& print);

// Listed shares have no such page, so their valuations stand among the additional information.
Lines valuations_of_listed_shares();

}  // namespace quay::forms::gains
