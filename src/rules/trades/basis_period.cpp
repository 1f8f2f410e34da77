#include "rules/trades/basis_period.h"

#include <cstdlib>

#include "platform/dates/date_difference.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

// Longer than the 18 months that a change of accounting date may take: ITTOIA 2005 s217(3).
bool is_very_long(const Period& accounts) {
  constexpr int kMostDays = 550;
  return accounts.end - accounts.start > kMostDays;
}

DayNumber anniversary_in(const Period& year, DayNumber day) {
  while (day > year.end) day = OneYearEarlier(day);
  while (day < year.start) day = AddOneYearToDate(day);
  return day;
}

bool starts_in(const TradeDates& trade, DayNumber start, int tax_year) {
  return Period{tax_year_start(tax_year) - trade.start_margin(), tax_year_end(tax_year)}.holds(start);
}

bool is_first_year(const TradeDates& trade, int tax_year) {
  return trade.joined >= tax_year_start(tax_year) - trade.start_margin();
}

bool ceases_under_transitional_rule(const TradeDates& trade, int tax_year) {
  return trade.options.ceases_under_transitional_rule && tax_year == kYearOfTransitionalBasis;
}

// Under the old rules the business counts, under the new ones each person's time in it.
YearOfTrade ClassifyBasisPeriod(const TradeDates& trade, BasisRule rule, int tax_year) {
  const bool is_personal = rule == BasisRule::kCurrentYear;
  const DayNumber start = is_personal ? trade.joined : trade.commenced;
  const DayNumber end = is_personal ? trade.left : trade.ceased;
  if (days_of_tax_year(tax_year).holds(end) && !ceases_under_transitional_rule(trade, tax_year)) {
    return YearOfTrade::kClosing;
  }
  if (starts_in(trade, start, tax_year)) return YearOfTrade::kFirst;
  if (starts_in(trade, start, tax_year - 1)) return YearOfTrade::kSecond;
  return starts_in(trade, start, tax_year - 2) ? YearOfTrade::kThird : YearOfTrade::kCurrent;
}

// The dates of one year's basis period, by the rules until 2023.
class BasisDates {
 public:
  BasisDates(const TradeDates& trade, int tax_year, DayNumber previous_end)
      : trade_(trade),
        last_year_(days_of_tax_year(tax_year - 1)),
        year_(days_of_tax_year(tax_year)),
        next_year_(days_of_tax_year(tax_year + 1)) {
    basis_.tax_year = tax_year;
    basis_.previous_end = previous_end;
    basis_.rule = SetBasisPeriodRule(trade, tax_year);
    basis_.year_of_trade = ClassifyBasisPeriod(trade, basis_.rule, tax_year);
    DispatchBasisPeriodRule();
  }
  const BasisPeriod& basis() const { return basis_; }

 private:
  void DispatchBasisPeriodRule() {
    const bool is_preceding_year = basis_.rule == BasisRule::kPrecedingYear;
    if (basis_.year_of_trade == YearOfTrade::kFirst) {
      basis_.dates = FirstYearBasisPeriod();
    } else if (basis_.year_of_trade == YearOfTrade::kClosing) {
      basis_.dates = ClosingYearBasisPeriod();
    } else if (basis_.year_of_trade == YearOfTrade::kSecond) {
      basis_.dates =
          is_preceding_year ? SecondYearPrecedingYearBasisPeriod(trade_, basis_.tax_year) : SecondYearBasisPeriod();
    } else if (is_preceding_year) {
      basis_.dates = PrecedingYearBasisPeriod(trade_, basis_.tax_year);
    } else if (basis_.rule == BasisRule::kTransitional) {
      TransitionalBasisPeriod(trade_, basis_);
    } else {
      basis_.dates = basis_.year_of_trade == YearOfTrade::kThird ? ThirdYearBasisPeriod() : CurrentYearBasisPeriod();
    }
  }

  AccountingDates::Found ending_in(const Period& days) const { return trade_.accounts.FindAccountPeriodEndingIn(days); }

  // To the end of the tax year, or to the late accounting date that stands for it.
  Period FirstYearBasisPeriod() const {
    const DayNumber start = trade_.joined;
    const int margin = trade_.start_margin();
    if (basis_.rule == BasisRule::kCurrentYear) {
      if (const auto accounts = ending_in({std::max(start, year_.end - margin), year_.end})) {
        return {start, accounts->end};
      }
      const auto running = trade_.accounts.FindAccountPeriodStartingIn({start, year_.end});
      if (running && Period{next_year_.end - margin, next_year_.end - 1}.holds(running->end)) {
        return {start, OneYearEarlier(running->end)};
      }
    }
    return {start, std::min(twelve_months_from(start).end, year_.end)};
  }

  Period ClosingYearBasisPeriod() const {
    const bool follows_on = basis_.rule == BasisRule::kCurrentYear;
    return {follows_on ? std::max(basis_.previous_end + 1, trade_.joined) : year_.start, trade_.left};
  }

