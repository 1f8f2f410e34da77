#include "forms/trades/page_set.h"
#include "records/fields/self_employment.h"

namespace quay::forms::self_employment {
namespace {

using namespace capital_allowances;

// They stand on page 3 until 2000 and then on page 1, so their entries are clear of both pages' own.
enum AllowanceBox { kFirst = 60, kAllAllowances = 68, kAllCharges, kLast };

constexpr BoxRow kRows[] = {
    grid("Capital allowances", "Allowances|Balancing charges"),
    {kFirst, "3.58 1998:3.61 2001:3.14", "Cars", if_set(kCars)},
    {61, "3.59 1998:3.62 2001:3.15", kBeside, if_set(kChargeOnCars)},
    {62, "3.60 1998:3.63 2001:3.16", "Other plant and machinery", if_set(kPlant)},
    {63, "3.61 1998:3.64 2001:3.17", kBeside, if_set(kChargeOnPlant)},
    {64, "3.62 1998:3.65 2001:3.18", "Agricultural or industrial buildings", if_set(kBuildings)},
    {65, "3.63 1998:3.66 2001:3.19", kBeside, if_set(kChargeOnBuildings)},
    {66, "3.64 1998:3.67 2001:3.20", "Other assets", if_set(kOtherAssets)},
    {67, "3.65 1998:3.68 2001:3.21", kBeside, if_set(kChargeOnOtherAssets)},
    {kAllAllowances, "3.66 1998:3.69 2001:3.22", "Total", kMoney},
    {kAllCharges, "3.67 1998:3.70 2001:3.23", kBeside, kMoney},
    {kLast, "- 2003:3.22A", "Some are enhanced allowances for green technology", kIncludesEnhancedAllowances},
};

void put_allowances(Boxes& boxes, const ShownAccounts& shown) {
  boxes.copy(shown.allowances, kFirst, kLast);
  boxes.money(kAllAllowances, shown.figures.capital_allowances);
  boxes.money(kAllCharges, shown.figures.balancing_charges);
}

}  // namespace

constexpr Rows kAllowancesRows = kRows;

void fill_allowances(Boxes& boxes, const PageSet& set) {
  const SoleTradeYear& year = set.year;
  if (!set.shows_accounts() || (boxes.page() == ReturnPage::SelfEmployment3 && year.periods_excluded)) return;
  if (year.figures.rule != BasisRule::kTransitional) return put_allowances(boxes, set);
  // They belong to the tax year, not to the accounts.
  if (set.is_last) put_allowances(boxes, AggregateAccountPeriods(year.trade, periods_of(year)));
}

}  // namespace quay::forms::self_employment
