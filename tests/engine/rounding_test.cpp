#include "engine/rounding.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "tests/support/same_money.h"

namespace quay {
namespace {

TEST(Rounding, KeepsPenceBefore2008AndPoundsFromThen) {
  const struct {
    void (*round)(mm_buffer&);
    double value, in_2007, in_2008;
  } cases[] = {
      {TruncateForYear, 1234.567, 1234.56, 1234}, {RoundUpForYear, 1234.561, 1234.57, 1235},
      {RoundUpForYear, 1234.00, 1234, 1234},      {RoundUpFrom2008, 1234.567, 1234.56, 1235},
      {RoundUpPence, 1234.561, 1234.57, 1234.57}, {TruncatePence, 1234.567, 1234.56, 1234.56},
      {RoundUpPounds, 1234.01, 1235, 1235},
  };
  for (const auto& c : cases) {
    for (const int year : {2007, 2008}) {
      SetReportTaxYear(year);
      mm_buffer value(c.value, 'E', mm_buffer::kComputed);
      c.round(value);
      EXPECT_EQ(value, mm_buffer(year == 2007 ? c.in_2007 : c.in_2008, 'E', mm_buffer::kComputed)) << c.value << year;
    }
  }
  reset_engine();
}

}  // namespace
}  // namespace quay
