#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "rules/tax_years.h"
#include "tests/support/plain_tax_bill.h"
#include "tests/support/rates_of_2028.h"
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
  explicit RandomClients(int year) : year_(year), random_(year) {}

  PlainTaxBill::Client next() {
    PlainTaxBill::Client client;
    client.is_scottish = year_ >= 2017 && one_in(2);
    client.income = {amount(), amount(), amount(), one_in(10) ? amount() : 0};
    if (one_in(3)) client.policy_gains = amount();
    if (one_in(4)) client.loan_interest = up_to(one_in(2) ? 5000 : 90000);
    if (one_in(4)) client.pension_payments = up_to(20000);
    if (one_in(5)) client.gifts = 50 * up_to(one_in(2) ? 40 : 400);
    if (one_in(20)) client.blind_persons_allowance = 3000;
    if (year_ >= 2013 && one_in(3)) client.child_benefit = 1000 + up_to(2000);
    choose_age_and_marriage(client);
    if (one_in(3)) choose_trade(client);
    if (one_in(3)) choose_gains(client);
    return client;
  }

 private:
  void choose_age_and_marriage(PlainTaxBill::Client& client) {
    if (one_in(2)) client.age = one_in(2) ? 70 : 85;
    client.has_married_couples_allowance = client.age == 85 && one_in(2);
    // Who may have the marriage allowance at the end of the basic rate band is among the worked cases.
    const bool is_within_the_band =
        std::accumulate(client.income.begin(), client.income.end(), client.policy_gains) < 41000;
    if (year_ < 2016 || client.has_married_couples_allowance || !is_within_the_band || one_in(2)) return;
    (one_in(2) ? client.gives_marriage_allowance : client.gets_marriage_allowance) = true;
  }
  void choose_trade(PlainTaxBill::Client& client) {
    client.profit = client.income[PlainIncomeTax::kNonSavings];
    client.class_4_is_deferred = year_ <= 2015 && one_in(4);
  }
  void choose_gains(PlainTaxBill::Client& client) {
    client.gains = amount();
    if (year_ == 2011) client.gains_before_23_june_2010 = amount();
    if (year_ >= 2011 && one_in(3)) client.gains_on_business = amount();
    if (year_ >= 2017 && one_in(2)) client.gains_on_homes = amount();
  }
  bool one_in(int chances) { return random_() % chances == 0; }
  double up_to(double most) { return std::floor(std::uniform_real_distribution<double>(0, most)(random_)); }
  double amount() {
    static constexpr double kMost[] = {0, 0, 1500, 8000, 20000, 20000, 55000, 180000};
    return up_to(kMost[random_() % std::size(kMost)]);
  }

  int year_;
  std::mt19937 random_;
};

std::map<std::string, double> figures_of(const PlainTaxBill::Client& client, const RatesData& rates) {
  const bool has_class_2 = client.profit > 0 && rates.tax_year() >= 2016;
  std::map<std::string, double> figures = {
      {"pay", client.income[PlainIncomeTax::kNonSavings] - client.profit},
      {"trading profit", client.profit},
      {"class 4 is deferred", client.class_4_is_deferred},
      {"class 2 was worked out", has_class_2},
      {"class 2 for the weeks in trade", has_class_2 ? PlainTaxBill::class_2_for_a_year(rates) : 0},
      {"untaxed interest", client.income[PlainIncomeTax::kSavings]},
      {"company dividends", client.income[PlainIncomeTax::kDividends]},
      {"lump sums above the exemption", client.income[PlainIncomeTax::kLumpSums]},
      {"policy gains taxed already", client.policy_gains},
      {"yearly part of policy gains", client.policy_gains},
      {"loan interest", client.loan_interest},
      {"registered pension payments", client.pension_payments},
      {"gift aid paid", client.gifts * (100 - rates.figure("income_tax.bands.basic.rate_percent")) / 100},
      {"blind person's allowance", client.blind_persons_allowance},
      {"age addition", PlainIncomeTax::age_addition(rates, client.age)},
      {"married couple's allowance in full",
       client.has_married_couples_allowance ? rates.figure("allowances.married_couples.age_75_and_over") : 0},
      {"gives marriage allowance", client.gives_marriage_allowance},
      {"gets marriage allowance", client.gets_marriage_allowance},
      {"scottish taxpayer", client.is_scottish},
      {"child benefit", client.child_benefit},
      {"gains after the exempt amount", client.gains},
      {"gains before 23 june 2010", client.gains_before_23_june_2010},
      {"gains on business disposals", client.gains_on_business},
      {"gains on homes", client.gains_on_homes}};
  std::erase_if(figures, [](const auto& figure) { return figure.second == 0; });  // not every year knows every name
  return figures;
}

void expect_the_least_tax_that_the_law_allows(int tax_year) {
  constexpr double kSamePenny = 0.001;
  YearRules rules(tax_year);
  const RatesData rates(tax_year);
  RandomClients clients(tax_year);
  for (int i = 0; i < 300; ++i) {
    const PlainTaxBill::Client client = clients.next();
    const PlainTaxBill bill(rates, client);
    const PlainIncomeTax& plain = bill.income_tax();
    rules.work_out(figures_of(client, rates));

    // Several ways to give the allowances may be equally good: the rules' own must be one of them.
    PlainIncomeTax::Amounts left{};
    for (int kind = 0; kind < PlainIncomeTax::kKinds; ++kind)
      left[kind] = client.income[kind] - rules.result(9805 + kind);
    EXPECT_NEAR(plain.tax_when_left(left), plain.least_tax(), kSamePenny);
    if (i % 100 == 0) {
      EXPECT_LE(plain.least_tax(), plain.least_tax_in_steps(250) + kSamePenny);
    }

    EXPECT_NEAR(rules.box("income tax charged"), plain.tax_charged(left), kSamePenny);
    EXPECT_NEAR(rules.box("class 4"), bill.class_4(), kSamePenny);
    EXPECT_NEAR(rules.box("gains tax due"), bill.gains_tax(), kSamePenny);
    EXPECT_NEAR(rules.box("total liability"), bill.total(left), kSamePenny);
    if (testing::Test::HasFailure()) FAIL() << testing::PrintToString(figures_of(client, rates));
  }
}

class TaxRulesOfYear : public testing::TestWithParam<int> {};

TEST_P(TaxRulesOfYear, TakeTheLeastTaxThatTheLawAllows) {
  expect_the_least_tax_that_the_law_allows(GetParam());
}

INSTANTIATE_TEST_SUITE_P(Every, TaxRulesOfYear, testing::Range(kFirstYearOfNewReturn, GetMaxTaxYear() + 1),
                         testing::PrintToStringParamName());

TEST(TaxRules, FollowRatesOfSavingsThatAreTheirOwn) {
  const RatesOf2028 rates;
  expect_the_least_tax_that_the_law_allows(2028);
}

}  // namespace
}  // namespace quay
