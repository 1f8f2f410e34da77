#include "rules/tax_band_table.h"

namespace quay {
namespace {

constexpr std::string_view kPersonalPensions = "Personal pensions", kVocationalTraining = "Vocational training";

// What is left of each kind. Deductions and allowances go where they save most: to ordinary income above the lower
// band, then to lump sums, the rest of the ordinary income, savings, and last to income whose tax isn't repaid.
struct TaxableKinds {
  mm_buffer ordinary, basic_rate_paid, savings, lump_sums, policy_gains;

  mm_buffer top_slice() const { return basic_rate_paid + policy_gains; }
};

TaxableKinds taxable_kinds(const IncomeAndGains& year, const ThreeRates& rates) {
  mm_buffer left = year.taxable_income;
  const auto take = [&](const mm_buffer& most) {
    const mm_buffer taken = not_below_zero(smaller(left, most));
    left -= taken;
    return taken;
  };
  TaxableKinds taxable;
  taxable.policy_gains = take(year.taxed_policy_gains);
  taxable.basic_rate_paid = take(year.basic_rate_paid);
  taxable.savings = take(year.all_savings());
  taxable.ordinary = take(smaller(year.ordinary, rates.lower_band));
  taxable.lump_sums = take(year.lump_sums);
  taxable.ordinary += left;
  return taxable;
}

TaxBandTable BuildTaxBandTable(const ThreeRates& rates) {
  return {{{rates.lower, rates.lower_band, rates.lower_band},
           {rates.basic, rates.basic_band, rates.basic_band},
           {rates.higher, UNLIMITED_BAND, UNLIMITED_BAND}}};
}

void AllocateToTaxBand(TaxBandRow& band, const mm_buffer& amount, std::string_view reason) {
  if (is_zero(amount)) return;
  band.size += amount.amount;
  band.adjustments.push_back({reason, amount});
}

void shift_to_lower_band(TaxBandTable& bands, const mm_buffer& amount, std::string_view reason) {
  AllocateToTaxBand(bands[kLowerRateBand], amount, reason);
  AllocateToTaxBand(bands[kBasicRateBand], minus(amount), reason);
}

// The band is then made to fit: wider for savings above it, narrower for income in it that can't bear its rate.
void fill_lower_band(TaxBandTable& bands, const IncomeAndGains& year, const TaxableKinds& taxable) {
  TaxBandRow& lower = bands[kLowerRateBand];
  const mm_buffer size = lower.initial_size;
  const mm_buffer below_savings = taxable.ordinary + taxable.basic_rate_paid;
  lower.gains =
      smaller(year.gains, excess(size, excess(year.taxable_income - taxable.savings, year.relieved_at_source())));

  const mm_buffer basic_rate_limit = size + bands[kBasicRateBand].size - lower.gains;
  const mm_buffer savings = smaller(taxable.savings, excess(basic_rate_limit, below_savings));
  const mm_buffer lump_sums = smaller(taxable.lump_sums, excess(size, below_savings + taxable.savings));
  lower.income = smaller(taxable.ordinary, size) + savings + lump_sums;

  const mm_buffer used = lower.income + lower.gains, above = excess(used, size);
  shift_to_lower_band(bands, smaller(above, savings), "Dividends/interest");
  // Income that such payments relieve keeps its place in the band, and leaves the same place to gains.
  shift_to_lower_band(bands, excess(above, savings),
                      is_positive(year.pension_payments) ? kPersonalPensions : kVocationalTraining);
  shift_to_lower_band(bands, minus(smaller(taxable.top_slice(), excess(size, used))), "Chargeable events");
}

void fill_upper_bands(TaxBandTable& bands, const IncomeAndGains& year) {
  auto& [lower, basic, higher] = bands;
  const mm_buffer income = excess(year.taxable_income, lower.income);
  basic.income = smaller(income, basic.size);
  higher.income = excess(income, basic.income);

  const mm_buffer relief_without_income = excess(year.relieved_at_source(), year.taxable_income);
  const mm_buffer room = excess(basic.size + year.policy_gains_above_slices(), income + relief_without_income);
  const mm_buffer gains = excess(year.gains, lower.gains);
  basic.gains = smaller(gains, room);
  higher.gains = excess(gains, basic.gains);
}

}  // namespace

ThreeRates::ThreeRates(const RatesData& rates)
    : lower(rates.GetTaxPercents()[kStartingRate]),
      basic(rates.GetTaxPercents()[kBasicRate]),
      higher(rates.GetTaxPercents()[kHigherRate]),
      lower_band(rates.GetTaxPercents()[kStartingBand]),
      basic_band(rates.GetTaxPercents()[kBasicBand]) {}

// Together with a deficiency they leave gains no more room than there is income.
mm_buffer IncomeAndGains::policy_gains_above_slices() const {
  return smaller(excess(policy_gains, policy_gain_slices),
                 excess(taxable_income, relieved_at_source() + deficiency_relief));
}

mm_buffer TaxBandRow::tax_on_income() const {
  return to_pence(percent_of(income, percent), kTruncate);
}

mm_buffer TaxBandRow::tax_on_gains() const {
  return to_pence(percent_of(gains, percent), kTruncate);
}

TaxBandTable fill_tax_bands(const IncomeAndGains& year, const ThreeRates& rates) {
  TaxBandTable bands = BuildTaxBandTable(rates);
  AllocateToTaxBand(bands[kBasicRateBand], year.pension_payments, kPersonalPensions);
  AllocateToTaxBand(bands[kBasicRateBand], year.vocational_training, kVocationalTraining);
  AllocateToTaxBand(bands[kBasicRateBand], year.deficiency_relief, "Corresponding deficiency relief");
  fill_lower_band(bands, year, taxable_kinds(year, rates));
  fill_upper_bands(bands, year);
  return bands;
}

mm_buffer notional_tax_not_paid(const IncomeAndGains& year, const ThreeRates& rates) {
  const TaxableKinds taxable = taxable_kinds(year, rates);
  const mm_buffer savings = smaller(taxable.savings, year.notional_savings);
  const mm_buffer profits = smaller(year.taxable_income - taxable.top_slice() - savings, year.notional_profits);
  const mm_buffer at_basic_rate = year.taxed_policy_gains + year.basic_rate_paid - taxable.top_slice();
  const mm_buffer at_lower_rate = year.notional_savings - savings + year.notional_profits - profits;
  return to_pence(percent_of(at_basic_rate, rates.basic) + percent_of(at_lower_rate, rates.lower), kTruncate);
}

// The room that the gains found below the higher band is there once for each year of the policies.
mm_buffer CalcTopSlicingReliefOnBands(const IncomeAndGains& year, const TaxBandTable& bands) {
  if (!is_positive(year.policy_gain_slices)) return {};
  const TaxBandRow& higher = bands[kHigherRateBand];
  const double further_years = year.policy_gains.amount / year.policy_gain_slices.amount - 1;
  const mm_buffer relieved = smaller(times(excess(year.policy_gains, higher.income), further_years), higher.income);
  return not_below_zero(to_pence(percent_of(relieved, higher.percent - bands[kBasicRateBand].percent), kRoundNearest));
}

}  // namespace quay
