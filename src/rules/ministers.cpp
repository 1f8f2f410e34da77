#include "rules/ministers.h"

namespace quay {

bool is_lower_paid_minister(const mm_buffer& earnings_and_benefits) {
  constexpr double kThreshold = 8500;
  return is_below(earnings_and_benefits, kThreshold);
}

mm_buffer limit_on_services(const mm_buffer& net_earnings, const mm_buffer& made_good) {
  constexpr double kPercent = 10;
  return to_pounds(excess(percent_of(net_earnings, kPercent), made_good), kTruncate);
}

}  // namespace quay
