#pragma once

namespace quay {

// The tax computation of the current client's year and, each on a new page, the other computations that the client has,
// as one report. True when it was written; only then the client's records say so, as for the tax computation alone.
bool PrintAllComputations();

}  // namespace quay
