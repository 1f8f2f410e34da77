#pragma once

#include <algorithm>
#include <optional>

#include "rules/trades/basis_profit.h"
#include "trading/trades.h"

namespace quay {

// The accounts of one accounting period of a sole trade, from the turnover down to the result for tax, in whole pounds.
struct TradeAccounts : PeriodAccounts {
  bool were_entered = false;
  double turnover = 0;
  double other_income = 0;
  double direct_costs = 0;
  double total_expenses = 0;
  double disallowable = 0;
  double additions = 0;
  double deductions = 0;

  bool has_one_sum_of_expenses = false;  // that doesn't tell their kinds apart
  bool other_expenses_look_large = false;
  bool accounting_date_changed_for_good = false;
  bool accounting_date_changed_again = false;
  bool keeps_periods_apart = false;
  bool counts_as_twelve_months = false;
  bool asks_for_full_pages = false;  // the client does, or something for which the short ones have no box
  bool wants_pages_despite_allowance = false;
  bool declines_trading_allowance = false;

  // It was entered in place of turnover and expenses, and stands as the additions or the deductions.
  bool has_only_result = false;

  double receipts() const { return turnover + other_income; }
  double costs() const { return direct_costs + total_expenses - disallowable + capital_allowances; }
  // Balancing charges and the like are covered, too.
  double allowance_used() const {
    return std::min(trading_allowance.value_or(0), std::max(receipts(), adjusted_result - net_allowances()));
  }
  double gross_profit() const { return turnover - direct_costs; }
  double net_profit() const { return gross_profit() + other_income - total_expenses; }
};

// The tax year decides which boxes of capital allowances count.
TradeAccounts ComputeAccountPeriodFigures(const Trade& trade, const AccountPeriod& period, int tax_year);

// A partner's share of the firm's accounts, which is for the days on which the client was a partner.
TradeAccounts partners_accounts(const Trade& trade, const TradeDates& dates, const AccountPeriod& period);

inline constexpr int kYearsOfSupportGrants[] = {2021, 2022};
inline bool taxes_support_grants(int tax_year) {
  return std::ranges::count(kYearsOfSupportGrants, tax_year) > 0;
}
double support_scheme_grant_in(const Trade& trade, const AccountPeriod& period, bool as_partner);

}  // namespace quay
