#include <gtest/gtest.h>

#include <random>

#include "tests/support/plain_income_tax.h"
#include "tests/support/worked_cases.h"
#include "tests/support/year_rules.h"

namespace quay {
namespace {

TEST(TaxRules, GiveThePublishedFigures) {
  expect_worked_cases("tests/taxdata/worked_cases.txt");
}

TEST(TaxRules, GiveTheFiguresOfEarlierYears) {
  expect_worked_cases("tests/taxdata/worked_cases_of_earlier_years.txt");
}

TEST(TaxRules, TellWhetherThereIsAnythingToTax) {
  YearRules rules(2025);
  rules.work_out(
      {{"scottish taxpayer", 1}, {"blind person's allowance", 3070}, {"married couple's allowance in full", 11080}});
  EXPECT_FALSE(rules.client_has_data());
  rules.work_out({{"lump sums above the exemption", 1}});
  EXPECT_TRUE(rules.client_has_data());
}

// Amounts near the ends of bands and allowances, where the rules meet, and some far from them.
class RandomClients {
 public:
  PlainIncomeTax::Client next() {
    PlainIncomeTax::Client client;
    client.is_scottish = one_in(2);
    client.income = {amount(), amount(), amount(), one_in(10) ? amount() : 0};
    if (one_in(3)) client.policy_gains = amount();
    if (one_in(4)) client.deductions = up_to(one_in(2) ? 5000 : 50000);
    if (one_in(4)) client.gifts_and_pensions = up_to(20000);
    if (one_in(20)) client.blind_persons_allowance = 3000;
    return client;
  }

 private:
  bool one_in(int chances) { return random_() % chances == 0; }
  double up_to(double most) { return std::floor(std::uniform_real_distribution<double>(0, most)(random_)); }
  double amount() {
    static constexpr double kMost[] = {0, 1500, 20000, 20000, 55000, 160000};
    return up_to(kMost[random_() % std::size(kMost)]);
  }

  std::mt19937 random_{2026};
};

std::map<std::string, double> figures_of(const PlainIncomeTax::Client& client) {
  return {{"pay", client.income[PlainIncomeTax::kNonSavings]},
          {"untaxed interest", client.income[PlainIncomeTax::kSavings]},
          {"company dividends", client.income[PlainIncomeTax::kDividends]},
          {"lump sums above the exemption", client.income[PlainIncomeTax::kLumpSums]},
          {"policy gains taxed already", client.policy_gains},
          {"loan interest", client.deductions},
          {"registered pension payments", client.gifts_and_pensions},
          {"blind person's allowance", client.blind_persons_allowance},
          {"scottish taxpayer", client.is_scottish ? 1 : 0}};
}

TEST(TaxRules, TakeTheLeastTaxThatTheLawAllows) {
  for (const int year : {2024, 2025, 2026}) {
    YearRules rules(year);
    const RatesData rates(year);
    RandomClients clients;
    for (int i = 0; i < 2000; ++i) {
      const PlainIncomeTax::Client client = clients.next();
      const PlainIncomeTax plain(rates, client);
      rules.work_out(figures_of(client));
      PlainIncomeTax::Amounts left{};
      for (int kind = 0; kind < PlainIncomeTax::kKinds; ++kind) {
        left[kind] = client.income[kind] - rules.result(9805 + kind);
      }
      const double tax = plain.tax_when_left(left);
      EXPECT_NEAR(tax, plain.least_tax(), 0.005);
      if (i % 100 == 0) {
        EXPECT_LE(tax, plain.least_tax_in_steps(100) + 0.005);
      }
      // Each line is cut to whole pence.
      EXPECT_LE(rules.result(9001), tax + 0.001);
      EXPECT_GT(rules.result(9001), tax - 0.06);
      if (HasFailure()) FAIL() << testing::PrintToString(figures_of(client)) << year;
    }
  }
}

}  // namespace
}  // namespace quay
