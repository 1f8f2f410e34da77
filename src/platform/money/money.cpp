#include "platform/money/money.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "platform/text/text.h"

namespace quay {

mm_buffer& mm_buffer::operator+=(const mm_buffer& other) {
  amount += other.amount;
  return *this;
}

mm_buffer& mm_buffer::operator-=(const mm_buffer& other) {
  amount -= other.amount;
  return *this;
}

double ttround(double value, int places, int mode) {
  const double scale = std::pow(10.0, places);
  const double scaled = std::fabs(value) * scale;
  const double noise = std::max(0.00001, scaled * 1e-14);
  const double nearest = std::nearbyint(scaled);
  double kept;
  if (std::fabs(scaled - nearest) <= noise) {
    kept = nearest;
  } else if (mode == kTruncate) {
    kept = std::floor(scaled);
  } else if (mode == kRoundUp) {
    kept = std::ceil(scaled);
  } else {
    kept = std::floor(scaled + 0.5 + noise);
  }
  if (kept == 0) return 0;  // never minus zero
  return std::copysign(kept / scale, value);
}

int ttdoubcmp(double a, double b) {
  const double difference = a - b;
  const double noise = std::max(0.00001, std::max(std::fabs(a), std::fabs(b)) * 1e-14);
  if (std::fabs(difference) <= noise) return 0;
  return difference < 0 ? -1 : 1;
}

int ttdoubcmp(const mm_buffer& a, const mm_buffer& b) {
  return ttdoubcmp(a.amount, b.amount);
}

mm_buffer times(mm_buffer amount, double factor) {
  amount.amount *= factor;
  return amount;
}

mm_buffer percent_of(mm_buffer amount, double percent) {
  amount.amount = amount.amount / 100 * percent;
  return amount;
}

mm_buffer apportion(mm_buffer amount, std::int32_t days, std::int32_t days_of_period) {
  amount.amount = days_of_period > 0 ? amount.amount * days / days_of_period : 0;
  return amount;
}

mm_buffer to_pence(mm_buffer amount, RoundingMode mode) {
  amount.amount = ttround(amount.amount, 2, mode);
  return amount;
}

mm_buffer to_pounds(mm_buffer amount, RoundingMode mode) {
  amount.amount = ttround(amount.amount, 0, mode);
  return amount;
}

bool IsMegaSet(const mm_buffer& value) {
  return ttdoubcmp(value.amount, 0.0) != 0 || (value.marker != ' ' && value.marker != 0);
}

std::string Mega2Text(const mm_buffer& value) {
  if (value.flags & mm_buffer::kMarkerOnly) return {};
  std::string text = strprintf("£%.2f", value.amount);
  if (std::isprint(static_cast<unsigned char>(value.marker))) text += value.marker;
  return text;
}

}  // namespace quay
