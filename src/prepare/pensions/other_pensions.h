#pragma once

#include "records/main_return.h"

namespace quay {

// Pensions other than the state's: the second half of question 11 of the main return. Warns about what HMRC knows of
// pensions and benefits and the client's records don't.
void PrepareOtherPensions(MainReturnAreas& areas);

}  // namespace quay
