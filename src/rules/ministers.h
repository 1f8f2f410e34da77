#pragma once

#include "platform/money/money.h"

namespace quay {

// A minister of religion who earns less than £8,500 with all benefits isn't taxed on them, nor on the bills for
// heating, lighting, cleaning and gardening that are paid for the house: ITEPA 2003 s290A to s290D.
bool is_lower_paid_minister(const mm_buffer& earnings_and_benefits);

// The most that is taxed of such services in a house that goes with the post: a tenth of the net earnings without
// them, less what the minister made good. In whole pounds. ITEPA 2003 s315.
mm_buffer limit_on_services(const mm_buffer& net_earnings, const mm_buffer& made_good);

}  // namespace quay
