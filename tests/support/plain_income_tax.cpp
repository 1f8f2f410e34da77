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

double cut_to_pence(double pounds) {
  return std::floor(pounds * 100 + 1e-6) / 100;
}

PlainIncomeTax::PlainIncomeTax(const RatesData& rates, const Client& client) : client_(client) {
  set_bands(rates);
  const double total = std::accumulate(client.income.begin(), client.income.end(), 0.0);
  adjusted_net_income_ = total + client.policy_gains - client.deductions - client.gifts_and_pensions;
  const double allowed = client.deductions + personal_allowance(rates) + client.blind_persons_allowance;
  to_deduct_ = std::min(total, allowed);
  taxable_ = total - to_deduct_;
  taxable_gains_ = std::max(0.0, client.policy_gains - (allowed - to_deduct_));

  // The bands of the United Kingdom decide, for Scots too (ITA 2007 s12B).
  const double top = taxable_income();
  savings_allowance_ = rates.tax_year() < 2017 || top > dividends_[1].top ? 0 : top > basic_rate_limit() ? 500 : 1000;
  spared_ = std::max(0.0, savings_allowance_ - taxable_gains_);
  dividend_allowance_ = rates.find_figure("income_tax.dividends.allowance").value_or(0);
  credit_rate_ = rates.tax_year() <= 2016 ? 0.1 : 0;  // a ninth of what was paid (ITTOIA 2005 s397)

  free_ = {0, savings_allowance_, dividend_allowance_, 0};
  find_bends();
}

// Gifts and pension payments move every limit but the lowest (ITA 2007 s414, FA 2004 s192).
void PlainIncomeTax::set_bands(const RatesData& rates) {
  const auto bands_of = [&](const char* path) {
    Bands bands;
    for (const auto& band : rates.group(path)) {
      const auto& top = band["up_to_taxable_income"];
      const bool is_lowest = band["name"].get<std::string>().starts_with("start");
      bands.push_back({top.is_null() ? kNoTop : top.get<double>() + (is_lowest ? 0 : client_.gifts_and_pensions),
                       band["rate_percent"].get<double>() / 100});
    }
    return bands;
  };
  const auto rate = [&](const std::string& path) { return rates.figure("income_tax." + path + "_percent") / 100; };

  const Bands main = bands_of("income_tax.bands");
  non_savings_ = client_.is_scottish ? bands_of("scotland.bands") : main;
  const Bands from_basic(main.begin() + (rates.tax_year() == 2008 ? 1 : 0), main.end());

  starting_limit_ = rates.figure("income_tax.savings.starting_rate_limit");
  static constexpr const char* kRatesOfSavings[] = {"savings.rate_in_basic_band", "savings.rate_in_higher_band",
                                                    "savings.rate_in_additional_band"};
  savings_ = from_basic;
  for (std::size_t band = 0; band < savings_.size(); ++band) savings_[band].rate = rate(kRatesOfSavings[band]);
  savings_.insert(savings_.begin(), {starting_limit_, rate("savings.starting_rate")});

  static constexpr const char* kRates[] = {"dividends.ordinary_rate", "dividends.upper_rate",
                                           "dividends.additional_rate"};
  dividends_ = from_basic;
  for (std::size_t band = 0; band < dividends_.size(); ++band) dividends_[band].rate = rate(kRates[band]);
}

double PlainIncomeTax::age_addition(const RatesData& rates, int age) {
  if (age < 65) return 0;
  const double usual = rates.figure("allowances.personal_allowance");
  const char* path =
      age < 75 ? "allowances.personal_allowance_age_65_to_74" : "allowances.personal_allowance_age_75_and_over";
  return rates.find_figure(path).value_or(usual) - usual;
}

// ITA 2007 s35 to s37 and s55B.
double PlainIncomeTax::personal_allowance(const RatesData& rates) {
  const auto half_of_income_over = [&](const char* limit) {
    return std::floor(std::max(0.0, adjusted_net_income_ - rates.find_figure(limit).value_or(kNoTop)) / 2);
  };
  const double addition = age_addition(rates, client_.age);
  age_addition_lost_ = std::min(addition, half_of_income_over("allowances.age_related_income_limit"));
  const double given = client_.gives_marriage_allowance ? rates.figure("allowances.marriage_allowance_transfer") : 0;
  return std::max(0.0, rates.figure("allowances.personal_allowance") + addition - age_addition_lost_ - given -
                           half_of_income_over("allowances.personal_allowance_income_limit"));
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

double PlainIncomeTax::tax_on_all_but_dividends(const Amounts& taxable) const {
  const double savings_from = taxable[kNonSavings];
  const double dividends_from = savings_from + taxable[kSavings];
  const double lump_sums_from = dividends_from + taxable[kDividends];
  double allowance = savings_allowance_;
  const auto tax_on_savings = [&](double from, double to) {
    const double free_from = std::clamp(starting_limit_, from, to);
    const double free = std::min(allowance, to - free_from);
    allowance -= free;
    return tax_on(savings_, from, free_from) + tax_on(savings_, free_from + free, to);
  };
  double tax = tax_on(non_savings_, 0, savings_from) + tax_on_savings(savings_from, dividends_from);
  tax += tax_on(non_savings_, lump_sums_from, lump_sums_from + taxable[kLumpSums]);
  return tax + tax_on_savings(taxable_, taxable_income());
}

double PlainIncomeTax::tax_on_dividends(const Amounts& taxable, double top) const {
  const double from = taxable[kNonSavings] + taxable[kSavings];
  return tax_on(dividends_, from + dividend_allowance_, std::min(top, from + taxable[kDividends]));
}

double PlainIncomeTax::tax_when_left(const Amounts& taxable) const {
  return tax_on_all_but_dividends(taxable) + tax_on_dividends(taxable, kNoTop) - dividend_credit(taxable);
}

// Only the rates on dividends give parts of a penny.
double PlainIncomeTax::tax_charged(const Amounts& taxable) const {
  double tax = tax_on_all_but_dividends(taxable);
  double bottom = 0;
  for (const Band& band : dividends_) {
    tax += cut_to_pence(tax_on_dividends(taxable, band.top) - tax_on_dividends(taxable, bottom));
    bottom = band.top;
  }
  return tax;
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
