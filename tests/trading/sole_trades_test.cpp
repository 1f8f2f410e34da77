#include <gtest/gtest.h>

#include <map>
#include <nlohmann/json.hpp>
#include <string>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// From a client file to the figures.

namespace quay {
namespace {

using nlohmann::json;

class Trader : public testing::Test {
 protected:
  ProgramInPractice::Answer import(const std::string& trade, const std::string& years, const std::string& more = "") {
    return program.import({R"({"client": {"reference": "T1", "surname": "Trader", )" + more +
                           R"("trades": [{"name": "Shop", )" + trade + R"(}]}, "years": {)" + years + "}}"});
  }
  void enter(const std::string& trade, const std::string& years, const std::string& more = "") {
    const auto answer = import(trade, years, more);
    ASSERT_TRUE(answer.is_done) << answer.messages;
  }
  json figures(int year) {
    const auto answer = program.run({"figures", "--client", "T1", "--year", std::to_string(year)});
    EXPECT_TRUE(answer.is_done) << answer.messages;
    return json::parse(answer.printed);
  }
  double of_trade(int year, const char* name) { return figures(year).at("trades").at(0).at(name); }
  double result(int year, const char* id) { return figures(year).at("results").at(id); }
  ProgramInPractice::Answer print(int year, const char* report = "tax-computation") {
    return program.run({"report", report, "--client", "T1", "--year", std::to_string(year)});
  }

