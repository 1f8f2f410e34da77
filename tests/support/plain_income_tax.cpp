#include "tests/support/plain_income_tax.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>
#include <numeric>
#include <string>

namespace quay {
namespace {

constexpr double kNoTop = std::numeric_limits<double>::infinity();

void sort_once(std::vector<double>& numbers) {
  std::sort(numbers.begin(), numbers.end());
  numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
}

}  // namespace

PlainIncomeTax::PlainIncomeTax(const RatesData& rates, const Client& client) : client_(client) {
  const double widening = client.gifts_and_pensions;
  const double basic_limit = rates.figure("income_tax.bands.basic.up_to_taxable_income") + widening;
  const double higher_limit = rates.figure("income_tax.bands.higher.up_to_taxable_income") + widening;
  const auto percent = [&](const std::string& path) { return rates.figure(path + "_percent") / 100; };
  savings_ = {{basic_limit, percent("income_tax.bands.basic.rate")},
              {higher_limit, percent("income_tax.bands.higher.rate")},
              {kNoTop, percent("income_tax.bands.additional.rate")}};
  dividends_ = {{basic_limit, percent("income_tax.dividends.ordinary_rate")},
                {higher_limit, percent("income_tax.dividends.upper_rate")},
                {kNoTop, percent("income_tax.dividends.additional_rate")}};
  non_savings_ = savings_;
  if (client.is_scottish) {
    non_savings_.clear();
    for (const auto& band : rates.group("scotland.bands")) {
      const auto& top = band["up_to_taxable_income"];
      const bool is_widened = band["name"] != "starter";
      non_savings_.push_back({top.is_null() ? kNoTop : top.get<double>() + (is_widened ? widening : 0),
                              band["rate_percent"].get<double>() / 100});
    }
  }

  const double total = std::accumulate(client.income.begin(), client.income.end(), 0.0);
  const double over_limit = std::max(0.0, total + client.policy_gains - client.deductions - widening - 100000);
  const double personal_allowance =
      std::max(0.0, rates.figure("allowances.personal_allowance") - std::floor(over_limit / 2));
  const double allowed = client.deductions + personal_allowance + client.blind_persons_allowance;
  to_deduct_ = std::min(total, allowed);
  taxable_ = total - to_deduct_;
  taxable_gains_ = std::max(0.0, client.policy_gains - (allowed - to_deduct_));
  const double top = taxable_ + taxable_gains_;
  starting_limit_ = rates.figure("income_tax.savings.starting_rate_limit");
  savings_allowance_ = top > higher_limit ? 0 : top > basic_limit ? 500 : 1000;
  spared_ = std::max(0.0, savings_allowance_ - taxable_gains_);
  dividend_allowance_ = rates.figure("income_tax.dividends.allowance");

  free_ = {0, savings_allowance_, dividend_allowance_, 0};
  find_bends();
}

double PlainIncomeTax::tax_on(const Bands& bands, double from, double to) {
  double tax = 0;
  double bottom = 0;
  for (const Band& band : bands) {
    tax += std::max(0.0, std::min(to, band.top) - std::max(from, bottom)) * band.rate;
    bottom = band.top;
  }
  return tax;
}

double PlainIncomeTax::tax_when_left(const Amounts& taxable) const {
  const double savings_from = taxable[kNonSavings];
  const double dividends_from = savings_from + taxable[kSavings];
  const double lump_sums_from = dividends_from + taxable[kDividends];
  const double taxed_savings_from =
      std::min(dividends_from, std::max(savings_from, starting_limit_) + savings_allowance_);
  const double taxed_dividends_from = std::min(lump_sums_from, dividends_from + dividend_allowance_);
  const double allowance_used = std::max(0.0, taxed_savings_from - std::max(savings_from, starting_limit_));
  const double taxed_gains_from = std::max(taxable_, starting_limit_) + savings_allowance_ - allowance_used;
  return tax_on(savings_, taxed_gains_from, taxable_ + taxable_gains_) + tax_on(non_savings_, 0, savings_from) +
         tax_on(savings_, taxed_savings_from, dividends_from) +
         tax_on(dividends_, taxed_dividends_from, lump_sums_from) +
         tax_on(non_savings_, lump_sums_from, lump_sums_from + taxable[kLumpSums]);
}

// Tax rises in straight lines. They bend where a kind of income, or what is free of it, ends at the end of a band or of
// all taxable income. So the least tax is where each kind ends at such a bend, or so that the kinds after it do when
// they are left whole, not at all, or as far as they are free.
void PlainIncomeTax::find_bends() {
  std::vector<double> limits = {starting_limit_, starting_limit_ + savings_allowance_, starting_limit_ + spared_};
  for (const Bands* bands : {&non_savings_, &savings_}) {
    for (const Band& band : *bands) limits.push_back(band.top);
  }
  bends_[kLumpSums] = {taxable_};
  for (int kind = kLumpSums - 1; kind >= 0; --kind) {
    std::vector<double>& bends = bends_[kind];
    for (const std::vector<double>* ends : {&limits, &bends_[kind + 1]}) {
      for (const double end : *ends) {
        bends.insert(bends.end(), {end, end - free_[kind + 1], end - client_.income[kind + 1]});
        if (kind + 1 == kSavings) bends.push_back(end - spared_);
      }
    }
    sort_once(bends);
  }
}

std::vector<double> PlainIncomeTax::ends_of(int kind, double height) const {
  const double later_income = std::accumulate(client_.income.begin() + kind + 1, client_.income.end(), 0.0);
  const double lowest = std::max(height, taxable_ - later_income);
  const double highest = std::min(height + client_.income[kind], taxable_);
  const std::vector<double>& bends = bends_[kind];
  std::vector<double> ends(std::lower_bound(bends.begin(), bends.end(), lowest),
                           std::upper_bound(bends.begin(), bends.end(), highest));
  for (const double free_from : {height, std::max(height, starting_limit_)}) {
    ends.push_back(std::clamp(free_from + free_[kind], lowest, highest));
    if (kind == kSavings) ends.push_back(std::clamp(free_from + spared_, lowest, highest));
  }
  ends.insert(ends.end(), {lowest, highest});
  sort_once(ends);
  return ends;
}

void PlainIncomeTax::try_kinds_from(int kind, double height, Amounts& taxable, double& least) const {
  if (kind == kKinds) {
    least = std::min(least, tax_when_left(taxable));
    return;
  }
  for (const double end : ends_of(kind, height)) {
    taxable[kind] = end - height;
    try_kinds_from(kind + 1, end, taxable, least);
  }
}

double PlainIncomeTax::least_tax() const {
  Amounts taxable{};
  double least = std::numeric_limits<double>::infinity();
  try_kinds_from(0, 0, taxable, least);
  return least;
}

double PlainIncomeTax::least_tax_in_steps(double step) const {
  const Amounts& income = client_.income;
  double least = std::numeric_limits<double>::infinity();
  for (double first = 0; first <= std::min(to_deduct_, income[kNonSavings]); first += step) {
    for (double second = 0; second <= std::min(to_deduct_ - first, income[kSavings]); second += step) {
      const double rest = to_deduct_ - first - second;
      const double third = std::min(rest, income[kDividends]);
      if (rest - third > income[kLumpSums]) continue;
      least = std::min(least, tax_when_left({income[kNonSavings] - first, income[kSavings] - second,
                                             income[kDividends] - third, income[kLumpSums] - rest + third}));
    }
  }
  return least;
}

}  // namespace quay
