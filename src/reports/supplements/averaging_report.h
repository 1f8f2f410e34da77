#pragma once

namespace quay {

// Each trade's claim to averaging, and what the claims change in the tax of earlier years. True when it was written.
bool PrintFarmersAveragingReport();

}  // namespace quay
