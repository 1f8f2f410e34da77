#include "rules/marriage_allowance.h"

#include <algorithm>
#include <string>

namespace quay {
namespace {

// Scotland has taxed a first part of them less, and a last one more, since 2019.
double tax_on_earnings(double taxed, bool is_scottish, const RatesData& rates) {
  const double basic_rate = rates.GetTaxPercents()[kBasicRate] / 100;
  const auto figure = [&](const char* name) { return rates.figure(std::string("scotland.bands.") + name); };
  const auto starter_rate = rates.find_figure("scotland.bands.starter.rate_percent");
  if (!is_scottish || !starter_rate) return taxed * basic_rate;
  const double first = std::min(taxed, figure("starter.up_to_taxable_income")),
               last = std::max(taxed - figure("basic.up_to_taxable_income"), 0.0);
  return first * *starter_rate / 100 + (taxed - first - last) * basic_rate +
         last * figure("intermediate.rate_percent") / 100;
}

// The allowance goes to earnings first, and then to what bears the highest rate: ITA 2007 s25. In 2016 the credit of
// dividends paid their tax.
double tax_with_allowance(const IncomeWithSavings& income, double allowance, bool is_scottish, const RatesData& rates) {
  const auto figure = [&](const char* name) { return rates.figure(std::string("income_tax.") + name); };
  const auto free_since_2017 = [&](const char* name) {
    return rates.find_figure(std::string("income_tax.") + name).value_or(0);
  };
  const double savings_rate = figure("savings.rate_in_basic_band_percent") / 100,
               free_dividends = free_since_2017("dividends.allowance"),
               dividend_rate = free_dividends == 0 ? 0 : figure("dividends.ordinary_rate_percent") / 100;
  const double earnings = std::max(income.earnings - allowance, 0.0),
               free_savings = std::max(figure("savings.starting_rate_limit") - earnings, 0.0) +
                              free_since_2017("savings.personal_savings_allowance_basic_rate_taxpayer"),
               savings = std::max(income.savings - free_savings, 0.0),
               dividends = std::max(income.total - income.earnings - income.savings - free_dividends, 0.0),
               left = std::max(allowance - income.earnings, 0.0), off_savings = std::min(left, savings);
  return tax_on_earnings(earnings, is_scottish, rates) + (savings - off_savings) * savings_rate +
         std::max(dividends - (left - off_savings), 0.0) * dividend_rate;
}

}  // namespace

double tax_on_allowance_given(const IncomeWithSavings& income, double given, bool is_scottish, const RatesData& rates) {
  return tax_with_allowance(income, income.personal_allowance - given, is_scottish, rates) -
         tax_with_allowance(income, income.personal_allowance, is_scottish, rates);
}

}  // namespace quay
