#include <gtest/gtest.h>

#include <map>
#include <random>

#include "rules/trades/class_4.h"
#include "rules/trades/trade_year.h"

namespace quay {
namespace {

DayNumber day(const char* text) {
  return read_iso_date(text).value();
}

// A trade through its years, each of which gets what the one before left.
class TradeLife {
 public:
  TradeLife(DayNumber started, DayNumber ended, const std::vector<std::pair<DayNumber, double>>& accounts) {
    dates = {started, ended, started, ended};
    std::vector<AccountingDates::PeriodEnd> ends;
    for (const auto& [end, result] : accounts) {
      ends.push_back({end, static_cast<int>(results_.size())});
      results_.push_back(result);
    }
    dates.accounts = AccountingDates(ends, started);
  }

  struct Year {
    BasisPeriod basis;
    BasisProfit figures;
    TradeYear result;
  };
  Year tax(int tax_year, TradeClaims claims = {}) {
    Year year{basis_period_of(dates, tax_year), {}, {}};
    BasisAccounts accounts{covering(year.basis.days_taxed, tax_year), {}, overlap};
    if (year.basis.relevant_period) accounts.relevant_periods = covering(*year.basis.relevant_period, tax_year);
    if (accounts.periods.empty()) return year;
    year.figures = ComputeBasisPeriodFigures(dates, year.basis, accounts);
    claims.transition_profit_brought_forward = transition_profit_;
    year.result = ComputeTaxYearFigures(year.basis, year.figures, claims);
    overlap = year.figures.overlap_carried_forward;
    transition_profit_ = year.result.transition_profit_carried_forward;
    return year;
  }

  TradeDates dates;
  Overlap overlap;

