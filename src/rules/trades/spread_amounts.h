#pragma once

#include <vector>

// Amounts that a change of basis brings, and that are taxed over several years. All in whole pounds.

namespace quay {

// Transition profit is taxed in equal parts until 2028. The client may have more taxed sooner, and the rest is taxed
// when the trade ceases: FA 2022 Sch 1 paras 72, 73.
inline constexpr int kLastYearOfTransitionProfit = 2028;
struct TransitionProfitOfYear {
  double apportioned = 0;
  double accelerated = 0;
  double total() const { return apportioned + accelerated; }
};
TransitionProfitOfYear spread_transition_profit(double untaxed, double extra_elected, int tax_year, bool ceases);

// What of 2024's transition part is spread: no more than the whole basis period made. Para 70.
double transition_profit_to_spread(double standard_part, double transition_part_after_overlap);

struct SpreadAdjustment {
  double total = 0;
  int first_year = 0;
  std::vector<double> taxed_earlier = {};  // year by year

  double taxed_so_far() const;
};

// On leaving the cash basis: an equal part a year, but no more than that part of the profit before capital allowances;
// the tenth year takes the rest. FA 1998 Sch 6 para 4.
inline constexpr int kYearsOfCatchUp = 10;
double catch_up_charge(const SpreadAdjustment& charge, int years, int tax_year, double profit);

// On counting unfinished services as income: a third a year, but no more than a sixth of the profit before capital
// allowances; the sixth year takes the rest. FA 2006 Sch 15 para 2.
inline constexpr int kYearsOfUitf40 = 6;
double uitf_40_adjustment(const SpreadAdjustment& adjustment, int tax_year, double profit);

}  // namespace quay
