#include "rules/trades/partners_income.h"

#include <algorithm>
#include <numeric>

namespace quay {
namespace {

// Of the kinds from `first` to before `end`, taken together.
BasisProfit figures_of_kinds(const TradeDates& trade, const BasisPeriod& basis,
                             const std::vector<UntaxedAccounts>& periods, std::size_t first, std::size_t end,
                             const Overlap& brought_forward = {}) {
  BasisAccounts accounts{{}, {}, brought_forward};
  for (const UntaxedAccounts& each : periods) {
    accounts.periods.push_back(
        {each.period, std::accumulate(each.shares.data() + first, each.shares.data() + end, 0.0)});
  }
  return ComputeBasisPeriodFigures(trade, basis, accounts);
}

// The overlap that the end of the old rules gives leaves savings out.
bool has_transitional_overlap(const BasisPeriod& basis) {
  return basis.tax_year == kYearOfTransitionalBasis + 1 && basis.previous_end < basis.dates.start;
}

}  // namespace

UntaxedIncome untaxed_income_of(const TradeDates& trade, BasisPeriod basis, const std::vector<UntaxedAccounts>& periods,
                                const Overlap& brought_forward) {
  basis.transition_part.reset();
  UntaxedIncome income;
  const std::size_t kinds = income.of_basis_period.size();
  for (std::size_t kind = 0; kind < kinds; ++kind) {
    income.of_basis_period[kind] = figures_of_kinds(trade, basis, periods, kind, kind + 1).apportioned;
  }
  const UntaxedKind first = has_transitional_overlap(basis) ? kOtherUkKind : kUkSavingsKind;
  const BasisProfit all = figures_of_kinds(trade, basis, periods, first, kinds, brought_forward);
  income.overlap_used = all.overlap_used;
  income.overlap_carried_forward = all.overlap_carried_forward;
  return income;
}

IncomeAfterLosses after_earlier_losses(double result, double losses_brought_forward) {
  const double net = result - losses_brought_forward;
  return {std::max(net, 0.0), std::max(-net, 0.0)};
}

UntaxedOverlapRelief share_out_overlap_relief(double relief, const UntaxedOverlapRelief& income) {
  using Relief = UntaxedOverlapRelief;
  Relief given{.excess = relief};
  for (double Relief::*kind : {&Relief::other_income, &Relief::uk_savings, &Relief::foreign_savings, &Relief::trade}) {
    given.*kind = std::clamp(income.*kind, 0.0, given.excess);
    given.excess -= given.*kind;
  }
  return given;
}

}  // namespace quay
