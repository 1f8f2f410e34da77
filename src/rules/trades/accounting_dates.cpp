#include "rules/trades/accounting_dates.h"

#include <ranges>

#include "platform/dates/date_difference.h"

namespace quay {
namespace {

constexpr int kFebruary = 2, kMarch = 3;

template <typename Periods, typename Test>
AccountingDates::Found first_of(Periods&& periods, const Test& test) {
  const auto found = std::ranges::find_if(periods, test);
  return found == periods.end() ? std::nullopt : AccountingDates::Found(*found);
}

}  // namespace

DayNumber AddOneYearToDate(DayNumber day) {
  const CalendarDate date = int_to_date(day);
  if (date.month == kFebruary && date.day >= 28) return date_to_int(1, kMarch, date.year + 1) - 1;
  return add_years(day, 1);
}

Period days_of_tax_year(int tax_year) {
  return {tax_year_start(tax_year), tax_year_end(tax_year)};
}

Period twelve_months_to(DayNumber end) {
  return {OneYearEarlier(end) + 1, end};
}

Period twelve_months_from(DayNumber start) {
  return {start, AddOneYearToDate(start - 1)};
}

bool IsTwelveMonthPeriod(const Period& period) {
  return period.start == OneYearEarlier(period.end + 1);
}

bool IsLongerThanTwelveMonths(const Period& period) {
  return period.start < OneYearEarlier(period.end + 1);
}

bool IsLateAccountingDate(DayNumber day) {
  return day >= tax_year_end(tax_year_of(day)) - kDaysAfterMarch;
}

AccountingDates::AccountingDates(const std::vector<PeriodEnd>& ends, DayNumber commenced) {
  for (const PeriodEnd& end : ends) {
    DayNumber start = commenced != kNoDate ? commenced : add_years(end.date, -1) + 1;
    if (!periods_.empty()) start = periods_.back().end + 1;
    periods_.push_back({{start, end.date}, end.number});
  }
}

AccountingDates::Found AccountingDates::FindAccountPeriodEndingIn(const Period& days) const {
  return first_of(std::views::reverse(periods_), [&](const Period& period) { return days.holds(period.end); });
}

AccountingDates::Found AccountingDates::FindFirstAccountPeriodEndingIn(const Period& days) const {
  return first_of(periods_, [&](const Period& period) { return days.holds(period.end); });
}

AccountingDates::Found AccountingDates::FindAccountPeriodStartingIn(const Period& days) const {
  return first_of(std::views::reverse(periods_), [&](const Period& period) { return days.holds(period.start); });
}

int GetTradeStartMargin(const AccountingDates& dates, DayNumber start) {
  if (start == kNoDate) return kDaysAfterMarch;
  const DayNumber year_end = tax_year_end(tax_year_of(start));
  const bool starts_in_april = start > year_end - kDaysAfterMarch;
  return starts_in_april && dates.FindAccountPeriodEndingIn({start, year_end}) ? 0 : kDaysAfterMarch;
}

}  // namespace quay