  ProgramInPractice program;
};

std::string accounts(std::initializer_list<std::tuple<const char*, const char*, int>> periods) {
  json list;
  for (const auto& [from, until, profit] : periods)
    list.push_back({{"from", from}, {"until", until}, {"profit", profit}});
  return "\"accounts\": " + list.dump();
}

const std::string kShortLife =
    R"("started": "2019-10-01", "ended": "2022-12-31", )" + accounts({{"2019-10-01", "2020-09-30", 36600},
                                                                      {"2020-10-01", "2021-09-30", 24000},
                                                                      {"2021-10-01", "2022-09-30", 20000},
                                                                      {"2022-10-01", "2022-12-31", 5000}});
const std::string kItsYears = R"("2020": {}, "2021": {}, "2022": {}, "2023": {})";

TEST_F(Trader, FromStartToEnd) {
  enter(kShortLife, kItsYears);
  const struct {
    int year;
    double profit, class_4;
  } years[] = {{2023, 6200, 0}, {2020, 18800, 915.12}, {2021, 36600, 2439}, {2022, 24000, 1298.88}};
  for (const auto& expected : years) {
    EXPECT_EQ(result(expected.year, "9121"), expected.profit);
    EXPECT_NEAR(result(expected.year, "9047"), expected.class_4, 0.001);
  }
}

TEST_F(Trader, AYearPrintsTheSameWhateverWasPrintedBefore) {
  enter(kShortLife, kItsYears);
  const std::string first = print(2023, "trade-computation").printed;
  for (const int year : {2021, 2023, 2020, 2022}) ASSERT_TRUE(print(year).is_done);
  EXPECT_EQ(print(2023, "trade-computation").printed, first);
}

TEST_F(Trader, AChangeToEarlierAccountsReachesTheLaterYears) {
  enter(kShortLife, kItsYears);
  EXPECT_EQ(of_trade(2023, "overlap_relief"), 18800);
  enter(replace_all(kShortLife, "36600", "-3660"), "");
  EXPECT_EQ(of_trade(2023, "overlap_relief"), 0);
  EXPECT_EQ(of_trade(2022, "profit"), 24000 - 3660);
}

TEST_F(Trader, AmountsPassAMissingYearAndEnteredOnesWin) {
  enter(kShortLife, R"("2021": {}, "2023": {})");
  EXPECT_EQ(of_trade(2023, "overlap_relief"), 18800);
  EXPECT_NE(print(2023).messages.find("no year between 2021 and 2023"), std::string::npos);
  for (const int entered : {0, 700}) {
    enter(kShortLife, strprintf(R"("2023": {"trades": {"name": "shop", "overlap_brought_forward": %d}})", entered));
    EXPECT_EQ(of_trade(2023, "overlap_relief"), entered);
  }
}

TEST_F(Trader, ThroughTheTransition) {
  enter(accounts({{"2023-01-01", "2023-12-31", 36500},
                  {"2024-01-01", "2024-12-31", 36600},
                  {"2025-01-01", "2025-12-31", 36500}}),
        R"("2024": {"trades": {"name": "Shop", "overlap_brought_forward": 3600}}, "2025": {})");
  for (const auto& [year, class_4] : {std::pair(2024, 2261.70), {2025, 1507.80}}) {
    EXPECT_EQ(of_trade(year, "profit"), 37700);
    EXPECT_EQ(result(year, "9121"), 36500);
    EXPECT_NEAR(result(year, "9256"), 240, 0.001);
    EXPECT_NEAR(result(year, "9047"), class_4, 0.001);
  }
}

// All days earn 100. In the first case the third year ends on the date of accounts to come, after eight months; 2024
// has 365 days and a fifth of 280, less the 156 that overlapped in 2019. In the third case 283 days overlap, and are
// relieved in 2019. In the last one the twelve months from 1 April 2023 fill 2024, and the days after them belong to
// 2025.
TEST_F(Trader, EachYearBeginsTheDayAfterTheLastOneEnded) {
  const struct {
    std::string trade;
    std::map<int, double> profits;
  } cases[] = {
      {R"("started": "2017-11-01", )" + accounts({{"2017-11-01", "2018-10-31", 36500},
                                                  {"2018-11-01", "2020-06-30", 60800},
                                                  {"2020-07-01", "2021-06-30", 36500},
                                                  {"2021-07-01", "2022-06-30", 36500},
                                                  {"2022-07-01", "2023-06-30", 36500},
                                                  {"2023-07-01", "2024-06-30", 36600}}),
       {{2018, 15600}, {2019, 36500}, {2020, 24200}, {2021, 36600}, {2022, 36500}, {2023, 36500}, {2024, 38980}}},
      {R"("started": "2018-03-15", "ended": "2021-10-10", )" + accounts({{"2018-03-15", "2019-03-31", 38200},
                                                                         {"2019-04-01", "2021-03-15", 71500},
                                                                         {"2021-03-16", "2021-10-10", 20900}}),
       {{2018, 1700}, {2019, 36500}, {2020, 35000}, {2021, 36500}, {2022, 20900}}},
      {R"("started": "2016-06-24", "ended": "2019-05-11", )" +
           accounts({{"2016-06-24", "2017-04-02", 28300}, {"2017-04-03", "2019-05-11", 76900}}),
       {{2017, 28300}, {2018, 36500}, {2019, 36500}, {2020, 3900}}},
      {accounts({{"2022-04-01", "2023-03-31", 36500},
                 {"2023-04-01", "2024-04-05", 37100},
                 {"2024-04-06", "2025-04-05", 36500}}),
       {{2023, 36500}, {2024, 36600}, {2025, 37000}}},
  };
  for (const auto& each : cases) {
    json years;
    for (const auto& [year, profit] : each.profits) years[std::to_string(year)] = json::object();
    const std::string held = years.dump();
    enter(each.trade, held.substr(1, held.size() - 2));
    for (const auto& [year, profit] : each.profits) EXPECT_EQ(of_trade(year, "profit"), profit) << year;
  }
}

// Pay of 30,000 less the loss of 3,000 and the allowance of 12,570 bears 20%.
TEST_F(Trader, ALossRelievesOtherIncomeAsFarAsItReaches) {
  enter(accounts({{"2021-04-06", "2022-04-05", -3000}}),
        R"("2022": {"employments": {"employer": "A", "pay": 30000},
                    "trades": {"name": "Shop", "loss_against_income": 5000}})");
  EXPECT_NEAR(result(2022, "9001"), 2886, 0.001);
  EXPECT_NE(print(2022).messages.find("the year's loss is £3000"), std::string::npos);
}

TEST_F(Trader, TheTradingAllowanceReplacesExpenses) {
  enter(R"("accounts": {"from": "2021-04-06", "until": "2022-04-05", "turnover": 3500.75, "trading_allowance": 1000})",
        R"("2022": {})");
  EXPECT_EQ(of_trade(2022, "profit"), 2500);
  EXPECT_EQ(print(2022).messages.find("allowance"), std::string::npos);
}

TEST_F(Trader, APensionerPaysNoNationalInsurance) {
  enter(accounts({{"2021-04-06", "2022-04-05", 60000}}), R"("2022": {"national_insurance": {"class_4_adjustment": 1}})",
        R"("date_of_birth": "1950-01-01", )");
  EXPECT_EQ(result(2022, "9047") + result(2022, "9114"), 0);
}

// The first year's profit allows only 500 of its 1,000. The charge bears income tax, but no Class 4.
TEST_F(Trader, ACatchUpChargeMakesUpForALeanYear) {
  enter(R"("catch_up_charge": {"total": 10000, "first_year": 2012}, )" +
            accounts({{"2011-04-06", "2012-04-05", 5000}, {"2012-04-06", "2013-04-05", 17605}}),
        R"("2012": {}, "2013": {})");
  EXPECT_EQ(result(2013, "9121"), 17605 + 1050);
  EXPECT_NEAR(result(2013, "9047"), 900, 0.001);
  EXPECT_EQ(result(2012, "9121"), 5500);
}

// A sixth of 12,000 each, though the profit of 2019 is small and the practice doesn't hold 2020. After the end it is
// other income: of 32,000 less 12,570, 20% are 3,886.
TEST_F(Trader, IncomeFromLeavingTheCashBasisIsTaxedForSixYearsAlsoAfterTheTradesEnd) {
  const std::string words =
                        R"("started": "2010-04-06", "ended": "2021-04-05",
                           "catch_up_charge": {"total": 12000, "first_year": 2019}, )" +
                        accounts({{"2018-04-06", "2019-04-05", 900},
                                  {"2019-04-06", "2020-04-05", 40000},
                                  {"2020-04-06", "2021-04-05", 40000}}),
                    job = R"({"employments": {"employer": "A", "pay": 30000}})";
  enter(words, R"("2019": {}, "2021": {}, "2022": )" + job + R"(, "2024": )" + job + R"(, "2025": )" + job);
  EXPECT_EQ(result(2019, "9121"), 2900);
  EXPECT_EQ(result(2021, "9121"), 42000);
  EXPECT_NEAR(result(2021, "9047"), 2745, 0.001);
  for (const auto& [year, tax] : {std::pair(2022, 3886), {2024, 3886}, {2025, 3486}}) {
    EXPECT_NEAR(result(year, "9028"), tax, 0.001) << year;
    EXPECT_EQ(result(year, "9047"), 0);
  }
  EXPECT_NE(print(2024, "tax-return").printed.find("Adjustment income of Shop"), std::string::npos);
  EXPECT_EQ(print(2021).messages.find("catch-up"), std::string::npos);

