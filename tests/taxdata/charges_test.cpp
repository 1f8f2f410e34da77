#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <fstream>
#include <limits>
#include <numeric>
#include <random>
#include <set>
#include <vector>

#include "platform/text/text.h"
#include "taxdata/numbered_figures.h"
#include "tests/support/worked_cases.h"
#include "tests/support/year_rules.h"

namespace quay {
namespace {

using Figures = std::map<std::string, double>;

TEST(Charges, ArePublishedFigures) {
  expect_worked_cases("tests/taxdata/worked_cases_of_charges.txt");
}

class RandomFigures {
 public:
  bool one_in(int chances) { return random_() % chances == 0; }
  double up_to(double most) { return std::floor(std::uniform_real_distribution<double>(0, most + 1)(random_)); }

 private:
  std::mt19937 random_{2026};
};

double down_to(double unit, double amount) {
  return std::floor(amount / unit + 1e-6) * unit;
}

// The same charges once more, as the law and the guidance tell them.
class PlainCharges {
 public:
  explicit PlainCharges(int year) : year_(year) {}

  double class_2(double profit, double earnings) const {
    if (year_ > 2024 || profit <= 12570) return 0;
    const double most = 53 * (967 - 242) * 0.115;
    return down_to(0.01, std::clamp(most - class_1(earnings), 0.0, 52 * 3.45));
  }

  // The steps of regulation 100
  double class_4(double profit, double earnings) const {
    if (profit <= 12570) return 0;
    const double rate = year_ == 2024 ? 0.09 : 0.06;
    const double in_band = std::min(profit, 50270.0) - 12570;
    const double above = std::max(0.0, profit - 50270);
    const double normal = in_band * rate + above * 0.02;
    if (earnings == 0) return down_to(0.01, normal);

    const double paid = class_1(earnings) + class_2(profit, earnings);
    const double at_main_rate = std::max(0.0, 37700 * rate + (year_ == 2024 ? 53 * 3.45 : 0) - paid);
    if (at_main_rate > paid + in_band * rate) return down_to(0.01, normal);
    const double rest = std::max(0.0, in_band - at_main_rate / rate);
    return down_to(0.01, std::min(normal, at_main_rate + (rest + above) * 0.02));
  }

  double child_benefit_charge(double income, double benefit) const {
    const double limit = year_ == 2024 ? 50000 : 60000;
    const double step = year_ == 2024 ? 100 : 200;
    const double percent = std::min(100.0, std::floor(std::max(0.0, income - limit) / step));
    return down_to(1, down_to(1, benefit) * percent / 100);
  }

  static double loan_repayment(double earned, double unearned, double threshold, double rate) {
    const double income = earned + (unearned > 2000 ? unearned : 0);
    return income > threshold ? down_to(1, (income - threshold) * rate) : 0;
  }

 private:
  double class_1(double earnings) const { return down_to(0.01, earnings * (year_ == 2024 ? 0.115 : 0.08)); }

