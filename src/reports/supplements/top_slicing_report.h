#pragma once

namespace quay {

// The gains on life policies of the current client's year, the tax on them and on one year's part of them, and the
// relief. True when the report was written.
bool WriteTopSlicingReliefReport();

}  // namespace quay