  enter(
      R"("catch_up_charge": {"total": 12000, "first_year": 2020}, )" + accounts({{"2024-04-06", "2025-04-05", 22570}}),
      R"("2025": {})");
  EXPECT_EQ(result(2025, "9121"), 24570);
  EXPECT_NEAR(result(2025, "9047"), 600, 0.001);

  // 5,000 by election leave 500 to each of the last two years.
  enter(words, R"("2022": {"trades": {"name": "Shop", "catch_up_charge": 5000}}, "2023": {})");
  EXPECT_EQ(result(2022, "9026"), 5000);
  EXPECT_EQ(result(2023, "9026"), 500);
}

// It is profit of the trade for losses, also after the trade's end (ITTOIA 2005 s232(3)), but not for Class 4. The last
// loss of 5,000 meets the parts of 2,000 until 2024.
TEST_F(Trader, LossesMeetIncomeFromLeavingTheCashBasis) {
  const std::string job = R"({"employments": {"employer": "A", "pay": 32570}})";
  enter(R"("started": "2010-04-06", "ended": "2021-04-05", "catch_up_charge": {"total": 12000, "first_year": 2020}, )" +
            accounts({{"2019-04-06", "2020-04-05", 900}, {"2020-04-06", "2021-04-05", -5000}}),
        R"("2020": {}, "2021": {}, "2022": )" + job + R"(, "2023": )" + job + R"(, "2024": )" + job + R"(, "2025": )" +
            job);
  for (const auto& [year, tax] : {std::pair(2025, 4400), {2024, 4200}, {2023, 4000}, {2022, 4000}}) {
    EXPECT_NEAR(result(year, "9028"), tax, 0.001) << year;
  }
  EXPECT_EQ(print(2021).messages.find("no later year can use it"), std::string::npos);

  const std::string leaving = R"("started": "2010-04-06", "catch_up_charge": {"total": 12000, "first_year": 2025}, )";
  enter(leaving + accounts({{"2023-04-06", "2024-04-05", -9000}, {"2024-04-06", "2025-04-05", 8000}}),
        R"("2024": {}, "2025": {"employments": {"employer": "A", "pay": 20000},
                                "personal_pensions": {"paid": 16400}})");
  EXPECT_EQ(of_trade(2025, "profit"), 1000);
  EXPECT_EQ(of_trade(2025, "losses_carried_forward"), 0);
  EXPECT_NEAR(result(2025, "9028"), 1686, 0.001);
  EXPECT_EQ(print(2025).messages.find("Pension contributions"), std::string::npos);  // 20,500 of 21,000
}

