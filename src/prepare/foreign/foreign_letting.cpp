#include "prepare/foreign/foreign_letting.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/foreign/foreign_source.h"
#include "prepare/year_sources.h"
#include "records/fields/foreign_property.h"
#include "rules/property.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

namespace page = foreign_property_page;
using Expense = PropertyExpense;
using PersonalTax::Data::LetProperty;

constexpr std::array kExpenses{page::kRentRatesInsurance, page::kRepairs,  page::kFinanceCharges,
                               page::kProfessionalFees,   page::kServices, page::kOtherExpenses};
constexpr std::array kAdditions{page::kPrivateUse, page::kBalancingCharges};
constexpr std::array kAllowances{
    page::kCapitalAllowances,         page::kEnergySavingAllowance,  page::kWearAndTear,
    page::kZeroEmissionGoodsVehicles, page::kReplacingDomesticItems, page::kStructuresAndBuildings,
    page::kElectricChargePoints,      page::kZeroEmissionCars};
constexpr std::array kOthers{page::kRents, page::kForeignTax, page::kResidentialFinanceCosts};

constexpr std::pair<TextField, TextField> kAddress[] = {{foreign_property::kAddress, page::kAddress},
                                                        {foreign_property::kSecondLine, page::kSecondLine},
                                                        {foreign_property::kThirdLine, page::kThirdLine},
                                                        {foreign_property::kTown, page::kTown},
                                                        {foreign_property::kPostcode, page::kPostcode}};

struct Place {
  Expense category;
  MoneyField field;
  int first_tax_year = 0, last_tax_year = 9999;
};
// clang-format off
constexpr Place kPlaces[] = {
    {Expense::kTenantsCosts, page::kRentRatesInsurance}, {Expense::kInsurance, page::kRentRatesInsurance},
    {Expense::kGroundRent, page::kRentRatesInsurance},
    {Expense::kRepairs, page::kRepairs}, {Expense::kMaintenance, page::kRepairs},
    {Expense::kDecoration, page::kRepairs}, {Expense::kRenewals, page::kRepairs},
    {Expense::kFinanceCosts, page::kFinanceCharges}, {Expense::kResidentialFinanceCosts, page::kFinanceCharges},
    {Expense::kAgentsFees, page::kProfessionalFees}, {Expense::kLegalFees, page::kProfessionalFees},
    {Expense::kAccountancyFees, page::kProfessionalFees}, {Expense::kTravel, page::kProfessionalFees},
    {Expense::kWages, page::kServices}, {Expense::kCleaning, page::kServices},
    {Expense::kGardening, page::kServices}, {Expense::kServices, page::kServices},
    {Expense::kOther, page::kOtherExpenses}, {Expense::kAdvertising, page::kOtherExpenses},
    {Expense::kCapitalAllowances, page::kCapitalAllowances},
    {Expense::kEnergySavingItems, page::kEnergySavingAllowance, 2005, kLastYearOfEnergySaving},
    {Expense::kZeroEmissionGoodsVehicles, page::kZeroEmissionGoodsVehicles, 2017, 2025},
    {Expense::kReplacingDomesticItems, page::kReplacingDomesticItems, kLastYearOfWearAndTear + 1},
    {Expense::kStructuresAndBuildings, page::kStructuresAndBuildings, 2020},
    {Expense::kElectricChargePoints, page::kElectricChargePoints, 2020},
    {Expense::kZeroEmissionCars, page::kZeroEmissionCars, 2022},
};
// clang-format on

std::string country_of(const Record& property, int tax_year) {
  return quay::country_of(property, foreign_property::kCountryCode, foreign_property::kCountryUntil2007, tax_year);
}

void add_expense(ForeignLetting& letting, Expense category, mm_buffer amount, int tax_year) {
  const auto* place = std::ranges::find(kPlaces, category, &Place::category);
  if (place == std::end(kPlaces) || tax_year < place->first_tax_year || tax_year > place->last_tax_year) {
    return letting.left_out.push_back({letting.page.text(page::kAddress), amount});
  }
  if (category == Expense::kResidentialFinanceCosts) {
    const mm_buffer deductible = deductible_finance_costs(amount, tax_year);
    letting.page.add(page::kResidentialFinanceCosts, amount - deductible);
    amount = deductible;
  }
  letting.page.add(place->field, amount);
}