  int year_;
};

TEST(Charges, AreThoseOfThePlainRules) {
  for (const int year : {2024, 2025, 2026}) {
    YearRules rules(year);
    const PlainCharges plain(year);
    RandomFigures random;
    for (int i = 0; i < 2000; ++i) {
      const double profit = random.up_to(random.one_in(2) ? 20000 : 90000);
      const double earnings = random.one_in(3) ? 0 : random.up_to(50000);
      const double pay = earnings > 0 ? earnings + 12570 : 0;
      const double interest = random.up_to(random.one_in(2) ? 2500 : 30000);
      const double benefit = random.up_to(400000) / 100;
      const double threshold = 22000 + random.up_to(10000);
      const Figures client = {{"trading profit", profit},
                              {"earnings for class 1", earnings},
                              {"class 2 was worked out", 1},
                              {"class 2 for the weeks in trade", year == 2024 ? 179.40 : 0},
                              {"pay", pay},
                              {"net pay of all employments", pay},
                              {"untaxed interest", interest},
                              {"child benefit", benefit},
                              {"has a student loan", 1},
                              {"student loan threshold", threshold},
                              {"has a postgraduate loan", 1}};
      rules.work_out(client);
      EXPECT_NEAR(rules.result(9114), plain.class_2(profit, earnings), 0.001);
      EXPECT_NEAR(rules.result(9047), plain.class_4(profit, earnings), 0.011);
      EXPECT_NEAR(rules.result(9072), plain.child_benefit_charge(pay + profit + interest, benefit), 0.001);
      EXPECT_NEAR(rules.result(9038), PlainCharges::loan_repayment(pay + profit, interest, threshold, 0.09), 0.001);
      EXPECT_NEAR(rules.result(9103), PlainCharges::loan_repayment(pay + profit, interest, 21000, 0.06), 0.001);
      if (HasFailure()) FAIL() << testing::PrintToString(client) << year;
    }
  }
}

// The manual's table of results that stay empty: "| 9016, 9132 to 9158 | Nothing shows them |"
std::set<std::int32_t> results_that_stay_empty() {
  std::ifstream manual("docs/computation-files.md");
  std::set<std::int32_t> ids;
  for (std::string line; std::getline(manual, line);) {
    if (!line.starts_with("| ") || !std::isdigit(static_cast<unsigned char>(line[2]))) continue;
    for (const std::string& range : split(line.substr(2, line.find(" |") - 2), ',')) {
      const std::size_t to = range.find(" to ");
      const int first = std::stoi(range), last = to == range.npos ? first : std::stoi(range.substr(to + 4));
      for (int id = first; id <= last; ++id) ids.insert(id);
    }
  }
  return ids;
}

TEST(Charges, StoreEveryResultThatTheManualDoesNotCallEmpty) {
  const std::set<std::int32_t> empty = results_that_stay_empty();
  std::set<std::int32_t> stored;
  for (const int year : {2015, 2016, 2017, 2025, 2026}) {
    YearRules rules(year);
    rules.work_out({});
    stored.merge(rules.stored_results());
  }
  for (const ResultStoreRow& row : result_store_table()) {
    EXPECT_NE(stored.contains(row.id), empty.contains(row.id)) << row.id;
  }
}

struct Gains {
  double amount, rate_in_band, rate_above;
};

// The client may give what is left of the basic rate band to any gains: the least tax of every order.
double least_gains_tax(std::vector<Gains> gains, double band) {
  std::vector<std::size_t> order(gains.size());
  std::iota(order.begin(), order.end(), 0);
  double least = std::numeric_limits<double>::infinity();
  do {
    double left = band, tax = 0;
    for (const std::size_t next : order) {
      const double in_band = std::min(left, gains[next].amount);
      left -= in_band;
      tax += in_band * gains[next].rate_in_band + (gains[next].amount - in_band) * gains[next].rate_above;
    }
    least = std::min(least, tax);
  } while (std::next_permutation(order.begin(), order.end()));
  return least;
}

TEST(Charges, TakeTheLeastTaxOnGains) {
  struct Rates {
    double business;
    Gains others, later, homes, carried_interest;
  };
  const std::map<int, Rates> rates = {
      {2024, {0.10, {0, 0.10, 0.20}, {}, {0, 0.18, 0.28}, {0, 0.18, 0.28}}},
      {2025, {0.10, {0, 0.10, 0.20}, {0, 0.18, 0.24}, {0, 0.18, 0.24}, {0, 0.18, 0.28}}},
      {2026, {0.14, {0, 0.18, 0.24}, {}, {0, 0.18, 0.24}, {0, 0.32, 0.32}}}};
  for (const auto& [year, rate] : rates) {
    YearRules rules(year);
    RandomFigures random;
    for (int i = 0; i < 2000; ++i) {
      const double pay = random.up_to(60000);
      const double business = random.one_in(3) ? random.up_to(50000) : 0;
      const auto some = [&](Gains gains) {
        gains.amount = random.one_in(2) ? random.up_to(30000) : 0;
        return gains;
      };
      const Gains others = some(rate.others), homes = some(rate.homes), carried_interest = some(rate.carried_interest);
      const Gains later = year == 2025 ? some(rate.later) : Gains();
      const Figures client = {{"pay", pay},
                              {"gains on business disposals", business},
                              {"gains on homes", homes.amount},
                              {"carried interest", carried_interest.amount},
                              {"gains on other things", others.amount + later.amount},
                              {"gains after the exempt amount", others.amount + later.amount},
                              {"gains since 30 october 2024", later.amount}};
      rules.work_out(client);
      const double band = std::max(0.0, 37700 - std::max(0.0, pay - 12570) - business);
      const double tax = business * rate.business + least_gains_tax({others, later, homes, carried_interest}, band);
      EXPECT_LE(rules.result(9036), tax + 0.001);
      EXPECT_GT(rules.result(9036), tax - 0.09);  // each line is cut to whole pence
      if (HasFailure()) FAIL() << testing::PrintToString(client) << year;
    }
  }
}

double allowance_for(double income) {
  return 12570 - std::clamp((income - 100000) / 2, 0.0, 12570.0);
}

// Tax above the basic rate on a policy gain that lies on other income, ten pounds at a time.
double higher_tax_on_gain(double pay, double interest, double gain) {
  const double allowance = allowance_for(pay + interest + gain);
  const double taxable = pay + interest + gain - allowance;
  double free_savings = taxable > 125140 ? 0 : taxable > 37700 ? 500 : 1000;
  double tax = 0;
  for (double place = 0; place < taxable; place += 10) {
    const double income = place + allowance;  // the allowance covers the lowest income
    if (income < pay) continue;
    double rate = place < 37700 ? 0.2 : place < 125140 ? 0.4 : 0.45;
    if (place < 5000) {
      rate = 0;
    } else if (free_savings > 0) {
      rate = 0;
      free_savings -= 10;
    }
    if (income >= pay + interest) tax += 10 * (rate - 0.2);
  }
  return tax;
}

TEST(Charges, GiveTopSlicingReliefOfAWalkThroughTheIncome) {
  for (const int year : {2024, 2025, 2026}) {
    YearRules rules(year);
    RandomFigures random;
    for (int i = 0; i < 1000; ++i) {
      const double pay = 20 * random.up_to(random.one_in(3) ? 1000 : 7000);
      const double interest = random.one_in(2) ? 20 * random.up_to(300) : 0;
      const double part = 20 * (1 + random.up_to(1000)), years = 1 + random.up_to(9);
      const auto covered = [&](double gain) {  // by what other income leaves of the allowance
        return std::clamp(allowance_for(pay + interest + gain) - pay - interest, 0.0, gain);
      };
      const double gain = part * years;
      const double full = higher_tax_on_gain(pay, interest, gain);
      const double of_a_part = higher_tax_on_gain(pay, interest, part) - 0.2 * covered(part);
      const double relief = std::max(0.0, full - years * std::max(0.0, of_a_part));
      const Figures client = {{"pay", pay},
                              {"untaxed interest", interest},
                              {"policy gains taxed already", gain},
                              {"yearly part of policy gains", part}};
      rules.work_out(client);
      EXPECT_NEAR(rules.result(9017), relief, 0.001);
      if (HasFailure()) FAIL() << testing::PrintToString(client) << year;
    }
  }
}

}  // namespace
}  // namespace quay