// A loss that the charge uses up isn't taken off another trade's profit for Class 4: 6% of 27,430.
TEST_F(Trader, AnotherTradesChargeLeavesClass4Alone) {
  enter(R"("started": "2010-04-06", "catch_up_charge": {"total": 12000, "first_year": 2025}, )" +
            accounts({{"2024-04-06", "2025-04-05", 1000}}) + R"(}, {"name": "Farm", )" +
            accounts({{"2024-04-06", "2025-04-05", 40000}}),
        R"("2025": {"trades": {"name": "Shop", "loss_brought_forward": 9000}})");
  EXPECT_NEAR(result(2025, "9047"), 1645.80, 0.001);
}

// Else the last year of the spread would tax once more what the years before it have taxed.
TEST_F(Trader, APartOfASpreadAmountWarnsWithoutTheEarlierParts) {
  const std::string two_years = accounts({{"2005-04-06", "2006-04-05", 50000}, {"2006-04-06", "2007-04-05", 50000}});
  const auto warns = [&](const std::string& spread, const std::string& years) {
    enter(spread + two_years, years);
    return print(2007).messages.find("doesn't hold tax year 2006") != std::string::npos;
  };
  const std::string catch_up = R"("catch_up_charge": {"total": 10000, "first_year": 2006}, )";
  EXPECT_TRUE(warns(catch_up, R"("2007": {})"));
  EXPECT_TRUE(warns(R"("uitf_40_adjustment": {"total": 9000, "first_year": 2006}, )", R"("2007": {})"));
  EXPECT_FALSE(warns(catch_up, R"("2007": {"trades": {"name": "Shop", "catch_up_charge": 1000}})"));
  EXPECT_FALSE(warns(catch_up, R"("2006": {}, "2007": {})"));
}

TEST_F(Trader, AYearWithoutAccountsHasNoFiguresAndLaterOnesWarn) {
  enter(accounts({{"2021-04-06", "2022-04-05", 100}, {"2022-04-06", "2023-12-31", 100}}),
        R"("2021": {}, "2022": {}, "2024": {})");
  const auto without = print(2024);
  EXPECT_FALSE(without.is_done);
  EXPECT_EQ(without.printed, "");
  EXPECT_NE(without.messages.find("Shop:  no accounts covering 05/04/2024"), std::string::npos);
  const auto later = print(2022);
  EXPECT_TRUE(later.is_done);
  EXPECT_NE(later.messages.find("no accounts cover tax year 2021"), std::string::npos);
}

