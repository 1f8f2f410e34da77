#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/output/warnings.h"
#include "rules/trades/trade_year.h"
#include "trading/change_of_basis.h"
#include "trading/trade_accounts.h"

namespace quay {

// One tax year of a sole trade, from the practice's records to the profit that is taxed. A partner's share of a firm's
// trade is taxed as if it were one: ITTOIA 2005 s852.
struct SoleTradeYear {
  Trade trade;
  TradeDates dates;
  BasisPeriod basis;
  std::vector<TradeAccounts> periods = {};
  std::vector<TradeAccounts> relevant_periods = {};
  bool as_partner = false;
  bool periods_excluded = false;  // the others are a partnership's, and so is the year's profit
  bool lacks_accounts = false;    // then there are no figures
  std::vector<Warning> warnings = {};

  Record entered;  // trade_year
  Overlap overlap_brought_forward = {};
  mm_buffer deducted_by_contractors = {};
  mm_buffer other_tax_deducted = {};
  double support_scheme_grant = 0;    // of a partner; a sole trader's is in the accounts
  double foreign_tax_as_expense = 0;  // likewise
  TradeClaims claims = {};

  BasisProfit figures = {};
  ChangeOfBasis change_of_basis = {};
  TradeYear result = {};
  double loss_against_gains = 0;  // among the loss that is used otherwise
  double profit_under_foreign_income_claim = 0;

  int tax_year() const { return basis.tax_year; }
  // From 2025 accounts that run on into the next year are shown there.
  std::span<const TradeAccounts> periods_on_return() const { return std::span(periods).first(figures.deciding + 1); }
};

void warn(SoleTradeYear& year, const std::string& text);  // told when the year is computed for its return

// Reads and works out, but writes nothing and warns nobody, so it serves for any year. None when the year doesn't tax
// the trade, or all its accounts in the basis period are a partnership's.
std::optional<SoleTradeYear> ComputeTradeBasisPeriods(const Trade& trade, int tax_year,
                                                      const PersonalTax::Adjustments* adjustments = nullptr);
// The same for the client's share as a partner, with all accounts. None when the client was alone in all of them.
std::optional<SoleTradeYear> partners_trade_year(const Trade& trade, int tax_year,
                                                 const PersonalTax::Adjustments* adjustments);
// Whichever of the two taxes it.
std::optional<SoleTradeYear> year_of_business(const Trade& trade, int tax_year);
std::vector<SoleTradeYear> sole_trade_years(const PMCO_INT_REF& client, int tax_year,
                                            const PersonalTax::Adjustments* adjustments = nullptr);

// In place of the adjustment that is worked out. With a transition part it is added to that, and 0 says nothing.
std::optional<double> entered_basis_adjustment(const SoleTradeYear& year);

// What of the year's loss relieves earlier ones.
double loss_against_earlier_years(const SoleTradeYear& year);

// A year is on one basis, which the last accounts that end in it tell. What later ones are drawn up on tells nothing of
// it, unless there are no others. Not for a year that lacks accounts.
bool is_on_cash_basis(const SoleTradeYear& year);

// That of one set of accounts on the return. Two sets that claim it share it by their days.
double largest_trading_allowance(const SoleTradeYear& year);

// The allowance takes the place of the expenses of all trades together: ITTOIA 2005 s783AI.
bool claims_allowance_beside_expenses(std::span<const SoleTradeYear> years);

// As far as the year's gains take them: TCGA 1992 s261B.
double trading_losses_against_gains(const PMCO_INT_REF& client, int tax_year);

}  // namespace quay
