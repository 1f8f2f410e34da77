#pragma once

#include "platform/money/money.h"

namespace quay {

bool year_is_in_pounds();  // whether the current tax year's return has no pence

// Rounding by the rule of the current tax year: to pence before 2008, to whole pounds from 2008. Marker and flags stay.
void TruncateForYear(mm_buffer& value);
void RoundUpForYear(mm_buffer& value);
void RoundUpFrom2008(mm_buffer& value);  // before 2008 truncates to pence

// The same in every year.
void RoundUpPence(mm_buffer& value);
void TruncatePence(mm_buffer& value);
void RoundUpPounds(mm_buffer& value);

}  // namespace quay
