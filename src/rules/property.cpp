#include "rules/property.h"

#include <algorithm>

#include "rules/rates.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

// Above £100,000 every £2 of income take £1 of the personal allowance, too: ITA 2007 s35.
double highest_rate_on_rents(const RatesData& rates) {
  const auto& percents = rates.GetTaxPercents();
  return 1.5 * std::max({rates.figure("income_tax.property.rate_in_higher_band_percent"), percents[kScottishHigherRate],
                         percents[kScottishAdvancedRate]});
}

}  // namespace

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

LettingCosts costs_of_letting(const mm_buffer& receipts, const mm_buffer& expenses,
                              const mm_buffer& residential_finance_costs, int tax_year) {
  const mm_buffer deductible = deductible_finance_costs(residential_finance_costs, tax_year),
                  off_profit = expenses + deductible;
  return {off_profit, smaller(residential_finance_costs - deductible, excess(receipts, off_profit))};
}

double rate_up_to_which_costs_save_more(const LettingCosts& costs, const mm_buffer& exempt, int tax_year) {
  if (!is_above(costs.total(), exempt)) return 0;
  if (!is_below(costs.off_profit, exempt)) return kAnyRate;
  const RatesData rates = GetRates(tax_year);
  const mm_buffer saved = percent_of(costs.off_tax, rates.GetTaxPercents()[kPropertyRate]);
  const double rate = 100 * saved.amount / (exempt - costs.off_profit).amount;
  return rate < highest_rate_on_rents(rates) ? ttround(rate, 0, kRoundUp) : kAnyRate;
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
