#pragma once

#include <span>
#include <vector>

// Averaging of the profits of farmers and of creators of literary or artistic works: ITTOIA 2005 Part 2 Chapter 16.

namespace quay {

inline constexpr int kShortAveragingPeriod = 2;  // years; s222
inline constexpr int kLongAveragingPeriod = 5;   // s222A

bool may_average_over(int years, int tax_year);

struct AveragedProfits {
  std::vector<double> profits;  // none when they differ too little for a claim
  double average = 0;
  bool has_marginal_relief = false;  // then two profits only move towards their average
};

// `profits` are whole pounds, a loss as nil, and the first is that of the year of the claim.
AveragedProfits average_profits(std::span<const double> profits, int tax_year);

}  // namespace quay
