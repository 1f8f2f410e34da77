#include "return/supplementary/business_assets.h"

#include <cmath>
#include <limits>
#include <map>
#include <span>

#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "records/fields/self_employment.h"
#include "return/supplementary/amount_rows.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

// One kind of capital allowances, and the tax years whose pages have its box.
struct AllowanceBox {
  MoneyField kind;
  const char *on_full_pages, *on_short_pages;
  int from, until = std::numeric_limits<int>::max();
};
constexpr const char* kOtherAllowances = "OtherCapitalAllowances";

// HMRC calls the main rate the higher one, and the special rate the lower.
constexpr AllowanceBox kAllowanceBoxes[] = {
    {capital_allowances::kAnnualInvestment, "AnnualInvestmentAllowance", "AnnualInvestmentAllowance", 2009},
    {capital_allowances::kMainRatePool, "AnnualAllowancesAtHigherRate", kOtherAllowances, 2008},
    {capital_allowances::kSpecialRatePool, "AnnualAllowancesAtLowerRate", kOtherAllowances, 2009},
    {capital_allowances::kSmallPools, "AnnualAllowancesAtHigherRate", "AllowanceForSmallBalanceOfUnrelievedExpenditure",
     2009},
    {capital_allowances::kRestrictedCars, "RestrictedAllowancesForCars", kOtherAllowances, 2008, 2016},
    {capital_allowances::kAgriculturalBuildings, "BuildingsAllowance", kOtherAllowances, 2008, 2011},
    {capital_allowances::kIndustrialBuildings, "BuildingsAllowance", kOtherAllowances, 2008, 2011},
    {capital_allowances::kRenovatedPremises, "PremisesRenovationAllowance", kOtherAllowances, 2008, 2019},
    {capital_allowances::kZeroEmissionGoodsVehicles, "ZeroEmissionGoodsVehicleAllowance", kOtherAllowances, 2017},
    {capital_allowances::kZeroEmissionCars, "ZeroEmissionCarAllowance", "ZeroEmissionCarAllowance", 2022},
    {capital_allowances::kStructuresAndBuildings, "TheStructuresAndBuildingsAllowance",
     "TheStructuresAndBuildingsAllowance", 2020},
    {capital_allowances::kFreeportStructures, "FreeportAndInvestmentZonesStructuresAndBuildingsAllowance",
     "FreeportAndInvestmentZonesStructuresAndBuildingsAllowance", 2022},
    {capital_allowances::kChargePoints, "ElectricChargePointAllowance", kOtherAllowances, 2020},
    {capital_allowances::kBalancingAllowances, "BalancingAllowancesOnSaleOrCessation", kOtherAllowances, 2008},
};

// In whole pounds that add up to the total, which is rounded by itself.
std::map<std::string, double> allowances_by_box(const Record& entered, double total, int tax_year, bool on_full_pages) {
  std::map<std::string, double> boxes;
  mm_buffer told_apart;
  const auto pounds_told_apart = [&] { return to_pounds(told_apart, kRoundNearest).amount; };
  for (const AllowanceBox& box : kAllowanceBoxes) {
    if (tax_year < box.from || tax_year > box.until) continue;
    const double before = pounds_told_apart();
    told_apart += entered.money(box.kind);
    boxes[on_full_pages ? box.on_full_pages : box.on_short_pages] += pounds_told_apart() - before;
  }
  boxes[kOtherAllowances] += total - pounds_told_apart();
  return boxes;
}

// HMRC's box for other allowances is that of the enhanced ones, which few businesses have.
void warn_of_unknown_kinds(const Record& entered, const Trade& trade, const TradeAccounts& accounts) {
  mm_buffer told_apart = entered.money(capital_allowances::kOtherAssets);
  for (const AllowanceBox& box : kAllowanceBoxes) told_apart += entered.money(box.kind);
  const double unknown = accounts.capital_allowances - to_pounds(told_apart, kRoundNearest).amount;
  if (!is_positive(unknown)) return;
  warn_about_pages(
      strprintf("%s, accounts to %s: £%.0f of the capital allowances stand in the box for enhanced allowances. Say in "
                "\"capital_allowances_on\" of which kinds they are, such as \"annual_investment\" or \"main_rate\", or "
                "that they are \"other\".",
                trade.name().c_str(), long_date(accounts.period.end).c_str(), unknown));
}

