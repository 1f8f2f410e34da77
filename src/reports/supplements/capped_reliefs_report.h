#pragma once

namespace quay {

// Which losses and reliefs of the current client's year the limit on reliefs concerns, the limit, and what it allows.
// True when the report was written.
bool WriteCappedReliefsReport();

}  // namespace quay
