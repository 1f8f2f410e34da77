#include <gtest/gtest.h>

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
  enter(R"("catch_up_charge": {"total": 10000, "first_year": 2024}, )" +
            accounts({{"2023-04-06", "2024-04-05", 5000}, {"2024-04-06", "2025-04-05", 22570}}),
        R"("2024": {}, "2025": {})");
  EXPECT_EQ(result(2025, "9121"), 22570 + 1050);
  EXPECT_NEAR(result(2025, "9047"), 600, 0.001);
  EXPECT_EQ(result(2024, "9121"), 5500);
}

TEST_F(Trader, AYearWithoutAccountsIsTold) {
  enter(accounts({{"2023-01-01", "2023-12-31", 100}}),
        R"("2024": {"trades": {"name": "Shop", "loss_brought_forward": 900}})");
  EXPECT_NE(print(2024).messages.find("Shop:  no accounts covering 05/04/2024"), std::string::npos);
  EXPECT_TRUE(figures(2024).at("trades").empty());
}

TEST_F(Trader, WhatCannotBeIsRefusedWithItsPlace) {
  const std::string year = R"("accounts": {"from": "2021-04-06", "until": "2022-04-05", )";
  const struct {
    std::string trade, years, problem;
  } cases[] = {
      {accounts({{"2021-01-01", "2021-12-31", 1}, {"2022-01-02", "2022-12-31", 1}}), "", "accounts 2: leaves a gap"},
      {accounts({{"2021-01-01", "2021-12-31", 1}, {"2021-12-31", "2022-12-31", 1}}), "", "accounts 2: overlaps"},
      {year + R"("profit": 1})", R"("2022": {"trades": [{"name": "Stall"}]})", "trades 1: names a trade that"},
      {R"("ended": "2021-01-01")", R"("2022": {"trades": [{"name": "Shop"}]})", "isn't taxed in this tax year"},
      {R"("started": "2021-05-01", )" + year + R"("profit": 1})", "", "begins before the trade started"},
      {year + R"("profit": 1, "turnover": 5})", "", "turnover: can't stand beside \"profit\""},
      {year + R"("turnover": 5, "trading_allowance": 5, "capital_allowances": 1})", "", "can't stand beside"},
      {year + R"("turnover": 5, "disallowable": {"motor": 1}})", "", "motor: is more than the expense"},
      {year + R"("turnover": 5, "capital_allowances": 3, "capital_allowances_on": {"cars": 1}})", "", "doesn't add up"},
  };
  for (const auto& each : cases) {
    const auto answer = import(each.trade, each.years);
    EXPECT_FALSE(answer.is_done);
    EXPECT_NE(answer.messages.find(each.problem), std::string::npos) << answer.messages;
  }
}

}  // namespace
}  // namespace quay
