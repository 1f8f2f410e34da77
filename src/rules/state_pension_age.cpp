#include "rules/state_pension_age.h"

#include "platform/dates/date_difference.h"

namespace quay {
namespace {

// While the age rose, everybody born in a month (from the 6th) reached it on the same day, a few months later than
// those born the month before.
struct Rise {
  DayNumber first_born, born_before;
  DayNumber first_date;
  int months_later;
};

DayNumber date_in(const Rise& rise, DayNumber born) {
  return add_months(rise.first_date, MonthsBetween(rise.first_born, born) * rise.months_later);
}

bool covers(const Rise& rise, DayNumber born) {
  return born >= rise.first_born && born < rise.born_before;
}

DayNumber sixth(int month, int year) {
  return date_to_int(6, month, year);
}

}  // namespace

DayNumber state_pension_date(bool woman, DayNumber born) {
  if (born == kNoDate) return kNoDate;
  if (woman) {
    if (born < sixth(4, 1950)) return add_years(born, 60);
    const Rise first{sixth(4, 1950), sixth(4, 1953), sixth(5, 2010), 2};
    if (covers(first, born)) return date_in(first, born);
    const Rise second{sixth(4, 1953), sixth(12, 1953), sixth(7, 2016), 4};
    if (covers(second, born)) return date_in(second, born);
  }
  if (born < sixth(12, 1953)) return add_years(born, 65);
  const Rise to_66{sixth(12, 1953), sixth(10, 1954), sixth(3, 2019), 2};
  if (covers(to_66, born)) return date_in(to_66, born);
  if (born < sixth(4, 1960)) return add_years(born, 66);
  if (born < sixth(3, 1961)) return add_months(add_years(born, 66), MonthsBetween(sixth(4, 1960), born) + 1);
  if (born < sixth(4, 1977)) return add_years(born, 67);
  const Rise to_68{sixth(4, 1977), sixth(4, 1978), sixth(5, 2044), 2};
  return covers(to_68, born) ? date_in(to_68, born) : add_years(born, 68);
}

DayNumber first_born_without_winter_payment(int tax_year) {
  return date_to_int(22, 9, tax_year - 67);
}

}  // namespace quay
