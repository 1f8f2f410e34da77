#include "rules/untaxed_savings.h"

#include <algorithm>
#include <string>

namespace quay {

double untaxed_savings_left(const IncomeWithSavings& income, const RatesData& rates) {
  const auto figure = [&](const char* name) {
    return rates.find_figure(std::string("income_tax.savings.") + name).value_or(0);
  };
  const double allowance = income.personal_allowance,
               allowance_left = std::max(allowance - (income.total - income.savings), 0.0),
               taxed_earnings = std::max(income.earnings - allowance, 0.0);
  const bool has_free_band = figure("starting_rate_percent") == 0;  // from 2016
  const double free_band = has_free_band ? std::max(figure("starting_rate_limit") - taxed_earnings, 0.0) : 0;
  // Who has lost the personal allowance pays the additional rate.
  const double savings_allowance =
      figure(!income.pays_above_basic_rate ? "personal_savings_allowance_basic_rate_taxpayer"
             : allowance > 0               ? "personal_savings_allowance_higher_rate_taxpayer"
                                           : "personal_savings_allowance_additional_rate_taxpayer");
  return allowance_left + free_band + savings_allowance - income.savings;
}

}  // namespace quay
