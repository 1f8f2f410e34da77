#include "rules/trades/averaging.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <numeric>

#include "platform/money/money.h"
#include "rules/rates.h"

namespace quay {

bool may_average_over(int years, int tax_year) {
  if (years != kLongAveragingPeriod) return years == kShortAveragingPeriod;
  return GetRates(tax_year).group("averaging").value("farmers_five_year_averaging", false);
}

AveragedProfits average_profits(std::span<const double> profits, int tax_year) {
  const RatesData rates = GetRates(tax_year);
  const double limit = rates.figure("averaging.claim_if_lower_profit_is_below_percent_of_higher") / 100;
  const auto years = static_cast<double>(profits.size());
  const double total = std::accumulate(profits.begin(), profits.end(), 0.0);
  const double latest = profits.front(), earlier = (total - latest) / (years - 1);
  const double lower = std::min(latest, earlier), higher = std::max(latest, earlier);
  const bool has_nil_year = is_positive(total) && !is_positive(std::ranges::min(profits));
  if (!has_nil_year && !is_below(lower, higher * limit)) return {};

  const double average = to_pounds(total / years, kTruncate).amount;
  const auto in_full_up_to = rates.find_figure("averaging.full_averaging_only_up_to_percent_of_higher");
  if (!in_full_up_to || !is_above(lower, higher * *in_full_up_to / 100)) {
    return {std::vector(profits.size(), average), average};
  }
  const double relief = to_pounds(3 * (higher - lower) - higher * limit, kTruncate).amount;  // s223(4)
  const double to_latest = std::copysign(relief, earlier - latest);
  return {{latest + to_latest, earlier - to_latest}, average, true};
}

}  // namespace quay
