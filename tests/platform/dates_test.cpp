#include "platform/dates/dates.h"

#include <gtest/gtest.h>

#include "platform/dates/date_difference.h"

namespace quay {
namespace {

TEST(Dates, CountDaysFromTheYearOne) {
  EXPECT_EQ(date_to_int(1, 1, 1), 1);
  EXPECT_EQ(date_to_int(1, 1, 1970), 719163);
  EXPECT_EQ(date_to_int(29, 2, 2023), kNoDate);
  EXPECT_EQ(int_to_date(date_to_int(29, 2, 2024)), (CalendarDate{29, 2, 2024}));
  EXPECT_EQ(int_to_date(kNoDate), CalendarDate{});
}

TEST(Dates, MoveByWholeYearsWithinTheMonth) {
  EXPECT_EQ(add_years(date_to_int(29, 2, 2024), 1), date_to_int(28, 2, 2025));
  EXPECT_EQ(add_months(date_to_int(31, 1, 2024), 1), date_to_int(29, 2, 2024));
  EXPECT_EQ(add_years(kNoDate, 1), kNoDate);
}

TEST(Dates, TaxYearsEndOnTheFifthOfApril) {
  EXPECT_EQ(tax_year_of(date_to_int(5, 4, 2024)), 2024);
  EXPECT_EQ(tax_year_of(date_to_int(6, 4, 2024)), 2025);
  EXPECT_EQ(long_date(tax_year_end(2024)), "5 April 2024");
  EXPECT_EQ(long_date(kNoDate), "");
  EXPECT_EQ(Date2Text(tax_year_end(2024)), "5/4/24");
}

TEST(Dates, DifferInWholeYearsAndMonths) {
  const struct {
    DayNumber from, to;
    int years, months;
  } cases[] = {{date_to_int(6, 4, 2020), date_to_int(5, 4, 2021), 0, 11},
               {date_to_int(6, 4, 2020), date_to_int(6, 4, 2021), 1, 12},
               {date_to_int(30, 4, 2015), date_to_int(15, 6, 2020), 5, 61},
               {date_to_int(31, 12, 2020), date_to_int(1, 1, 2021), 0, 0}};
  for (const auto& expected : cases) {
    EXPECT_EQ(WholeYearsBetween(expected.from, expected.to), expected.years) << long_date(expected.from);
    EXPECT_EQ(MonthsBetween(expected.from, expected.to), expected.months) << long_date(expected.from);
  }
}

TEST(Dates, GoBackOneYearToTheEndOfFebruary) {
  const std::pair<DayNumber, DayNumber> cases[] = {{date_to_int(28, 2, 2021), date_to_int(29, 2, 2020)},
                                                   {date_to_int(29, 2, 2024), date_to_int(28, 2, 2023)},
                                                   {date_to_int(28, 2, 2024), date_to_int(28, 2, 2023)},
                                                   {date_to_int(28, 2, 2023), date_to_int(28, 2, 2022)},
                                                   {date_to_int(6, 4, 2024), date_to_int(6, 4, 2023)}};
  for (const auto& [day, expected] : cases) EXPECT_EQ(OneYearEarlier(day), expected) << long_date(day);
}

TEST(Dates, AShiftMovesByTheDaysFirst) {
  EXPECT_EQ(ShiftDate(date_to_int(31, 1, 2023), 1, 1, 1), date_to_int(1, 3, 2024));
  EXPECT_EQ(ShiftDate(date_to_int(5, 4, 2024), 1, 0, -1), date_to_int(6, 4, 2023));
}

TEST(Dates, LieInATaxYearFromApril6ToApril5) {
  EXPECT_TRUE(DateInTaxYear(date_to_int(5, 4, 2024), 2024));
  EXPECT_TRUE(DateInTaxYear(date_to_int(6, 4, 2023), 2024));
  EXPECT_FALSE(DateInTaxYear(date_to_int(6, 4, 2024), 2024));
  EXPECT_FALSE(DateInTaxYear(kNoDate, 1));
}

TEST(Dates, ReadIsoDatesStrictly) {
  EXPECT_EQ(read_iso_date("2024-04-05"), tax_year_end(2024));
  EXPECT_EQ(iso_date(tax_year_end(2024)), "2024-04-05");
  EXPECT_EQ(read_iso_date(""), kNoDate);
  for (const char* wrong : {"2023-02-29", "2024-4-5", "05-04-2024", "2024-04-05 ", "2024/04/05"}) {
    EXPECT_EQ(read_iso_date(wrong), std::nullopt) << wrong;
  }
}

}  // namespace
}  // namespace quay
