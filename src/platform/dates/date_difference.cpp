#include "platform/dates/date_difference.h"

namespace quay {

DateDifference date_difference(DayNumber from, DayNumber to) {
  constexpr int kDaysOfMonth = 30, kMonthsOfYear = 12;
  const CalendarDate first = int_to_date(from), last = int_to_date(to);
  DateDifference result{last.year - first.year, last.month - first.month, last.day - first.day};
  if (result.days < 0) {
    --result.months;
    result.days += kDaysOfMonth;
  }
  if (result.months < 0) {
    --result.years;
    result.months += kMonthsOfYear;
  }
  return result;
}

int WholeYearsBetween(DayNumber from, DayNumber to) {
  return date_difference(from, to).years;
}

int MonthsBetween(DayNumber from, DayNumber to) {
  const DateDifference difference = date_difference(from, to);
  return difference.years * 12 + difference.months;
}

DayNumber OneYearEarlier(DayNumber day) {
  constexpr int kFebruary = 2, kMarch = 3;
  const CalendarDate date = int_to_date(day);
  const bool ends_february = date.month == kFebruary && date.day >= 28;
  return ends_february ? date_to_int(1, kMarch, date.year - 1) - 1 : add_years(day, -1);
}

DayNumber ShiftDate(DayNumber day, int days, int months, int years) {
  return add_months(day + days, years * 12 + months);
}

bool DateInTaxYear(DayNumber day, int tax_year) {
  return day != kNoDate && tax_year_of(day) == tax_year;
}

}  // namespace quay