 private:
  std::vector<PeriodAccounts> covering(const Period& days, int tax_year) const {
    const AccountsCovering found = AttachAccountPeriods(dates, days, tax_year);
    EXPECT_EQ(found.gap, AccountsCovering::Gap::kNone) << tax_year;
    std::vector<PeriodAccounts> periods;
    for (const AccountPeriod& period : found.periods) periods.push_back({period, results_[period.number]});
    return periods;
  }
  std::vector<double> results_;
  double transition_profit_ = 0;
};

TradeLife trade(const char* started, const char* ended, const std::map<std::string, double>& accounts) {
  std::vector<std::pair<DayNumber, double>> by_day;
  for (const auto& [end, result] : accounts) by_day.emplace_back(day(end.c_str()), result);
  return {day(started), day(ended), by_day};
}

std::string dates_of(const TradeLife::Year& year) {
  return iso_date(year.basis.dates.start) + " " + iso_date(year.basis.dates.end);
}

TEST(BasisPeriods, LongFirstAccountsOverlapInTheThirdYear) {
  TradeLife life = trade("2020-01-01", "", {{"2021-06-30", 54700}, {"2022-06-30", 36500}});
  EXPECT_EQ(life.tax(2020).result.trading_profit, 9600);
  EXPECT_EQ(dates_of(life.tax(2021)), "2020-04-06 2021-04-05");
  const auto third = life.tax(2022);
  EXPECT_EQ(dates_of(third), "2020-07-01 2021-06-30");
  EXPECT_EQ(third.result.trading_profit, 36500);
  EXPECT_EQ(life.overlap.days, 279);
  EXPECT_EQ(life.overlap.profit, 27900);
}

TEST(BasisPeriods, ALaterAccountingDateRelievesOverlapByDays) {
  TradeLife life = trade("2010-05-01", "", {{"2020-04-30", 0}, {"2021-04-30", 30000}, {"2022-03-31", 27000}});
  life.overlap = {340, 17000};
  const auto year = life.tax(2022);
  EXPECT_EQ(dates_of(year), "2020-05-01 2022-03-31");
  EXPECT_EQ(year.result.trading_profit, 40250);
  EXPECT_EQ(life.overlap.days, 5);
  EXPECT_EQ(life.overlap.profit, 250);
}

TEST(BasisPeriods, AnOpeningLossCountsOnce) {
  TradeLife life = trade("2020-05-01", "", {{"2021-04-30", -3650}});
  EXPECT_EQ(life.tax(2021).result.loss, 3400);
  const auto second = life.tax(2022);
  EXPECT_EQ(second.result.loss, 250);
  EXPECT_EQ(second.figures.days_used, std::vector{25});
  EXPECT_EQ(life.overlap.days, 0);
}

TEST(BasisPeriods, AccountsOfFiftyThreeWeeksMayCountAsAYear) {
  TradeLife life = trade("2010-01-01", "", {{"2019-06-29", 0}, {"2020-07-04", 37100}});
  life.overlap = {280, 2800};
  life.dates.counts_in_weeks = [](const AccountPeriod&) { return true; };
  EXPECT_EQ(life.tax(2021).result.trading_profit, 37100);
  life.dates.counts_in_weeks = [](const AccountPeriod&) { return false; };
  EXPECT_EQ(life.tax(2021).result.trading_profit, 37040);  // six days of overlap
}

TEST(BasisPeriods, AnOldTradeGoesFromThePrecedingYearToTheCurrentOne) {
  TradeLife life = trade(
      "1990-01-01", "",
      {{"1993-12-31", 0}, {"1994-12-31", 10000}, {"1995-12-31", 20000}, {"1996-12-31", 30000}, {"1997-12-31", 36500}});
  EXPECT_EQ(dates_of(life.tax(1996)), "1994-01-01 1994-12-31");
  const auto transitional = life.tax(1997);
  EXPECT_EQ(transitional.figures.rule, BasisRule::kTransitionalOfTwoYears);
  EXPECT_EQ(transitional.result.trading_profit, 24966);  // 50,000 x 365 / 731
  EXPECT_EQ(life.tax(1998).result.trading_profit, 36500);
  EXPECT_EQ(life.overlap.days, 95);
  EXPECT_EQ(life.overlap.profit, 9500);
}

TEST(TransitionYear, SpreadsNoMoreThanTheWholeBasisPeriodMade) {
  const struct {
    double standard_part, transition_part, overlap;
    double spread, taxed, loss;
  } cases[] = {{36500, 9600, 3600, 6000, 37700, 0},
               {36500, 9600, 12000, 0, 34100, 0},
               {-2000, 9600, 4600, 3000, 600, 0},
               {-6000, 9600, 4600, 0, 0, 1000}};
  for (const auto& each : cases) {
    TradeLife life =
        trade("2010-01-01", "",
              {{"2022-12-31", 0}, {"2023-12-31", each.standard_part}, {"2024-12-31", each.transition_part / 96 * 366}});
    life.overlap = {95, each.overlap};
    const TradeYear year = life.tax(2024).result;
    EXPECT_EQ(year.transition_profit + year.transition_profit_carried_forward, each.spread);
    EXPECT_EQ(year.trading_profit, each.taxed);
    EXPECT_EQ(year.loss, each.loss);
  }
}

TEST(TransitionYear, EarlierLossesMeetOrdinaryProfitFirst) {
  TradeLife life = trade("2010-01-01", "", {{"2022-12-31", 0}, {"2023-12-31", 1000}, {"2024-12-31", 36600}});
  const TradeYear year = life.tax(2024, {.loss_brought_forward = 1500}).result;
  EXPECT_EQ(year.loss_against_profit, 1000);
  EXPECT_EQ(year.loss_against_transition_profit, 500);
  EXPECT_EQ(year.trading_profit, 1420);
}

TEST(TradeLosses, AreUsedInOrderAsFarAsTheyReach) {
  TradeLife life = trade("2010-04-06", "", {{"2021-04-05", 0}, {"2022-04-05", -3000}, {"2023-04-05", 2000}});
  const TradeYear loss = life.tax(2022, {.loss_uses = {.against_income = 1000, .carried_back = 5000}}).result;
  EXPECT_EQ(loss.loss_uses.carried_back, 2000);
  EXPECT_EQ(loss.losses_carried_forward, 0);
  EXPECT_EQ(life.tax(2023, {.loss_brought_forward = 700}).result.trading_profit, 1300);
  EXPECT_EQ(life.tax(2023, {.loss_brought_forward = -700}).result.trading_profit, 2000);
}

TEST(ChangeOfBasis, MeetsALossOnlyFrom2008To2010) {
  for (const auto& [tax_year, profit, loss] : {std::tuple(2009, 0, 3000), {2012, 1000, 4000}}) {
    TradeLife life(day("1999-04-06"), kNoDate, {{tax_year_end(tax_year - 1), 0}, {tax_year_end(tax_year), -4000}});
    const TradeYear year = life.tax(tax_year, {.change_of_basis = 1000}).result;
    EXPECT_EQ(year.trading_profit, profit);
    EXPECT_EQ(year.loss, loss);
  }
}

TEST(ChangeOfBasis, IsSpreadWithinItsLimits) {
  EXPECT_EQ(catch_up_charge({10000, 2000, {500}}, 10, 2001, 200000), 1050);
  EXPECT_EQ(catch_up_charge({10000, 2000}, 10, 2000, 4000), 400);
  EXPECT_EQ(catch_up_charge({10000, 2000}, 10, 2000, std::nullopt), 1000);  // the trade has ended
  EXPECT_EQ(catch_up_charge({10000, 2000, {500}}, 10, 2009, 0), 9500);
  EXPECT_EQ(catch_up_charge({10000, 2000, {500}}, 10, 2010, 200000), 0);
  EXPECT_EQ(uitf_40_adjustment({9000, 2006}, 2006, 60000), 3000);
  EXPECT_EQ(uitf_40_adjustment({9000, 2006}, 2006, 6000), 1000);
  EXPECT_EQ(uitf_40_adjustment({9000, 2006, {1000}}, 2007, std::nullopt), 3000);
  EXPECT_EQ(uitf_40_adjustment({9000, 2006, {1000, 1000}}, 2011, 0), 7000);
}

TEST(ChangeOfBasis, SixYearsFrom2014BearASixthEach) {
  SpreadAdjustment income{10000, 2014};
  for (const double part : {1667, 1667, 1667, 1666, 1667, 1666, 0}) {
    const int tax_year = 2014 + static_cast<int>(std::ssize(income.taxed_earlier));
    EXPECT_EQ(catch_up_charge(income, 10, tax_year, 0), part) << tax_year;
    income.taxed_earlier.push_back(part);
  }
  // An election for 3,000 more in the first year takes 600 off each of the others.
  EXPECT_EQ(catch_up_charge({12000, 2014, {5000}}, 6, 2015, 0), 1400);
}

// With changes of date, very long accounts, short lives, late accounting dates and elections.
TEST(BasisPeriods, TaxEveryPoundOfAProfitableTradeOnce) {
  std::mt19937 random(22);
  const auto from = [&](int least, int most) { return std::uniform_int_distribution(least, most)(random); };
  for (int trial = 0; trial < 3000; ++trial) {
    const DayNumber started =
        from(0, 5) ? from(day("2016-01-01"), day("2026-01-01")) : tax_year_end(from(2018, 2025)) - from(-1, 6);
    std::vector<std::pair<DayNumber, double>> accounts;
    std::string told = iso_date(started);
    double profits = 0;
    DayNumber end = started - 1;
    for (int count = from(1, 9); count > 0; --count) {
      const int kind = from(0, 9);
      const DayNumber late_date = tax_year_end(tax_year_of(end + 30)) - from(0, 5);
      end = kind < 6 ? AddOneYearToDate(end) : kind < 8 ? end + from(20, 1000) : late_date;
      accounts.emplace_back(end, from(0, 90000));
      profits += accounts.back().second;
      told += " " + iso_date(end);
    }
    TradeLife life(started, end, accounts);
    const bool has_elections = trial % 3 == 0;
    // The days after accounts to the end of March add nothing.
    if (IsLateAccountingDate(end) && !has_elections) end = from(end, tax_year_end(tax_year_of(end)));
    life.dates.ceased = life.dates.left = end;
    for (int year = 2024; year < 2030 && has_elections; ++year) {
      if (from(0, 1)) life.dates.years_apportioning_late_date.insert(year);
    }
    SCOPED_TRACE(told);
    double taxed = 0;
    for (int year = tax_year_of(started); year <= tax_year_of(end); ++year) {
      if (!life.dates.is_taxed_in(year)) continue;
      const TradeYear result = life.tax(year).result;
      taxed += result.trading_profit - result.loss;
    }
    EXPECT_NEAR(taxed, profits, 6);
  }
}

TEST(Class4, IsChargedInTwoBands) {
  const Class4Charge full = class_4_charge(60000, Class4Liability::kFull, GetRates(2022));
  EXPECT_DOUBLE_EQ(full.main, 3663.18);
  EXPECT_DOUBLE_EQ(full.additional, 194.60);
  const Class4Charge deferred = class_4_charge(50000, Class4Liability::kDeferred, GetRates(2015));
  EXPECT_EQ(deferred.main, 0);
  EXPECT_DOUBLE_EQ(deferred.additional, 840.88);
  EXPECT_TRUE(IsUnderSixteenAtYearStart(day("2008-04-07"), 2025));
  EXPECT_FALSE(IsUnderSixteenAtYearStart(day("2008-04-06"), 2025));
}

}  // namespace
}  // namespace quay
