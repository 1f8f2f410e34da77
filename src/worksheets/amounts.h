#pragma once

#include "engine/rounding.h"
#include "platform/money/money.h"

namespace quay {

// The arithmetic of the worksheets' lines.

inline mm_buffer tax_at(const mm_buffer& amount, double percent) {
  mm_buffer tax = percent_of(amount, percent);
  RoundUpForYear(tax);
  return tax;
}
// What was paid after tax at the rate, before it.
inline mm_buffer before_tax(mm_buffer paid, double percent) {
  paid.amount = paid.amount * 100 / (100 - percent);
  RoundUpPounds(paid);
  return paid;
}

}  // namespace quay