// 20,000 less the allowance of 8,105, at 20%, and 9% above 7,605 in 2013.
TEST_F(Trader, AccountsToTheEndOfMarchAreEnoughForATradeThatEndsInTheDaysAfterIt) {
  const std::string march = accounts({{"2012-04-01", "2013-03-31", 20000}});
  const char* const told = "the accounts end on 31/03/2013, so the days after them, to the end on 05/04/2013, bear no";
  enter(R"("started": "2005-04-06", "ended": "2013-04-05", )" + march, R"("2013": {})");
  EXPECT_NEAR(result(2013, "9028"), 2379 + 1115.55, 0.001);
  EXPECT_NE(print(2013).messages.find(told), std::string::npos);
  const std::string to_last_day = accounts({{"2012-04-01", "2013-03-31", 20000}, {"2013-04-01", "2013-04-05", 100}});
  enter(R"("started": "2005-04-06", "ended": "2013-04-05", )" + to_last_day, R"("2013": {})");
  EXPECT_NEAR(result(2013, "9028"), 2399 + 1124.55, 0.001);
  EXPECT_EQ(print(2013).messages.find("bear no tax"), std::string::npos);

  // By the election on late accounting dates those days count.
  const std::string salon = R"("started": "2005-04-06", "ended": "2025-04-03", )" +
                            accounts({{"2023-04-01", "2024-03-31", 100}, {"2024-04-01", "2025-03-31", 22570}});
  enter(salon, R"("2025": {})");
  EXPECT_NEAR(result(2025, "9028"), 2600, 0.001);
  enter(salon, R"("2025": {"trades": {"name": "Shop", "apportions_late_date": true}})");
  EXPECT_FALSE(print(2025).is_done);
}

// Of 35,000 in 2025, or 57,500 with the average of 37,500: 5,831.80 and 12,838.60 of income tax and Class 4.
TEST_F(Trader, AveragingBillsNothingForAYearWithoutTheAccountsOfAnotherTrade) {
  const std::string farm = accounts({{"2024-04-06", "2025-04-05", 15000}, {"2025-04-06", "2026-04-05", 60000}}),
                    cafe = accounts({{"2025-04-06", "2026-04-05", 8000}}),
                    years = R"("2025": {}, "2026": {"trades": {"name": "Shop", "averaging": "two_years"}})";
  const auto not_on_cash_basis = [](const std::string& trade) {
    return replace_all(trade, R"("profit")", R"("cash_basis": false, "profit")");
  };
  enter(not_on_cash_basis(farm) + R"(}, {"name": "Cafe", "started": "2012-04-06", )" + cafe, years);
  const auto unknown = print(2026);
  EXPECT_EQ(unknown.printed.find("Previous years tax"), std::string::npos);
  EXPECT_NE(unknown.messages.find("The tax of an earlier year could not be worked out"), std::string::npos);

  const std::string both = accounts({{"2024-04-06", "2025-04-05", 20000}, {"2025-04-06", "2026-04-05", 8000}});
  enter(not_on_cash_basis(farm) + R"(}, {"name": "Cafe", "started": "2012-04-06", )" + both, years);
  EXPECT_NE(print(2026).printed.find("Previous years tax due                                               7,006.80"),
            std::string::npos);
}

TEST_F(Trader, EarlierAmountsThatNobodyKnowsAreAskedFor) {
  const std::string calendar_years = accounts(
      {{"2023-01-01", "2023-12-31", 9000}, {"2024-01-01", "2024-12-31", 9000}, {"2025-01-01", "2025-12-31", 9000}});
  const std::string to_march = accounts({{"2023-04-01", "2024-03-31", 9000}, {"2024-04-01", "2025-03-31", 9000}});
  const struct {
    std::string trade, years;
    int year;
    bool warns;
  } cases[] = {
      {calendar_years, R"("2025": {})", 2025, true},
      {calendar_years, R"("2025": {"trades": {"name": "Shop", "transition_profit_brought_forward": 0}})", 2025, false},
      {to_march, R"("2025": {})", 2025, false},
      {calendar_years, R"("2024": {})", 2024, true},
      {calendar_years, "", 2025, false},
      {to_march, R"("2024": {})", 2024, false},
      {calendar_years, R"("2024": {"trades": {"name": "Shop", "overlap_brought_forward": 0}})", 2024, false},
      {kShortLife, R"("2023": {})", 2023, true},
      {replace_all(kShortLife, "36600", "-3660"), kItsYears, 2023, false},
  };
  for (const auto& each : cases) {
    enter(each.trade, each.years);
    const auto answer = print(each.year);
    EXPECT_TRUE(answer.is_done);
    EXPECT_EQ(answer.messages.find("be it 0") != std::string::npos, each.warns) << each.years << answer.messages;
  }
}

