#include "engine/income/life_policy_gains.h"

#include <gtest/gtest.h>

#include "engine/output/warnings.h"
#include "platform/errors/errors.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

constexpr std::int32_t kClient = 7;

class LifePolicyGainsTest : public testing::Test {
 protected:
  void put_policy(int tax_year, int number, double premiums, DayNumber inception, DayNumber final_event = kNoDate,
                  double proceeds = 0) {
    practice_.put_year(tax_year, {kClient, 61, number, 0},
                       {{3000, "Mutual Life"},
                        {3001, "Bond " + std::to_string(number)},
                        {3002, inception},
                        {3003, premiums},
                        {3004, final_event},
                        {3005, proceeds},
                        {3008, 7.0}});
  }
  void put_surrender(std::int32_t client, int policy, DayNumber date, double amount) {
    practice_.put("KELP2010.ttl", {client, 200, policy, 0, date}, fac_layout_2000_10(), {{2000, amount}});
  }
  std::vector<LifePolicyGainItem> items(int tax_year) {
    std::vector<LifePolicyGainItem> all;
    YearItemReader reader(tax_year, kClient);
    for (LifePolicyGainItem item; reader.NextYearItem(item);) all.push_back(item);
    EXPECT_TRUE(errors_.all().empty());
    return all;
  }

  Practice practice_;
  ReportedErrors errors_;
};

TEST_F(LifePolicyGainsTest, SurrendersAboveTheYearlyAllowanceAreGainsOfTheirYear) {
  const DayNumber inception = date_to_int(1, 5, 2015), surrendered = date_to_int(15, 6, 2020);
  put_policy(2021, 1, 10000, inception);
  put_surrender(kClient, 1, surrendered, 3000);
  put_surrender(kClient + 1, 1, surrendered + 1, 9000);  // of another client's policy

  const auto gains = items(2021);
  ASSERT_EQ(gains.size(), 1u);
  EXPECT_DOUBLE_EQ(gains[0].gain.amount, 500);
  EXPECT_EQ(gains[0].years, 5);
  EXPECT_EQ(gains[0].notional_tax.amount, 100);
  EXPECT_EQ(gains[0].second_text, "Bond 1");
  EXPECT_EQ(gains[0].second_amount.amount, 7);

  put_policy(2022, 1, 10000, inception, date_to_int(1, 6, 2021), 12000);
  const auto final_gains = items(2022);
  ASSERT_EQ(final_gains.size(), 1u);
  EXPECT_DOUBLE_EQ(final_gains[0].gain.amount, 4500);
  EXPECT_EQ(final_gains[0].years, 6);
}

TEST_F(LifePolicyGainsTest, AGainThatRestsOnTheYearlyAllowanceIsWarnedOf) {
  put_policy(2021, 1, 10000, date_to_int(1, 5, 2015), date_to_int(1, 6, 2020), 12000);
  put_surrender(kClient, 1, date_to_int(15, 6, 2017), 1000);
  items(2021);
  EXPECT_EQ(read_warnings().size(), 0u);
  put_surrender(kClient, 1, date_to_int(15, 7, 2017), 1);
  items(2021);
  EXPECT_EQ(read_warnings().size(), 1u);
}

TEST_F(LifePolicyGainsTest, AllowancesNotUsedAreCarriedForwardAndEndWithAnExcess) {
  const DayNumber inception = date_to_int(1, 5, 2015);
  put_policy(2021, 1, 10000, inception);
  put_surrender(kClient, 1, date_to_int(1, 6, 2016), 400);   // 100 left
  put_surrender(kClient, 1, date_to_int(1, 7, 2018), 1200);  // 1000 for two years: 100 above
  put_surrender(kClient, 1, date_to_int(1, 8, 2020), 1300);  // 1000 for two years: 300 above
  const auto gains = items(2021);
  ASSERT_EQ(gains.size(), 1u);
  EXPECT_NEAR(gains[0].gain.amount, 300, 1e-9);
  EXPECT_EQ(gains[0].years, 2);
}

TEST_F(LifePolicyGainsTest, RegularWithdrawalsLoseNoPartOfAYear) {
  put_policy(2021, 1, 120000, date_to_int(1, 5, 2015));
  for (int month = 0; month < 56; ++month) {  // from a year and a month after the policy began
    put_surrender(kClient, 1, date_to_int(1, (month + 5) % 12 + 1, 2016 + (month + 5) / 12), 500);
  }
  EXPECT_TRUE(items(2021).empty());
}

TEST_F(LifePolicyGainsTest, TheAllowanceEndsWithThePremiums) {
  put_policy(2021, 1, 10000, date_to_int(1, 5, 1995));
  put_surrender(kClient, 1, date_to_int(15, 6, 2020), 10500);  // after 25 years
  put_surrender(kClient, 1, date_to_int(15, 7, 2020), 100);
  const auto gains = items(2021);
  ASSERT_EQ(gains.size(), 1u);
  EXPECT_NEAR(gains[0].gain.amount, 600, 1e-9);
  EXPECT_EQ(gains[0].years, 25);
}

TEST_F(LifePolicyGainsTest, EnteredGainsFollowWithNothingOfThePoliciesBefore) {
  put_policy(2021, 1, 10000, date_to_int(1, 5, 2015));  // gives no gain
  practice_.put_year(2021, {kClient, 91, 1, 0}, {{7200, "Entered"}, {7202, 1000.0}, {7204, 'N'}, {7209, 3}});
  practice_.put_year(2021, {kClient, 97, 1, 0}, {{8600, "Foreign"}, {8601, 333.33}, {8602, 4}});
  const auto gains = items(2021);
  ASSERT_EQ(gains.size(), 2u);
  EXPECT_EQ(gains[0].first_text, "Entered");
  EXPECT_EQ(gains[0].years, 1);
  EXPECT_FALSE(gains[0].notional_tax_applies);
  EXPECT_EQ(gains[0].notional_tax.amount, 0);
  EXPECT_EQ(gains[0].further_number, 3);
  EXPECT_EQ(gains[1].first_text, "Foreign");
  EXPECT_EQ(gains[1].second_text, "");
  EXPECT_EQ(gains[1].years, 4);
  EXPECT_EQ(gains[1].notional_tax.amount, 66.66);
  EXPECT_TRUE(gains[1].is_of_void_account);
}

}  // namespace
}  // namespace quay