  bool is_a_year(const Period& days, const AccountPeriod& accounts, bool may_count_in_weeks) {
    constexpr int kWeek = 7;
    const int days_off = std::abs(days.days() - twelve_months_to(days.end).days());
    if (days_off == 0) return true;
    basis_.counts_as_twelve_months = may_count_in_weeks && days_off <= kWeek && trade_.counts_in_weeks(accounts);
    return basis_.counts_as_twelve_months;
  }

  Period SecondYearBasisPeriod() {
    const Period first_twelve_months = twelve_months_from(trade_.joined);
    if (const auto accounts = ending_in(year_)) {
      const Period in_trade{std::max(accounts->start, trade_.joined), accounts->end};
      if (is_a_year(in_trade, *accounts, !trade_.is_partnership)) return in_trade;
      return accounts->end <= first_twelve_months.end ? first_twelve_months : twelve_months_to(accounts->end);
    }
    if (!ending_in({std::max(last_year_.start, trade_.joined), last_year_.end})) return year_;
    if (next_year_.holds(trade_.ceased)) return {basis_.previous_end + 1, year_.end};
    auto next = ending_in(next_year_);
    if (!next) next = trade_.accounts.FindAccountPeriodCovering(next_year_.end);
    if (!next) {
      basis_.lacks_accounting_dates = true;
      return {};
    }
    const Period to_new_date = twelve_months_to(anniversary_in(year_, next->end));
    return to_new_date.start > trade_.joined ? to_new_date : first_twelve_months;
  }

  Period ThirdYearBasisPeriod() {
    Period dates = CurrentYearBasisPeriod();
    if (const auto accounts = ending_in(year_)) {
      if (is_very_long(*accounts)) dates.end = accounts->end;
    } else if (const auto next = trade_.accounts.FindFirstAccountPeriodEndingIn(next_year_)) {
      if (is_very_long(*next) && next->end != trade_.left) dates.end = OneYearEarlier(next->end);
    }
    return dates;
  }

  Period CurrentYearBasisPeriod() {
    const auto accounts = ending_in(year_);
    return accounts ? to_accounting_date(*accounts) : without_accounting_date();
  }

  Period to_accounting_date(const AccountPeriod& accounts) {
    if (is_a_year(accounts, accounts, true)) return accounts;
    if (accounts.start <= trade_.joined) return twelve_months_to(accounts.end);
    const Period since_last_year{basis_.previous_end + 1, accounts.end};
    const bool is_long = basis_.previous_end != kNoDate && IsLongerThanTwelveMonths(since_last_year);
    if (!is_long) return twelve_months_to(accounts.end);
    return is_very_long(accounts) ? twelve_months_from(since_last_year.start) : since_last_year;
  }

  Period without_accounting_date() {
    if (next_year_.holds(trade_.left)) {
      const auto latest = ending_in({kNoDate, last_year_.end});
      return latest ? twelve_months_to(anniversary_in(year_, latest->end)) : year_;
    }
    if (const auto next = ending_in(next_year_)) {
      const auto before = ending_in(last_year_);
      if (is_very_long(*next) && before) return twelve_months_from(before->end + 1);
      return twelve_months_to(anniversary_in(year_, next->end));
    }
    if (const auto latest = ending_in({year_.end, kOpenEnd})) {
      return latest->start == trade_.commenced ? year_ : twelve_months_to(anniversary_in(year_, latest->end));
    }
    basis_.lacks_accounting_dates = true;
    return {};
  }

  const TradeDates& trade_;
  const Period last_year_, year_, next_year_;
  BasisPeriod basis_;
};

// Only with very long accounts does it depend on the year before.
DayNumber end_of_basis_period(const TradeDates& trade, int tax_year) {
  const auto accounts = trade.accounts.FindAccountPeriodEndingIn(days_of_tax_year(tax_year));
  const bool follows_on = accounts && is_very_long(*accounts) && !is_first_year(trade, tax_year);
  const DayNumber previous_end = follows_on ? end_of_basis_period(trade, tax_year - 1) : kNoDate;
  return BasisDates(trade, tax_year, previous_end).basis().dates.end;
}

BasisPeriod by_accounting_dates(const TradeDates& trade, int tax_year) {
  DayNumber previous_end = kNoDate;
  if (!is_first_year(trade, tax_year)) previous_end = end_of_basis_period(trade, tax_year - 1);
  BasisPeriod basis = BasisDates(trade, tax_year, previous_end).basis();
  if (basis.rule == BasisRule::kCurrentYear && basis.dates.is_set() && previous_end != kNoDate) {
    basis.dates.start = std::min(basis.dates.start, previous_end + 1);  // no day goes untaxed
  }
  basis.days_taxed = basis.dates;
  return basis;
}

