#pragma once

#include "records/main_return.h"

namespace quay {

// Dividends and other distributions with their tax credits: the second half of question 10 of the main return. They
// come from the client's year or, where the practice records them so, from the holdings.
void PrepareDividends(MainReturnAreas& areas);

}  // namespace quay
