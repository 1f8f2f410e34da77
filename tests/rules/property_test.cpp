#include "rules/property.h"

#include <gtest/gtest.h>

#include "tests/support/rates_of_2028.h"

namespace quay {
namespace {

// A home's finance costs save 20%, from 2028 22%, whatever the client pays, and all others his or her own rate.
TEST(CostsOfLetting, SaveMoreThanAnExemptAmountUpToARateOfTax) {
  const RatesOf2028 rates;
  const struct {
    int tax_year;
    double receipts, expenses, home_loans, exempt, rate;
  } cases[] = {
      {2025, 12000, 1000, 0, 1000, 0},        {2025, 12000, 1001, 0, 1000, kAnyRate},
      {2025, 12000, 400, 600, 1000, 0},       {2025, 12000, 400, 6000, 1000, kAnyRate},
      {2025, 12000, 0, 1500, 1000, 30},  // 20% of 1,500 is 30% of 1,000
      {2025, 12000, 0, 1501, 1000, 31},  // rounded up
      {2025, 12000, 0, 3370, 1000, 68},  // above £100,000 Scots pay 45%, and that on half as much of their allowance
      {2025, 12000, 0, 3380, 1000, kAnyRate}, {2024, 12000, 0, 3150, 1000, kAnyRate},  // 42%
      {2025, 1200, 0, 9000, 1000, 24},         // no more than the profit reduces the tax
      {2018, 12000, 0, 1200, 1000, kAnyRate},  // three quarters are deducted, and 20% of 300 is 60% of 100
      {2017, 9000, 0, 4300, 4250, kAnyRate},  {2028, 12000, 0, 1500, 1000, 33},
  };
  for (const auto& [tax_year, receipts, expenses, home_loans, exempt, rate] : cases) {
    const LettingCosts costs = costs_of_letting(receipts, expenses, home_loans, tax_year);
    EXPECT_EQ(rate_up_to_which_costs_save_more(costs, exempt, tax_year), rate) << tax_year << " " << home_loans;
  }
}

}  // namespace
}  // namespace quay