// Answers the costs that a tenant would normally bear.
mm_buffer AddPropertyExpenses(ForeignLetting& letting, const LetProperty& property, int tax_year) {
  using namespace foreign_property_expense;
  mm_buffer tenants_costs;
  for (const Record& row : property.expenses) {
    const auto category = static_cast<Expense>(row.integer(kCategory));
    const mm_buffer amount = times(row.money(kAmount), client_share(property.record));
    if (category == Expense::kTenantsCosts || category == Expense::kWearAndTear) tenants_costs += amount;
    if (category == Expense::kCapitalAllowances && row.yes(kEnhancedAllowance))
      letting.page.set_yes(page::kHasEnhancedAllowances, true);
    add_expense(letting, category, amount, tax_year);
  }
  return tenants_costs;
}

// Answers the rents alone.
mm_buffer AddPropertyIncome(ForeignLetting& letting, const LetProperty& property, bool only_receipts) {
  using namespace foreign_property_income;
  const double share = client_share(property.record);
  mm_buffer rents;
  for (const Record& row : property.income) {
    add_fields(letting.page,
               {{page::kRents, kRent},
                {page::kRents, kOtherIncome},
                {page::kBalancingCharges, kBalancingCharges},
                {page::kForeignTax, kForeignTax}},
               row, share);
    if (!only_receipts) add_fields(letting.page, {{page::kPrivateUse, kPrivateUse}}, row, share);
    letting.uk_tax += times(row.money(kUkTax), share);
    rents += times(row.money(kRent), share);
  }
  return rents;
}

}  // namespace

ForeignLetting& ForeignLetting::operator+=(const ForeignLetting& other) {
  using Fields = std::span<const MoneyField>;
  for (const Fields fields : {Fields(kExpenses), Fields(kAdditions), Fields(kAllowances), Fields(kOthers)}) {
    for (const MoneyField field : fields) page.add(field, other.page.money(field));
  }
  if (other.page.yes(page::kHasEnhancedAllowances)) page.set_yes(page::kHasEnhancedAllowances, true);
  uk_tax += other.uk_tax;
  properties.insert(properties.end(), other.properties.begin(), other.properties.end());
  left_out.insert(left_out.end(), other.left_out.begin(), other.left_out.end());
  return *this;
}

void ForeignLetting::total() {
  round_fields(page, {page::kRents}, TruncateForYear);
  round_fields(page, {page::kForeignTax, page::kResidentialFinanceCosts}, RoundUpForYear);
  RoundUpForYear(uk_tax);
  round_fields(page, kExpenses, RoundUpPounds);
  round_fields(page, kAdditions, RoundUpPounds);
  round_fields(page, kAllowances, RoundUpPounds);
  page.set_money(page::kExpenses, page.sum(kExpenses));
  page.set_money(page::kNetIncome, page.money(page::kRents) - page.money(page::kExpenses));
  page.set_money(page::kAdditions, page.sum(kAdditions));
  page.set_money(page::kAllowances, page.sum(kAllowances));
  page.set_money(page::kProfit, not_below_zero(result()));
  page.set_money(page::kLoss, not_below_zero(minus(result())));
}

mm_buffer ForeignLetting::result() const {
  return page.sum({page::kNetIncome, page::kAdditions}) - page.sum({page::kAllowances, page::kPropertyAllowance});
}

ForeignLetting read_foreign_letting(const LetProperty& property, bool only_receipts, int tax_year) {
  ForeignLetting letting;
  letting.properties = {property.record};
  for (const auto& [entered, line] : kAddress) letting.page.set_text(line, property.record.text(entered));
  letting.page.set_text(page::kCountry, country_of(property.record, tax_year));
  letting.page.set_yes(page::kHasEnhancedAllowances, false);
  const mm_buffer rents = AddPropertyIncome(letting, property, only_receipts);
  if (only_receipts) return letting;
  const mm_buffer tenants_costs = AddPropertyExpenses(letting, property, tax_year);
  if (property.record.yes(foreign_property::kClaimsWearAndTear) && tax_year <= kLastYearOfWearAndTear) {
    letting.page.set_money(page::kWearAndTear, wear_and_tear_allowance(rents, tenants_costs));
  }
  return letting;
}

std::vector<std::string> address_of_foreign_property(const Record& property, int tax_year) {
  std::vector<std::string> lines;
  for (const auto& [entered, line] : kAddress) lines.push_back(property.text(entered));
  lines.push_back(country_of(property, tax_year));
  std::erase(lines, "");
  return lines;
}

}  // namespace quay
