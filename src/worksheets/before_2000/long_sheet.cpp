#include "worksheets/amounts.h"
#include "worksheets/before_2000/steps.h"

namespace quay {
namespace {

using Sheet = WorkingSheetSA154Record;

void copy_savings(const WorkingSheetSA151Record& lines, Sheet& sheet) {
  sheet.partnership_savings = lines.partnership_savings;
  sheet.uk_dividends = lines.uk_dividends;
  sheet.uk_savings = lines.uk_savings;
  sheet.foreign_dividends = lines.foreign_dividends;
  sheet.foreign_savings = lines.foreign_savings;
  sheet.savings_of_trusts = lines.savings_of_trusts;
  sheet.savings_of_estates = lines.savings_of_estates;
  sheet.notional_savings_of_estates = lines.notional_savings_of_estates;
  sheet.trust_savings = lines.trust_savings;
  sheet.savings = lines.savings;
}

void take_slices_from_the_top(const IncomeAndGains& year, Sheet& sheet) {
  sheet.notional_savings = year.notional_savings;
  sheet.other_savings = year.savings;
  sheet.special_income = year.basic_rate_paid + year.all_savings() + year.lump_sums + year.taxed_policy_gains;

  sheet.top_slice = smaller(year.taxed_policy_gains + year.basic_rate_paid, year.taxable_income);
  sheet.below_top_slice = excess(year.taxable_income, sheet.top_slice);
  sheet.taxable_notional_savings = smaller(sheet.below_top_slice, sheet.notional_savings);
  sheet.below_notional_savings = excess(sheet.below_top_slice, sheet.taxable_notional_savings);
  sheet.taxable_other_savings = smaller(sheet.below_notional_savings, sheet.other_savings);
  sheet.below_savings = excess(sheet.below_notional_savings, sheet.taxable_other_savings);
}

void split_income_below_savings(const GatheredYear& year, const ThreeRates& rates, Sheet& sheet) {
  if (is_zero(sheet.below_savings)) return;
  sheet.total_income = year.figures.total_income;
  sheet.ordinary_income = excess(sheet.total_income, sheet.special_income);
  sheet.ordinary_in_lower_band = smaller(smaller(sheet.below_savings, sheet.ordinary_income), rates.lower_band);
  sheet.above_lower_band = excess(sheet.below_savings, sheet.ordinary_in_lower_band);
  sheet.lump_sums = year.kinds.lump_sums;
  sheet.taxable_lump_sums = smaller(sheet.above_lower_band, sheet.lump_sums);
  sheet.ordinary_above_lower_band = excess(sheet.above_lower_band, sheet.taxable_lump_sums);
}

mm_buffer ordinary(const Sheet& sheet) {
  return sheet.ordinary_in_lower_band + sheet.ordinary_above_lower_band;
}

mm_buffer savings(const Sheet& sheet) {
  return sheet.taxable_notional_savings + sheet.taxable_other_savings;
}

void charge_lower_rate(const ThreeRates& rates, Sheet& sheet) {
  sheet.at_lower_rate = savings(sheet) + ordinary(sheet) + sheet.taxable_lump_sums;
  sheet.lower_rate_tax = tax_at(sheet.at_lower_rate, rates.lower);
  sheet.lower_rate_gains_tax = tax_at(sheet.gains, rates.lower);
  sheet.tax_on_top_slice = tax_at(sheet.top_slice, rates.basic);
}

// Savings never bear the basic rate, but use up the lower band before lump sums reach it.
void SplitTopSliceLowerBand(const IncomeAndGains& year, const ThreeRates& rates, Sheet& sheet) {
  const mm_buffer lump_sums_on_band = sheet.taxable_lump_sums + rates.lower_band;
  sheet.before_savings = ordinary(sheet) + year.basic_rate_paid;
  if (is_below(sheet.before_savings, rates.lower_band)) {
    sheet.with_savings = sheet.before_savings + savings(sheet);
    if (is_below(sheet.with_savings, rates.lower_band)) {
      sheet.for_basic_rate = sheet.with_savings_and_lump_sums = sheet.with_savings + sheet.taxable_lump_sums;
    } else {
      sheet.for_basic_rate = sheet.lump_sums_on_band_with_savings = lump_sums_on_band;
    }
  } else {
    sheet.ordinary_and_lump_sums = ordinary(sheet) + sheet.taxable_lump_sums;
    sheet.lump_sums_on_full_band = lump_sums_on_band;
    sheet.for_basic_rate = larger(sheet.ordinary_and_lump_sums, lump_sums_on_band);
  }
  sheet.at_basic_rate = excess(sheet.for_basic_rate, rates.lower_band);
  sheet.basic_rate_tax = tax_at(sheet.at_basic_rate, rates.basic - rates.lower);
}

void SplitGainsLowerBand(const IncomeAndGains& year, const ThreeRates& rates, Sheet& sheet) {
  sheet.income_before_gains =
      excess(sheet.top_slice + ordinary(sheet) + sheet.taxable_lump_sums, year.relieved_at_source());
  if (is_above(sheet.income_before_gains, rates.lower_band)) {
    sheet.basic_rate_gains_tax = sheet.basic_rate_tax_on_all_gains = tax_at(sheet.gains, rates.basic - rates.lower);
    return;
  }
  sheet.income_and_gains = sheet.income_before_gains + sheet.gains;
  sheet.gains_in_lower_band = excess(smaller(sheet.income_and_gains, rates.lower_band), sheet.income_before_gains);
  sheet.gains_above_lower_band = excess(sheet.income_and_gains, rates.lower_band);
  sheet.basic_rate_gains_tax = sheet.basic_rate_tax_on_those_gains =
      tax_at(sheet.gains_above_lower_band, rates.basic - rates.lower);
}

void SplitGainsBasicBand(const IncomeAndGains& year, const ThreeRates& rates, Sheet& sheet) {
  sheet.policy_gains_above_slices = year.policy_gains_above_slices();
  sheet.basic_rate_limit = rates.basic_rate_limit() + year.deficiency_relief;
  const mm_buffer income = year.taxable_income - year.relieved_at_source() - sheet.policy_gains_above_slices;
  if (is_zero(savings(sheet)) && !is_below(sheet.income_before_gains, rates.lower_band)) {
    sheet.limit_used_without_savings = larger(income, rates.lower_band);
    sheet.room_for_gains = sheet.room_without_savings =
        excess(sheet.basic_rate_limit, sheet.limit_used_without_savings);
  } else {
    sheet.gains_to_place = sheet.gains;
    sheet.gains_placed = sheet.gains_in_lower_band;
    sheet.gains_left = sheet.gains_to_place - sheet.gains_placed;
    sheet.limit_used = not_below_zero(income + sheet.gains_placed);
    sheet.room = excess(sheet.basic_rate_limit, sheet.limit_used);
    sheet.room_for_gains =
        smaller(smaller(sheet.gains_left, sheet.room), rates.basic_band + year.deficiency_relief.amount);
  }
  sheet.gains_above_basic_band = excess(sheet.gains, sheet.gains_in_lower_band + sheet.room_for_gains);
}

// Policy gains count by their slices only, and may so leave room in the lower band too. Gains bear the basic rate in
// it.
void ChargeGainsHigherBand(const GatheredYear& year, const ThreeRates& rates, Sheet& sheet) {
  mm_buffer gains = sheet.gains_above_basic_band;
  if (is_positive(year.figures.policy_gains + year.figures.foreign_policy_gains) && is_positive(gains)) {
    sheet.limit_after_slicing = sheet.basic_rate_limit;
    const mm_buffer income = excess(sheet.top_slice + sheet.at_lower_rate,
                                    year.kinds.relieved_at_source() + sheet.policy_gains_above_slices);
    sheet.limit_used_after_slicing = income + sheet.gains_in_lower_band + sheet.room_for_gains;
    sheet.room_after_slicing = excess(sheet.limit_after_slicing, sheet.limit_used_after_slicing);
    gains = sheet.gains_above_room_after_slicing = excess(gains, sheet.room_after_slicing);
  }
  sheet.higher_rate_gains_tax = tax_at(gains, rates.higher - rates.basic);
}

// Savings have borne neither of the two differences in rate yet.
void charge_savings_in_higher_band(const IncomeAndGains& year, const ThreeRates& rates, Sheet& sheet) {
  sheet.taxable_savings = savings(sheet);
  sheet.up_to_top_of_savings = ordinary(sheet) + year.basic_rate_paid + sheet.taxable_savings;
  sheet.limit_for_savings =
      excess(rates.basic_rate_limit() + year.relieved_at_source() + year.deficiency_relief, sheet.gains_in_lower_band);
  sheet.above_limit_for_savings = excess(sheet.up_to_top_of_savings, sheet.limit_for_savings);
  sheet.savings_at_higher_rate = smaller(sheet.taxable_savings, sheet.above_limit_for_savings);
  sheet.tax_on_those_savings = tax_at(sheet.savings_at_higher_rate, rates.basic - rates.lower);
}

void charge_higher_rate(const GatheredYear& year, const ThreeRates& rates, Sheet& sheet) {
  const IncomeAndGains& kinds = year.kinds;
  sheet.for_higher_rate =
      excess(kinds.taxable_income + sheet.gains_in_lower_band, kinds.relieved_at_source() + kinds.deficiency_relief);
  if (is_below(sheet.for_higher_rate + sheet.gains, rates.basic_rate_limit())) return;
  sheet.at_higher_rate = excess(sheet.for_higher_rate, rates.basic_rate_limit());
  sheet.higher_rate_tax = tax_at(sheet.at_higher_rate, rates.higher - rates.basic);
  if (is_positive(sheet.gains)) {
    SplitGainsBasicBand(kinds, rates, sheet);
    ChargeGainsHigherBand(year, rates, sheet);
  }
  if (is_positive(savings(sheet))) charge_savings_in_higher_band(kinds, rates, sheet);
}

}  // namespace

WorkingSheetSA154Record ComputeWorkingSheetSA154(const GatheredYear& year, const ThreeRates& rates,
                                                 const TaxByBandsRecord& by_bands) {
  Sheet sheet;
  copy_savings(year.savings, sheet);
  sheet.gains = year.kinds.gains;
  sheet.liability_of_foreign_trusts = year.liability_of_foreign_trusts;
  take_slices_from_the_top(year.kinds, sheet);
  split_income_below_savings(year, rates, sheet);
  charge_lower_rate(rates, sheet);
  if (is_above(year.kinds.taxable_income + sheet.gains, rates.lower_band)) {
    SplitTopSliceLowerBand(year.kinds, rates, sheet);
    if (is_positive(sheet.gains)) SplitGainsLowerBand(year.kinds, rates, sheet);
    charge_higher_rate(year, rates, sheet);
  }
  sheet.income_tax = sheet.lower_rate_tax + sheet.tax_on_top_slice + sheet.basic_rate_tax + sheet.higher_rate_tax +
                     sheet.tax_on_those_savings;
  sheet.gains_tax = not_below_zero(sheet.lower_rate_gains_tax + sheet.basic_rate_gains_tax +
                                   sheet.higher_rate_gains_tax + sheet.liability_of_foreign_trusts);
  sheet.policy_gain_slices = by_bands.policy_gain_slices;
  sheet.top_slicing_relief = by_bands.top_slicing_relief;
  return sheet;
}

}  // namespace quay