// A quarter of 160,000, less the loss of 20,000 and the allowance of 12,570, bears 20% and 6%.
TEST_F(Trader, AClaimedLossRelievesTransitionProfit) {
  const std::string loss = accounts({{"2024-04-06", "2025-04-05", -20000}});
  const std::string year =
      R"("2025": {"trades": {"name": "Shop", "loss_against_income": 20000, "transition_profit_brought_forward": 160000}})";
  enter(loss, year);
  EXPECT_NEAR(result(2025, "9256"), 1486, 0.001);
  EXPECT_NEAR(result(2025, "9047"), 445.80, 0.001);
  EXPECT_EQ(print(2025).messages.find("Lower the claim"), std::string::npos);
  enter(loss, replace_all(year, "160000", "16000"));
  EXPECT_NE(print(2025).messages.find("against an income of £4000"), std::string::npos);
}

// 2025 has 5 days of the next accounts, so 2026 has their other 360, and 5 of the third.
TEST_F(Trader, AnElectionOnLateAccountingDatesHoldsInTheNextYear) {
  enter(accounts({{"2024-04-01", "2025-03-31", 36500},
                  {"2025-04-01", "2026-03-31", 36500},
                  {"2026-04-01", "2027-03-31", 73000}}),
        R"("2025": {"trades": {"name": "Shop", "apportions_late_date": true}}, "2026": {})");
  EXPECT_EQ(of_trade(2026, "profit"), 36000 + 1000);
}

// Of the loss of 9,000, the profit of 2021 meets 2,000.
TEST_F(Trader, ALossThatRelievedOtherIncomeIsAskedForInClass4) {
  const std::string trade = accounts(
      {{"2019-04-06", "2020-04-05", -9000}, {"2020-04-06", "2021-04-05", 2000}, {"2021-04-06", "2022-04-05", 30000}});
  const std::string years = R"("2020": {"state_pension": {"amount": 30000},
      "trades": {"name": "Shop", "loss_against_income": 9000}}, "2021": {}, "2022": )";
  enter(trade, years + "{}");
  EXPECT_NE(print(2022).messages.find("Earlier trading losses of £7000"), std::string::npos);
  enter(trade, years + R"({"national_insurance": {"class_4_adjustment": 7000}})");
  EXPECT_EQ(print(2022).messages.find("Earlier trading losses"), std::string::npos);
}

// Half of 20% and 6% of 7,430 in 2025, and of 3,072.30 and Class 4 of 1,208.40 in 2006. In 2014 512.00 and 382.05 are
// less than 1,000.
TEST_F(Trader, TheEndOfATradeAsksForAClaimWherePaymentsOnAccountArePrinted) {
  const struct {
    int year;
    const char *from, *until;
    int profit;
    const char* payment;
  } cases[] = {{2025, "2024-04-06", "2024-12-31", 20000, "965.90"},
               {2014, "2013-04-06", "2013-12-31", 12000, nullptr},
               {2006, "2005-04-06", "2005-12-31", 20000, "2,140.35"}};
  for (const auto& each : cases) {
    enter(R"("started": "2001-04-06", "ended": ")" + std::string(each.until) + "\", " +
              accounts({{each.from, each.until, each.profit}}),
          '"' + std::to_string(each.year) + R"(": {})");
    const auto answer = print(each.year);
    EXPECT_EQ(answer.messages.find("Trade has ceased") != std::string::npos, each.payment != nullptr) << each.year;
    EXPECT_NE(answer.printed.find(each.payment ? each.payment : "There are no payments on account"), std::string::npos)
        << answer.printed;
  }
}

TEST_F(Trader, ALossThatEndsWithTheTradeIsTold) {
  const std::string loss = accounts({{"2021-04-06", "2021-12-31", -2500}});
  enter(R"("ended": "2021-12-31", )" + loss, R"("2022": {"trades": {"name": "Shop", "loss_carried_back": 500}})");
  EXPECT_NE(print(2022).messages.find("£2000 of the last year's loss isn't claimed"), std::string::npos);
}

