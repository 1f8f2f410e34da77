#include <utility>

#include "forms/trades/page_set.h"
#include "records/fields/self_employment.h"
#include "rules/tax_years.h"

namespace quay::forms::self_employment {
namespace {

using namespace trade_accounts;

enum ShortBox { kShortTurnover = 13, kShortExpenses, kShortResult };

constexpr BoxRow kShortAccounts[] = {
    heading("Income and expenses, where the turnover is below £15,000 a year"),
    {kShortTurnover, "3.11 2001:3.24", "Turnover and other income", kMoney},
    {kShortExpenses, "3.12 2001:3.25", "Expenses that are allowed for tax", kMoney},
    {kShortResult, "3.13 2001:3.26", "Net profit or loss", kMoney},
};

enum AccountsBox {
  kWithVat,
  kWithoutVat,
  kSales,
  kGrossProfit = 35,
  kFurtherIncome,
  kAllExpenses,
  kNetProfit,
  kAllDisallowable,
  kAdditions,
  kAllAdditions,
  kDeductions,
  kResult,
  kBalancingCharges,
  kCapitalAllowances,
  kAllDeductions
};

constexpr BoxRow kAccounts[] = {
    heading("Income and expenses, where the turnover is £15,000 a year or more"),
    {kWithVat, "3.14 2001:3.27", "The business is registered for VAT, and the figures include it", kTick},
    {kWithoutVat, "3.15 2001:3.28", "It is registered, and they exclude it", kTick},
    grid("", "Disallowable|Total"),
    {kSales, "3.16 2001:3.29", "Turnover", kMoney, 1},
    {3, "3.17 2001:3.30", "Cost of goods", kDisallowableCostOfGoods},
    {6, "3.33 2001:3.46", kBeside, kCostOfGoods},
    {4, "3.18 2001:3.31", "Subcontractors in construction", kDisallowableSubcontractors},
    {7, "3.34 2001:3.47", kBeside, kSubcontractors},
    {5, "3.19 2001:3.32", "Other direct costs", kDisallowableOtherDirectCosts},
    {8, "3.35 2001:3.48", kBeside, kOtherDirectCosts},
    {kGrossProfit, "3.36 2001:3.49", "Gross profit or loss", kMoney, 1},
    {kFurtherIncome, "3.37 2001:3.50", "Other income", kMoney, 1},
    {9, "3.20 2001:3.33", "Staff", kDisallowableWages},
    {22, "3.38 2001:3.51", kBeside, kWages},
    {10, "3.21 2001:3.34", "Premises", kDisallowablePremises},
    {23, "3.39 2001:3.52", kBeside, kPremises},
    {11, "3.22 2001:3.35", "Repairs", kDisallowableRepairs},
    {24, "3.40 2001:3.53", kBeside, kRepairs},
    {12, "3.23 2001:3.36", "Office and administration", kDisallowableOffice},
    {25, "3.41 2001:3.54", kBeside, kOffice},
    {13, "3.24 2001:3.37", "Motor expenses", kDisallowableMotor},
    {26, "3.42 2001:3.55", kBeside, kMotor},
    {14, "3.25 2001:3.38", "Travel and subsistence", kDisallowableTravel},
    {27, "3.43 2001:3.56", kBeside, kTravel},
    {15, "3.26 2001:3.39", "Advertising and entertainment", kDisallowableAdvertising},
    {28, "3.44 2001:3.57", kBeside, kAdvertising},
    {16, "3.27 2001:3.40", "Legal and professional fees", kDisallowableProfessionalFees},
    {29, "3.45 2001:3.58", kBeside, kProfessionalFees},
    {17, "3.28 2001:3.41", "Bad debts", kDisallowableBadDebts},
    {30, "3.46 2001:3.59", kBeside, kBadDebts},
    {18, "3.29 2001:3.42", "Interest", kDisallowableInterest},
    {31, "3.47 2001:3.60", kBeside, kInterest},
    {19, "3.30 2001:3.43", "Other finance charges", kDisallowableFinanceCharges},
    {32, "3.48 2001:3.61", kBeside, kFinanceCharges},
    {20, "3.31 2001:3.44", "Depreciation, and losses on sales", kDisallowableDepreciation},
    {33, "3.49 2001:3.62", kBeside, kDepreciation},
    {21, "3.32 2001:3.45", "Other expenses", kDisallowableOtherExpenses},
    {34, "3.50 2001:3.63", kBeside, kOtherExpenses},
    {kAllExpenses, "3.51 2001:3.64", "Total of these expenses", kMoney, 1},
    {kNetProfit, "3.52 2001:3.65", "Net profit or loss", kMoney, 1},

    heading("Adjustments for tax"),
    {kAllDisallowable, "3.53 2001:3.66", "Disallowable expenses", kMoney},
    {kAdditions, "3.54 2001:3.67", "Goods for own use, and other additions", kMoney},
    {kBalancingCharges, "- 1998:3.55 2001:3.68", "Balancing charges", kMoney},
    {kAllAdditions, "3.55 1998:3.56 2001:3.69", "Total additions", kMoney},
    {kCapitalAllowances, "- 1998:3.57 2001:3.70", "Capital allowances", kMoney},
    {kDeductions, "3.56 1998:3.58 2001:3.71", "Other deductions", kMoney},
    {kAllDeductions, "- 1998:3.59 2001:3.72", "Total deductions", kMoney},
    {kResult, "3.57 1998:3.60 2001:3.73", "Net profit or loss for tax", kMoney},
};

void FillSEShortTurnoverBoxes(Boxes& boxes, const PageSet& set) {
  const TradeAccounts& figures = set.figures;
  double income = figures.turnover;
  if (set.year.tax_year() > kFirstTaxYear)
    income += figures.balancing_charges + figures.other_income + figures.additions;
  boxes.money(kShortTurnover, income);
  boxes.money(kShortExpenses, income - set.result());
  boxes.money(kShortResult, set.result());
}

void fill_full_accounts(Boxes& boxes, const PageSet& set) {
  Record accounts = set.accounts;
  accounts.add(kAdvertising, accounts.money(kEntertainment));
  accounts.add(kDisallowableAdvertising, accounts.money(kDisallowableEntertainment));
  boxes.copy(accounts);
  boxes.tick(kWithVat, accounts.letter(kExcludesVat) == 'N');
  boxes.tick(kWithoutVat, accounts.yes(kExcludesVat));

  const TradeAccounts& figures = set.figures;
  const double charges = boxes.has(kBalancingCharges) ? figures.balancing_charges : 0;
  const std::pair<AccountsBox, double> amounts[] = {{kSales, figures.turnover},
                                                    {kGrossProfit, figures.gross_profit()},
                                                    {kFurtherIncome, figures.other_income},
                                                    {kAllExpenses, figures.total_expenses},
                                                    {kNetProfit, figures.net_profit()},
                                                    {kAllDisallowable, figures.disallowable},
                                                    {kAdditions, figures.additions},
                                                    {kBalancingCharges, charges},
                                                    {kAllAdditions, figures.disallowable + figures.additions + charges},
                                                    {kCapitalAllowances, figures.capital_allowances},
                                                    {kDeductions, figures.deductions},
                                                    {kAllDeductions, figures.capital_allowances + figures.deductions},
                                                    {kResult, set.result()}};
  for (const auto& [box, amount] : amounts) boxes.money(box, amount);
}

}  // namespace

constexpr Rows kShortAccountsRows = kShortAccounts, kAccountsRows = kAccounts;

void fill_accounts(Form& form, const PageSet& set) {
  if (!set.shows_accounts()) return;
  if (set.figures.has_only_result) {
    warn_about_print("The accounts of " + set.year.trade.name() + " to " + long_date(set.figures.period.end) +
                     " give only their result. The return asks for turnover and expenses.");
  }
  if (set.IsShortTurnover()) return FillSEShortTurnoverBoxes(form[ReturnPage::SelfEmployment1], set);
  fill_full_accounts(form[ReturnPage::SelfEmployment2], set);
}

}  // namespace quay::forms::self_employment