struct BalanceSheetBox {
  MoneyField field;
  const char* name;
};
constexpr BalanceSheetBox kAssetBoxes[] = {
    {trade_balance_sheet::kPlantAndVehicles, "EquipmentMachineryVehicles"},
    {trade_balance_sheet::kOtherFixedAssets, "OtherFixedAssets"},
    {trade_balance_sheet::kStock, "StockAndWorkInProgress"},
    {trade_balance_sheet::kDebtors, "TradeDebtors"},
    {trade_balance_sheet::kBank, "BankEtcBalances"},
    {trade_balance_sheet::kCash, "CashInHand"},
    {trade_balance_sheet::kOtherCurrentAssets, "OtherCurrentAssets"},
};
constexpr BalanceSheetBox kLiabilityBoxes[] = {
    {trade_balance_sheet::kCreditors, "TradeCreditors"},
    {trade_balance_sheet::kLoans, "LoansAndOverdrafts"},
    {trade_balance_sheet::kOtherLiabilities, "OtherLiabilities"},
};

double whole_pounds(const Record& sheet, MoneyField field) {
  return to_pounds(sheet.money(field), kRoundNearest).amount;
}

double write_boxes(const EntryGroup& group, std::span<const BalanceSheetBox> boxes, const Record& sheet) {
  double total = 0;
  for (const BalanceSheetBox& box : boxes) {
    group.amount(box.name, whole_pounds(sheet, box.field));
    total += whole_pounds(sheet, box.field);
  }
  return total;
}

}  // namespace

void write_capital_allowances(const EntryGroup& group, const SoleTradeYear& year, const TradeAccounts& accounts,
                              bool on_full_pages) {
  group.amount("TotalBalancingCharges", accounts.balancing_charges);
  if (on_full_pages) group.amount("TotalCapitalAllowances", accounts.capital_allowances);
  if (is_zero(accounts.capital_allowances)) return;
  const Record entered =
      year.trade.read(capital_allowances::layout(), capital_allowances::kRecord, accounts.period.number);
  for (const auto& [box, amount] :
       allowances_by_box(entered, accounts.capital_allowances, year.tax_year(), on_full_pages)) {
    group.amount(box, amount);
  }
  if (on_full_pages) warn_of_unknown_kinds(entered, year.trade, accounts);
}

void write_balance_sheet(const EntryGroup& group, const SoleTradeYear& year, const TradeAccounts& accounts) {
  using namespace trade_balance_sheet;
  const Trade& trade = year.trade;
  const auto sheet = trade.find(layout(), kRecord, accounts.period.number);
  const Record details = trade.read(business_details::layout(), business_details::kRecord, accounts.period.number);
  if (!sheet || details.yes(business_details::kOmitsBalanceSheet) || is_on_cash_basis(year)) return;

  const double assets = write_boxes(group.below("Assets"), kAssetBoxes, *sheet);
  const double net_assets = assets - write_boxes(group.below("Liabilities"), kLiabilityBoxes, *sheet);
  group.below("Assets").amount("TotalBusinessAssets", assets);
  group.amount_or_nil("NetBusinessAssets", net_assets);

  const EntryGroup capital = group.below("CapitalAccount");
  const double at_start = whole_pounds(*sheet, kOpeningCapital), introduced = whole_pounds(*sheet, kCapitalIntroduced);
  const double drawings = whole_pounds(*sheet, kDrawings);
  const double at_end = at_start + accounts.net_profit() + introduced - drawings;
  capital.amount("CapitalAccountBalanceAtStart", at_start);
  capital.amount_or_nil("NetProfitOrLoss", accounts.net_profit());
  capital.amount("CapitalIntroduced", introduced);
  capital.amount("Drawings", drawings);
  capital.amount_or_nil("CapitalAccountBalanceAtEnd", at_end);

  constexpr double kMostByRounding = 10;  // of all boxes together
  if (!is_above(std::abs(net_assets - at_end), kMostByRounding)) return;
  warn_about_pages(
      strprintf("The balance sheet of %s at %s doesn't balance: the net assets are £%.0f, but the capital "
                "account ends at £%.0f.",
                trade.name().c_str(), long_date(accounts.period.end).c_str(), net_assets, at_end));
}

}  // namespace quay