TEST_F(Trader, AGrantThatIsNotTaxedOnceIsTold) {
  const std::string trade = R"("accounts": [{"from": "2020-05-01", "until": "2021-04-30", "turnover": 9000, FIRST},
                                            {"from": "2021-05-01", "until": "2022-04-30", "turnover": 9000, SECOND}])";
  const auto warnings = [&](const char* with, const char* without) {
    enter(replace_all(replace_all(trade, with, R"("support_scheme_grant": 700)"), without, R"("additions": 1)"),
          R"("2022": {})");
    return print(2022).messages;
  };
  EXPECT_NE(warnings("SECOND", "FIRST").find("tax £0 of the grant of £700"), std::string::npos);
  EXPECT_EQ(warnings("FIRST", "SECOND").find("of the grant"), std::string::npos);
}

// The first 73 days have a fifth of the turnover, 4,000, and of the allowance.
TEST_F(Trader, AShortYearIsToldHowToGetItsWholeTradingAllowance) {
  const std::string trade = R"("started": "2022-01-23",
      "accounts": {"from": "2022-01-23", "until": "2023-01-22", "turnover": 20000, "trading_allowance": 1000})";
  enter(trade, R"("2022": {})");
  EXPECT_NE(print(2022).messages.find("of -16000 to take £800 more"), std::string::npos);
  enter(trade, R"("2022": {"trades": {"name": "Shop", "basis_adjustment": -16000}})");
  EXPECT_EQ(of_trade(2022, "profit"), 3000);
  EXPECT_EQ(print(2022).messages.find("trading allowance"), std::string::npos);
}

// Until 2007 pence count: 14,864.50 at 8%. Later the adjustment is 101, as on the return.
TEST_F(Trader, TheBlockOfClass4ShowsTheProfitThatIsCharged) {
  const std::string adjustment = R"(": {"national_insurance": {"class_4_adjustment": 100.50}})";
  enter(accounts({{"2006-04-06", "2007-04-05", 20000}}), "\"2007" + adjustment);
  const std::string page = print(2007, "trade-computation").printed;
  for (const char* figure : {"14,864.50", "1,189.16"}) EXPECT_NE(page.find(figure), std::string::npos) << page;
  enter(accounts({{"2011-04-06", "2012-04-05", 20000}}), "\"2012" + adjustment);
  EXPECT_NEAR(result(2012, "9047"), 1140.66, 0.001);
  EXPECT_NE(print(2012, "trade-computation").printed.find("1,140.66"), std::string::npos);
}

// The gain takes 9,000 of the claim: all 4,000 of the first trade's loss, and 5,000 of the second's.
TEST_F(Trader, ALossSetAgainstGainsIsNotCarriedForward) {
  const auto two_years = [](int loss) {
    return accounts({{"2021-04-06", "2022-04-05", -loss}, {"2022-04-06", "2023-04-05", 20000}});
  };
  const std::string years = R"("2022": {"capital_gains": {"trading_losses": 10000},
      "disposals": {"asset": "A", "kind": "other", "date": "2021-06-01", "gain": 9000}}, "2023": {})";
  enter(two_years(4000), years);
  EXPECT_NE(print(2022).messages.find("Trading losses of £5000.00"), std::string::npos);
  enter(two_years(4000) + R"(}, {"name": "Van", )" + two_years(7000), years);
  EXPECT_EQ(result(2023, "9121"), 40000 - 2000);
  EXPECT_EQ(print(2022).messages.find("Trading losses of"), std::string::npos);
}

// The cap leaves 50,000 of the loss, but for what renovation made of it: 10,000 more at 40%. ITA 2007 s24A(7).
TEST_F(Trader, ALossFromRenovatingPremisesIsNotCapped) {
  const auto tax = [&](const char* kinds) {
    enter(R"("accounts": {"from": "2015-04-06", "until": "2016-04-05", "turnover": 1000, "capital_allowances": 61000)" +
              std::string(kinds) + "}",
          R"("2016": {"employments": {"employer": "A", "pay": 200000},
                      "trades": {"name": "Shop", "loss_against_income": 60000}})");
    return result(2016, "9028");
  };
  EXPECT_EQ(tax("") - tax(R"(, "capital_allowances_on": {"premises_renovation": 61000})"), 4000);
}

