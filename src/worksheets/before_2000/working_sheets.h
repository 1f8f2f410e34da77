#pragma once

#include "platform/money/money.h"

namespace quay {

// The run's worksheet step for the tax years before 2000. It works out the current client's tax three times: on the
// two working sheets that came with the return, SA151 and SA154, and band by band. The user is warned where they
// differ, and what is to be paid follows from SA154. The results are stored: see worksheets/results.h.
void RunWorkingSheets(const mm_buffer& class_4);

}  // namespace quay
