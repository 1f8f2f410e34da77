#include "engine/client/current_client.h"
#include "engine/income/life_policy_gains.h"
#include "prepare/foreign/foreign_life_policies.h"
#include "records/fields/main_return.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/steps.h"

namespace quay {

PolicyGains slice_policy_gains(const Worksheet& sheet, bool is_sliced) {
  PolicyGains sum;
  const auto add = [&](const mm_buffer& gain, int years) {
    mm_buffer slice = gain;
    if (is_sliced && years > 1) slice.amount /= years;
    RoundUpForYear(slice);
    sum.gains += gain;
    sum.slices += slice;
  };
  YearItemReader policies(sheet.tax_year, current_client().client_id);
  for (LifePolicyGainItem item; policies.NextYearItem(item);) add(item.gain, item.years);
  for (const ForeignLifePolicyGainLine& line : ReadForeignLifePolicyGains()) add(line.gain, line.years);
  return sum;
}

namespace {

mm_buffer top_of_basic_band(const Worksheet& sheet) {
  return sheet.percent(kStartingBand) + sheet.percent(kBasicBand) + sheet.further.deficiency_relief +
         sheet.further.pension_payments + sheet.further.voluntary_pension_contributions;
}

// Gains aren't sliced while income stays below the higher band.
PolicyGains slice_policy_gains_above(const Worksheet& sheet, const mm_buffer& top_of_basic_band) {
  return slice_policy_gains(sheet, is_above(sheet.income.taxable_income + sheet.further.gains, top_of_basic_band));
}

// Bank interest counts with the tax on it rounded apart from the interest.
mm_buffer income_to_slice(const Worksheet& sheet) {
  const Record& main_return = sheet.main_return;
  const double interest_after_tax = ttround(main_return.amount(main_return_page::kTaxedInterestNet), 0, kTruncate);
  const double interest =
      ttround(interest_after_tax + main_return.amount(main_return_page::kTaxedInterestTax), 0, kTruncate);
  return sheet.income.total_income - main_return.money(main_return_page::kTaxedInterestGross) + interest;
}

}  // namespace

// Lump sums of an employment, lease premiums and gifts to charities are left out: ICTA 1988 s550, ITTOIA 2005 s535.
void CalcTopSlicingRelief(Worksheet& sheet) {
  const mm_buffer not_counted = sheet.income.employment_lump_sums + sheet.further.property_premiums;
  const mm_buffer income = excess(income_to_slice(sheet), not_counted);
  const mm_buffer deductions = excess(sheet.income.deductions_and_allowances, sheet.income.gifts_to_charity);
  const mm_buffer basic_band = top_of_basic_band(sheet);
  const mm_buffer in_higher_band = excess(excess(income, deductions), basic_band);

  const PolicyGains policies = slice_policy_gains_above(sheet, basic_band);
  const mm_buffer income_with_slices = excess(not_below_zero(income + policies.slices - policies.gains), deductions);
  mm_buffer sliced_in_higher_band = excess(income_with_slices, basic_band);
  if (is_positive(policies.slices)) sliced_in_higher_band.amount *= policies.gains.amount / policies.slices.amount;

  sheet.policy_gains = policies.gains;
  sheet.further.policy_gain_slices = policies.slices;
  sheet.bands_for_gains.gains_above_slices = not_counted;
  sheet.bands_for_gains.total_income = income_with_slices;

  const TaxByBandResult& by_band = sheet.by_band;
  const mm_buffer at_higher_rates =
      by_band.at_higher_rate + by_band.savings_at_higher_rate + by_band.dividends_at_upper_rate;
  if (!is_above(in_higher_band, sliced_in_higher_band) || !is_positive(at_higher_rates)) return;
  const mm_buffer tax_saved =
      excess(sheet.tax(in_higher_band, kHigherRate), sheet.tax(sliced_in_higher_band, kHigherRate));
  const mm_buffer basic_rate_tax =
      tax_at(excess(in_higher_band, sliced_in_higher_band), policy_notional_tax_percent(sheet.tax_year));
  sheet.further.top_slicing_relief = excess(tax_saved, basic_rate_tax);
}

void CalcTopSlicingReliefPre2001(Worksheet& sheet) {
  const IncomeResult& income = sheet.income;
  const mm_buffer basic_band = top_of_basic_band(sheet);
  const PolicyGains policies = slice_policy_gains_above(sheet, basic_band);
  sheet.further.policy_gain_slices = policies.slices;

  const mm_buffer taxable =
      excess(income.taxable_income, income.employment_lump_sums + sheet.further.property_premiums);
  const mm_buffer gains = income.foreign_policy_gains + income.policy_gains + income.foreign_policy_gains_taxed +
                          sheet.main_return.money(main_return_page::kTaxedPolicyGains);
  const mm_buffer without_gains = excess(taxable, gains);
  const bool reaches_higher_band = !is_above(basic_band, taxable);
  const bool only_by_gains = is_above(basic_band, without_gains);
  if (!reaches_higher_band || !only_by_gains || !is_positive(policies.slices)) return;

  const auto higher_less_basic_rate = [&](const mm_buffer& amount) {
    return sheet.tax(amount, kHigherRate) - sheet.tax(amount, kBasicRate);
  };
  const mm_buffer with_slices = excess(without_gains + policies.slices, excess(gains, taxable));
  const mm_buffer tax_on_slices = higher_less_basic_rate(excess(with_slices, basic_band));
  mm_buffer slices_in_gains = gains.amount / policies.slices.amount;
  RoundUpForYear(slices_in_gains);
  mm_buffer tax_on_sliced_gains = slices_in_gains.amount * tax_on_slices.amount;
  RoundUpForYear(tax_on_sliced_gains);
  sheet.further.top_slicing_relief =
      excess(not_below_zero(higher_less_basic_rate(excess(taxable, basic_band))), tax_on_sliced_gains);
}

}  // namespace quay