// From 2024 profits are taxed up to the end of the tax year, or of the trade. 31 March to 4 April stand for that end
// when accounts end there, or the first twelve months of 2024's basis period: ITTOIA 2005 s7C, FA 2022 Sch 1 para 67.
DayNumber last_day_taxed(const TradeDates& trade, int tax_year) {
  const Period year = days_of_tax_year(tax_year);
  if (year.holds(trade.left)) return trade.left;
  if (trade.years_apportioning_late_date.contains(tax_year)) return year.end;
  const auto ends_year = [&](DayNumber day) { return year.holds(day) && IsLateAccountingDate(day); };
  const auto accounts = trade.accounts.FindAccountPeriodEndingIn({std::max(year.start, trade.joined), year.end});
  const DayNumber end = accounts && ends_year(accounts->end) ? accounts->end : year.end;
  if (tax_year != kTransitionYear || is_first_year(trade, tax_year)) return end;
  const DayNumber standard_end = twelve_months_from(end_of_basis_period(trade, tax_year - 1) + 1).end;
  return ends_year(standard_end) ? std::min(end, standard_end) : end;
}

// A trade that starts or ceases in the year has no transition part.
BasisPeriod AdjustBasisPeriodFor2024(const TradeDates& trade, BasisPeriod basis) {
  const bool is_first = is_first_year(trade, kTransitionYear);
  if (!is_first && basis.previous_end == kNoDate) return basis;
  basis.dates = {is_first ? trade.joined : basis.previous_end + 1, last_day_taxed(trade, kTransitionYear)};
  basis.days_taxed = basis.dates;
  basis.lacks_accounting_dates = false;
  if (is_first || basis.year_of_trade == YearOfTrade::kClosing) return basis;
  const DayNumber standard_end = twelve_months_from(basis.dates.start).end;
  if (standard_end < basis.dates.end) basis.transition_part = Period{standard_end + 1, basis.dates.end};
  return basis;
}

BasisPeriod by_tax_year(const TradeDates& trade, int tax_year) {
  const Period year = days_of_tax_year(tax_year);
  const bool is_first = is_first_year(trade, tax_year);
  BasisPeriod basis;
  basis.tax_year = tax_year;
  basis.year_of_trade = ClassifyBasisPeriod(trade, basis.rule, tax_year);
  basis.dates = {is_first ? trade.joined : year.start, year.holds(trade.left) ? trade.left : year.end};
  basis.days_taxed = {is_first ? trade.joined : last_day_taxed(trade, tax_year - 1) + 1,
                      last_day_taxed(trade, tax_year)};
  return basis;
}

// Accounts to 31 March are enough for a trade that ends in the days after it, and until 2023 for any basis period that
// does.
DayNumber GetLastAPEndDateForBPs(const TradeDates& trade, const Period& days, int tax_year) {
  int days_without_accounts = tax_year < kTransitionYear ? trade.start_margin() : 0;
  if (days.end == trade.left) {
    days_without_accounts = trade.years_apportioning_late_date.contains(tax_year) ? 0 : kDaysAfterMarch;
  }
  const DayNumber last = std::min(days.end, tax_year_end(tax_year) - days_without_accounts);
  return trade.left == kNoDate ? last : std::min(last, trade.left);
}

}  // namespace

// The election on late accounting dates also keeps a start in April in its own year, and so does an end in that year:
// ITTOIA 2005 s7B, s7D(2).
int TradeDates::start_margin() const {
  if (joined == kNoDate) return GetTradeStartMargin(accounts, joined);
  const int first_year = tax_year_of(joined);
  const bool keeps_its_year =
      years_apportioning_late_date.contains(first_year) || (left != kNoDate && left <= tax_year_end(first_year));
  return keeps_its_year ? 0 : GetTradeStartMargin(accounts, joined);
}

bool TradeDates::is_taxed_in(int tax_year) const {
  return joined <= tax_year_end(tax_year) - start_margin() && (left == kNoDate || left >= tax_year_start(tax_year));
}

BasisPeriod basis_period_of(const TradeDates& trade, int tax_year) {
  if (tax_year >= kFirstYearOfTaxYearBasis) return by_tax_year(trade, tax_year);
  const BasisPeriod basis = by_accounting_dates(trade, tax_year);
  return tax_year == kTransitionYear ? AdjustBasisPeriodFor2024(trade, basis) : basis;
}

AccountsCovering AttachAccountPeriods(const TradeDates& trade, const Period& days, int tax_year) {
  AccountsCovering covering;
  for (const AccountPeriod& period : trade.accounts.periods()) {
    if (period.DaysIn(days) > 0) covering.periods.push_back(period);
  }
  if (covering.periods.empty() || covering.periods.front().start > std::max(days.start, trade.joined)) {
    covering.gap = AccountsCovering::Gap::kAtStart;
  } else if (covering.periods.back().end < GetLastAPEndDateForBPs(trade, days, tax_year)) {
    covering.gap = AccountsCovering::Gap::kAtEnd;
  }
  return covering;
}

}  // namespace quay
