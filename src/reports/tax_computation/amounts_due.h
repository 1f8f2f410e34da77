#pragma once

#include "platform/money/money.h"

namespace quay {

// What the payments section of a tax computation comes to.
struct AmountsDue {
  mm_buffer balance;  // of the year, after what is settled otherwise; below 0 when too much was paid
  mm_buffer gains_tax;
  mm_buffer first_on_account, second_on_account;  // of the next year
  mm_buffer owed;                                 // for the year, before anything that settles it
};

}  // namespace quay
