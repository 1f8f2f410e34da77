#pragma once

#include <span>
#include <vector>

#include "forms/core/return_print.h"
#include "store/additional_information.h"
#include "trading/sole_trade_year.h"

// The self-employment pages: four for each accounting period that the year's profit comes from.
namespace quay::forms::self_employment {

// The accounts that one set of pages shows, in whole pounds.
struct ShownAccounts {
  TradeAccounts figures;
  Record details, accounts, allowances, balance_sheet;
};

// Several periods as one, the latest first. The balance sheet is the latest, with the capital that the first began
// with.
ShownAccounts AggregateAccountPeriods(const Trade& trade, std::span<const TradeAccounts> periods);

// Of the basis period and of the time before it that 1997 averages with it, the latest first.
std::vector<TradeAccounts> periods_of(const SoleTradeYear& year);

struct PageSet : ShownAccounts {
  const SoleTradeYear& year;
  PersonalTax::Data::TradesAdditionalInfoData entered;
  bool is_last;  // it goes on to the profit of the tax year

  bool SEFiguresSuppressed() const { return entered.get_AccountsOnLastReturn(); }
  // Until 2003 a trade under special arrangements tells only its taxable profit.
  bool shows_workings() const;
  bool shows_accounts() const { return shows_workings() && !SEFiguresSuppressed(); }
  // Then three boxes stand for the accounts.
  bool IsShortTurnover() const;
  // The return of 1997 keeps capital allowances and balancing charges out of it.
  double result() const;
};

using Rows = std::span<const BoxRow>;
extern const Rows kBusinessRows, kShortAccountsRows, kAccountsRows, kAllowancesRows, kProfitRows, kClass4Rows,
    kBalanceSheetRows;

void fill_business(Boxes& boxes, const PageSet& set);
void fill_accounts(Form& form, const PageSet& set);
void fill_allowances(Boxes& boxes, const PageSet& set);
void fill_profit(Boxes& boxes, const PageSet& set);
void fill_tax_deducted(Boxes& boxes, const PageSet& set);
void fill_balance_sheet(Boxes& boxes, const PageSet& set);

}  // namespace quay::forms::self_employment
