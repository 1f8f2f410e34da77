#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <vector>

#include "platform/dates/dates.h"

namespace quay {

// The days from one date to another, both included.
struct Period {
  DayNumber start = kNoDate;
  DayNumber end = kNoDate;

  bool is_set() const { return start != kNoDate && end != kNoDate; }
  bool holds(DayNumber day) const { return start <= day && day <= end; }
  int days() const { return std::max(end - start + 1, 0); }
  int DaysIn(const Period& other) const {
    return Period{std::max(start, other.start), std::min(end, other.end)}.days();
  }
  friend bool operator==(const Period&, const Period&) = default;
};

// As with OneYearEarlier, the last day of February stays the last day.
DayNumber AddOneYearToDate(DayNumber day);

Period days_of_tax_year(int tax_year);
Period twelve_months_to(DayNumber end);
Period twelve_months_from(DayNumber start);
bool IsTwelveMonthPeriod(const Period& period);
bool IsLongerThanTwelveMonths(const Period& period);

inline constexpr int kDaysAfterMarch = 5;  // to the end of the tax year
// 31 March to 5 April, which count as the end of the tax year.
bool IsLateAccountingDate(DayNumber day);

// The time for which one set of accounts is drawn up. Its number keys the accounts.
struct AccountPeriod : Period {
  std::int32_t number = 0;
};

// The accounting periods of a business. Each begins on the day after the one before ends; the first begins with the
// business, or runs for a year when nobody knows when that was.
class AccountingDates {
 public:
  struct PeriodEnd {
    DayNumber date;
    std::int32_t number;
  };
  using Found = std::optional<AccountPeriod>;

  AccountingDates() = default;
  AccountingDates(const std::vector<PeriodEnd>& ends, DayNumber commenced);  // in the order of their dates

  const std::vector<AccountPeriod>& periods() const { return periods_; }
  Found FindAccountPeriodEndingIn(const Period& days) const;  // the latest
  Found FindFirstAccountPeriodEndingIn(const Period& days) const;
  Found FindAccountPeriodStartingIn(const Period& days) const;  // the latest
  Found FindAccountPeriodCovering(DayNumber day) const { return FindFirstAccountPeriodEndingIn({day, kOpenEnd}); }

 private:
  std::vector<AccountPeriod> periods_;
};

// A trade that starts from 1 to 5 April is first taxed in the next tax year, unless its first accounts end within
// those days. Answers by how many days the tax year begins earlier for it: 5, or 0.
int GetTradeStartMargin(const AccountingDates& dates, DayNumber start);

}  // namespace quay
