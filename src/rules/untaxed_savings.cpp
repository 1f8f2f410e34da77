#include "rules/untaxed_savings.h"

#include <algorithm>
#include <string>

namespace quay {

double untaxed_savings_left(const IncomeWithSavings& income, const RatesData& rates) {
  const auto figure = [&](const char* name) {
    return rates.find_figure(std::string("income_tax.") + name).value_or(0);
  };
  const double allowance = income.personal_allowance,
               allowance_left = std::max(allowance - (income.total - income.savings), 0.0),
               taxed_earnings = std::max(income.earnings - allowance, 0.0);
  const bool has_free_band = figure("savings.starting_rate_percent") == 0;  // from 2016
  const double free_band = has_free_band ? std::max(figure("savings.starting_rate_limit") - taxed_earnings, 0.0) : 0;
  const auto left_with = [&](const char* savings_allowance) {
    return allowance_left + free_band + figure(savings_allowance) - income.savings;
  };
  // The interest itself may reach above a limit, which in Scotland is the same for this.
  const auto left_below = [&](const char* limit, const char* savings_allowance) {
    return std::min(left_with(savings_allowance), figure(limit) + allowance - income.adjusted_net);
  };
  const double untaxed = std::max(
      {left_below("bands.basic.up_to_taxable_income", "savings.personal_savings_allowance_basic_rate_taxpayer"),
       left_below("bands.higher.up_to_taxable_income", "savings.personal_savings_allowance_higher_rate_taxpayer"),
       left_with("savings.personal_savings_allowance_additional_rate_taxpayer")});
  const auto allowance_limit = rates.find_figure("allowances.personal_allowance_income_limit");
  return allowance_limit && allowance > 0 ? std::min(untaxed, *allowance_limit - income.adjusted_net) : untaxed;
}

}  // namespace quay
