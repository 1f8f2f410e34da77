#pragma once

#include "platform/dates/dates.h"

namespace quay {

struct DateDifference {
  int years = 0;
  int months = 0;
  int days = 0;
};
// By the calendar fields; a month that is taken for missing days counts as 30.
DateDifference date_difference(DayNumber from, DayNumber to);

int WholeYearsBetween(DayNumber from, DayNumber to);
int MonthsBetween(DayNumber from, DayNumber to);

// The last day of February stays the last day.
DayNumber OneYearEarlier(DayNumber day);

bool DateInTaxYear(DayNumber day, int tax_year);

DayNumber ShiftDate(DayNumber day, int days, int months, int years);  // by the days first

}  // namespace quay
