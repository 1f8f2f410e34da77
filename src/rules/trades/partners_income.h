#pragma once

#include <array>

#include "rules/trades/basis_profit.h"

// A firm's untaxed income other than its trade. Each partner's share is a notional business with the basis periods of
// the trade, and with overlap of its own: ITTOIA 2005 s854 to s856. Amounts are whole pounds.

namespace quay {

enum UntaxedKind { kUkSavingsKind, kForeignSavingsKind, kOtherUkKind, kOtherForeignKind, kOffshoreKind, kPropertyKind };
using UntaxedShares = std::array<double, kPropertyKind + 1>;

struct UntaxedAccounts {
  AccountPeriod period;
  UntaxedShares shares = {};
};

struct UntaxedIncome {
  UntaxedShares of_basis_period = {};  // in 2024 of all of it: nothing is spread
  Overlap overlap_used = {};
  Overlap overlap_carried_forward = {};
};
UntaxedIncome untaxed_income_of(const TradeDates& trade, BasisPeriod basis, const std::vector<UntaxedAccounts>& periods,
                                const Overlap& brought_forward);

// A loss of such income waits for later income of its kind.
struct IncomeAfterLosses {
  double taxable = 0;
  double losses_left = 0;
};
IncomeAfterLosses after_earlier_losses(double result, double losses_brought_forward);

// The income of the firm from which that overlap relief comes off, in this order.
struct UntaxedOverlapRelief {
  double other_income = 0;
  double uk_savings = 0;
  double foreign_savings = 0;
  double trade = 0;
  double excess = 0;  // comes off the partner's other income
};
UntaxedOverlapRelief share_out_overlap_relief(double relief, const UntaxedOverlapRelief& income);

}  // namespace quay
