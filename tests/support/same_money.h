#pragma once

#include "platform/money/money.h"

namespace quay {

// Only tests may ask this: the same in amount, marker and flags, without any room for binary noise.
inline bool operator==(const mm_buffer& a, const mm_buffer& b) {
  return a.amount == b.amount && a.marker == b.marker && a.flags == b.flags;
}

}  // namespace quay
