#include "rules/property.h"

#include <algorithm>

#include "rules/rates.h"
#include "rules/tax_years.h"

namespace quay {

mm_buffer taxable_lease_premium(const mm_buffer& premium, int years_of_lease) {
  constexpr int kLongestShortLease = 50, kPercentEachYear = 2;
  if (years_of_lease > kLongestShortLease) return {};
  return percent_of(premium, 100 - kPercentEachYear * (std::max(years_of_lease, 1) - 1));
}

mm_buffer wear_and_tear_allowance(const mm_buffer& rent, const mm_buffer& tenants_costs) {
  constexpr double kPercent = 10;
  return percent_of(excess(rent, tenants_costs), kPercent);
}

mm_buffer deductible_finance_costs(const mm_buffer& residential_costs, int tax_year) {
  if (tax_year < kFirstYearOfRestrictedFinanceCosts) return residential_costs;
  if (!HasRates(tax_year)) return {};
  return percent_of(residential_costs,
                    GetRates(tax_year).figure("property.residential_finance_costs_deductible_percent"));
}

PropertyLosses set_off_property_losses(const mm_buffer& result, const mm_buffer& brought_forward,
                                       const mm_buffer& against_income) {
  const mm_buffer profit = not_below_zero(result), loss = excess({}, result), earlier = not_below_zero(brought_forward);
  const mm_buffer used = smaller(profit, earlier);
  return {used, profit - used, loss, earlier - used + excess(loss, against_income)};
}

bool isEEACountryCode(std::string_view country) {
  constexpr std::string_view kCountries[] = {"AUT", "BEL", "BGR", "CYP", "CZE", "DEU", "DNK", "ESP", "EST", "FIN",
                                             "FRA", "GRC", "HRV", "HUN", "IRL", "ISL", "ITA", "LIE", "LTU", "LUX",
                                             "LVA", "MLT", "NLD", "NOR", "POL", "PRT", "ROU", "SVK", "SVN", "SWE"};
  return std::ranges::find(kCountries, country) != std::end(kCountries);
}

}  // namespace quay
