#pragma once

#include <cstdint>
#include <string>

namespace quay {

// A money value: pounds with pence as the fraction, and two bytes that travel with it. A zero amount with a marker
// counts as entered. Stored records hold it in ten packed bytes.
struct mm_buffer {
  static constexpr std::uint8_t kMarkerOnly = 0x01;  // stands for its marker's text instead of an amount
  static constexpr std::uint8_t kComputed = 0x10;    // worked out by the system, not entered

  double amount = 0;
  char marker = 0;  // a space or a zero byte: none
  std::uint8_t flags = 0;

  constexpr mm_buffer() = default;
  constexpr mm_buffer(double amount, char marker = 0, std::uint8_t flags = 0)
      : amount(amount), marker(marker), flags(flags) {}

  mm_buffer& operator+=(const mm_buffer& other);
  mm_buffer& operator-=(const mm_buffer& other);
  friend mm_buffer operator+(mm_buffer a, const mm_buffer& b) { return a += b; }
  friend mm_buffer operator-(mm_buffer a, const mm_buffer& b) { return a -= b; }
  // There is no ==, since binary noise would decide: say is_equal.
};

inline constexpr std::size_t kStoredMoneySize = 10;

enum RoundingMode { kRoundUp = 0, kTruncate = 1, kRoundNearest = 2 };

// Rounds to a number of places and absorbs binary noise: 0.29 truncated to pence stays 0.29, and 12.000000001 rounded
// up to pounds is 12. Negative values are cut towards zero and rounded up away from it.
double ttround(double value, int places, int mode);

// Below, equal to or above zero as `a` is below, equal to or above `b`. Differences of binary noise count as equal.
int ttdoubcmp(double a, double b);
int ttdoubcmp(const mm_buffer& a, const mm_buffer& b);

inline bool is_equal(const mm_buffer& a, const mm_buffer& b) {
  return ttdoubcmp(a, b) == 0;
}
inline bool is_above(const mm_buffer& a, const mm_buffer& b) {
  return ttdoubcmp(a, b) > 0;
}
inline bool is_below(const mm_buffer& a, const mm_buffer& b) {
  return ttdoubcmp(a, b) < 0;
}
inline bool is_zero(const mm_buffer& amount) {
  return is_equal(amount, 0);
}
inline bool is_positive(const mm_buffer& amount) {
  return is_above(amount, 0);
}
inline bool is_negative(const mm_buffer& amount) {
  return is_below(amount, 0);
}

inline mm_buffer smaller(const mm_buffer& a, const mm_buffer& b) {
  return is_above(a, b) ? b : a;
}
inline mm_buffer larger(const mm_buffer& a, const mm_buffer& b) {
  return is_above(a, b) ? a : b;
}
inline mm_buffer not_below_zero(const mm_buffer& amount) {
  return is_positive(amount) ? amount : mm_buffer();
}
// Of `a` over `b`, or nothing.
inline mm_buffer excess(const mm_buffer& a, const mm_buffer& b) {
  return not_below_zero(a - b);
}
inline mm_buffer minus(const mm_buffer& amount) {
  return mm_buffer() - amount;
}

// The next ones keep marker and flags.
mm_buffer times(mm_buffer amount, double factor);
mm_buffer percent_of(mm_buffer amount, double percent);
// The part that falls on some days of a period, not rounded. Nothing of a period without days.
mm_buffer apportion(mm_buffer amount, std::int32_t days, std::int32_t days_of_period);
mm_buffer to_pence(mm_buffer amount, RoundingMode mode);
mm_buffer to_pounds(mm_buffer amount, RoundingMode mode);

inline void ZeroMega(mm_buffer& value) {
  value = mm_buffer();
}
bool IsMegaSet(const mm_buffer& value);

// "£1234.50" and the marker, if it can be printed.
std::string Mega2Text(const mm_buffer& value);

}  // namespace quay
