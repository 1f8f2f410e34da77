#include "rules/trades/spread_amounts.h"

#include <algorithm>
#include <numeric>

#include "platform/money/money.h"

namespace quay {
namespace {

double part_of(double amount, int parts) {
  return ttround(amount / parts, 0, kRoundNearest);
}

// No more than the limit until the last year, and nothing after it.
double taxed_in(const SpreadAdjustment& adjustment, int tax_year, int most_years, double limit) {
  const int years_before = tax_year - adjustment.first_year;
  if (years_before < 0 || years_before >= most_years) return 0;
  const double untaxed = std::max(adjustment.total - adjustment.taxed_so_far(), 0.0);
  return years_before == most_years - 1 ? untaxed : std::clamp(limit, 0.0, untaxed);
}

}  // namespace

TransitionProfitOfYear spread_transition_profit(double untaxed, double extra_elected, int tax_year, bool ceases) {
  const int years_left = ceases ? 1 : std::max(kLastYearOfTransitionProfit - tax_year + 1, 1);
  const double apportioned = ttround(untaxed / years_left, 0, kTruncate);
  return {apportioned, ttround(std::min(extra_elected, untaxed - apportioned), 0, kTruncate)};
}

double transition_profit_to_spread(double standard_part, double transition_part_after_overlap) {
  return std::max(std::min(transition_part_after_overlap, standard_part + transition_part_after_overlap), 0.0);
}

double SpreadAdjustment::taxed_so_far() const {
  return std::accumulate(taxed_earlier.begin(), taxed_earlier.end(), 0.0);
}

double catch_up_charge(const SpreadAdjustment& charge, int years, int tax_year, double profit) {
  double to_spread = charge.total;  // grows by what a year fell short of its part
  for (const double taxed : charge.taxed_earlier) to_spread -= taxed - part_of(to_spread, years);
  return taxed_in(charge, tax_year, kYearsOfCatchUp, std::min(part_of(to_spread, years), part_of(profit, years)));
}

double uitf_40_adjustment(const SpreadAdjustment& adjustment, int tax_year, double profit) {
  return taxed_in(adjustment, tax_year, kYearsOfUitf40, std::min(part_of(adjustment.total, 3), part_of(profit, 6)));
}

}  // namespace quay