TEST_F(Trader, ARenamedTradeCountsOnceAndARemovedOneNotAtAll) {
  const std::string year = accounts({{"2021-04-06", "2022-04-05", 20000}});
  enter(year, R"("2022": {"trades": {"name": "Shop", "loss_brought_forward": 500}})");
  const auto import_store = [&](const std::string& words) {
    return program.import(
        {R"({"client": {"reference": "T1", "surname": "Trader", "trades": {"name": "Store", )" + words + "}}}"});
  };
  EXPECT_NE(import_store(year).messages.find("say its \"former_name\""), std::string::npos);
  for (int again = 0; again < 2; ++again) EXPECT_TRUE(import_store(R"("former_name": "Shop", )" + year).is_done);
  EXPECT_FALSE(import_store(R"("removed": true, )" + year).is_done);
  EXPECT_EQ(result(2022, "9121"), 19500);
  // The file is kept, and imported again.
  EXPECT_NE(import_store(R"("removed": true)").messages.find("2022 had entries of a business"), std::string::npos);
  EXPECT_EQ(import_store(R"("removed": true)").messages, "1 client imported\n");
  EXPECT_EQ(result(2022, "9121") + result(2022, "9114"), 0);
}

TEST_F(Trader, WhatCannotBeIsRefusedWithItsPlace) {
  const std::string year = R"("accounts": {"from": "2021-04-06", "until": "2022-04-05", )";
  const std::string old_year = R"("accounts": {"from": "2005-04-06", "until": "2006-04-05", "turnover": 5,
      "capital_allowances": 3, "capital_allowances_on": {)";
  const struct {
    std::string trade, years, problem;
  } cases[] = {
      {accounts({{"2021-01-01", "2021-12-31", 1}, {"2022-01-02", "2022-12-31", 1}}), "", "accounts 2: leaves a gap"},
      {accounts({{"2021-01-01", "2021-12-31", 1}, {"2021-12-31", "2022-12-31", 1}}), "", "accounts 2: overlaps"},
      {year + R"("profit": 1})", R"("2022": {"trades": [{"name": "Stall"}]})", "trades 1: names a trade that"},
      {R"("ended": "2021-01-01")", R"("2022": {"trades": [{"name": "Shop"}]})", "isn't taxed in 2022"},
      {R"("catch_up_charge": {"total": 9, "first_year": 2019, "years": 10})", "", "is spread over 6 years"},
      {R"("ended": "2021-01-01", "catch_up_charge": {"total": 90, "first_year": 2019})",
       R"("2022": {"trades": [{"name": "Shop", "overlap_brought_forward": 9}]})",
       "a trade that ended before this tax year"},
      {R"("started": "2021-05-01", )" + year + R"("profit": 1})", "", "begins before the trade started"},
      {year + R"("profit": 1, "turnover": 5})", "", "turnover: can't stand beside \"profit\""},
      {year + R"("turnover": 5, "trading_allowance": 5, "capital_allowances": 1})", "", "can't stand beside"},
      {year + R"("turnover": 5, "disallowable": {"motor": 1}})", "", "motor: is more than the expense"},
      {year + R"("turnover": 5, "expenses": {"total": 3, "motor": 1}})", "", "motor: can't stand beside \"total\""},
      {year + R"("turnover": 5, "expenses": {"total": 3}, "disallowable": {"other": 1}})", "", "leave it out of that"},
      {year + R"("turnover": 5, "capital_allowances": 3, "capital_allowances_on": {"cars": 1}})", "",
       "cars: is for accounts that end before 6 April 2007"},
      {year + R"("turnover": 5, "capital_allowances": 3, "capital_allowances_on": {"main_rate": 4}})", "",
       "is more than"},
      {year + R"("turnover": 5, "capital_allowances_on": {"main_rate": 4}})", "", "enter their sum there"},
      {old_year + R"("main_rate": 3}})", "", "main_rate: is for accounts that end after 5 April 2007"},
      {old_year + R"("cars": 1}})", "", "doesn't add up"},
      {year + R"("turnover": 5, "cash_basis": true, "balance_sheet": {"bank": 5}})", "", "is for traditional accounts"},
  };
  for (const auto& each : cases) {
    const auto answer = import(each.trade, each.years);
    EXPECT_FALSE(answer.is_done);
    EXPECT_NE(answer.messages.find(each.problem), std::string::npos) << answer.messages;
  }
}

}  // namespace
}  // namespace quay
