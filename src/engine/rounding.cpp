#include "engine/rounding.h"

#include "engine/client/current_client.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

void round(mm_buffer& value, int places, int mode) {
  value.amount = ttround(value.amount, places, mode);
}

}  // namespace

bool year_is_in_pounds() {
  return current_tax_year() >= kFirstYearInPounds;
}

void TruncateForYear(mm_buffer& value) {
  round(value, year_is_in_pounds() ? 0 : 2, kTruncate);
}

void RoundUpForYear(mm_buffer& value) {
  round(value, year_is_in_pounds() ? 0 : 2, kRoundUp);
}

void RoundUpFrom2008(mm_buffer& value) {
  year_is_in_pounds() ? RoundUpPounds(value) : TruncatePence(value);
}

void RoundUpPence(mm_buffer& value) {
  round(value, 2, kRoundUp);
}

void TruncatePence(mm_buffer& value) {
  round(value, 2, kTruncate);
}

void RoundUpPounds(mm_buffer& value) {
  round(value, 0, kRoundUp);
}

}  // namespace quay
