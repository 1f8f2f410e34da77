#include "records/fields/main_return.h"
#include "taxdata/foreign_tax_relief.h"
#include "worksheets/amounts.h"
#include "worksheets/gains_bands.h"
#include "worksheets/steps.h"

namespace quay {

// The form of 2001 had lines of its own for a client with gains on life policies. Here they lie in the fields of the
// later form, in the order of the lines.
void find_bands_for_gains_of_2001(Worksheet& sheet) {
  BandsForGainsResult& lines = sheet.bands_for_gains;
  if (sheet.main_return.integer(main_return_page::kPolicyGainCount) >= 1) {
    const mm_buffer income_with_slices = lines.total_income + lines.gains_above_slices;
    const mm_buffer taxable =
        larger(excess(income_with_slices, sheet.income.gifts_to_charity), sheet.further.deficiency_relief);
    const mm_buffer starting_left = excess(sheet.bands.starting_band, taxable);
    const mm_buffer starting_used = sheet.bands.starting_band - starting_left;
    const mm_buffer bands = sheet.bands.basic_band + starting_used;

    lines.income_with_slices = income_with_slices;
    lines.taxable_income = taxable;
    lines.starting_band = sheet.bands.starting_band;
    lines.basic_band = starting_left;
    lines.both_bands = sheet.bands.basic_band;
    lines.bands_left = starting_used;
    lines.taxable_with_gains = bands;
    lines.starting_band_left = taxable;
    lines.basic_band_left = excess(bands, taxable);
    sheet.gains_tax.starting_band = starting_left;
    sheet.gains_tax.basic_band = lines.basic_band_left;
  } else if (!foreign_tax_relief().in_limit_pass()) {
    lines.line_13 = sheet.bands.lump_sums.starting_band_left;
    lines.line_14 = sheet.bands.policy_gains.in_starting_band;
    lines.line_15 = excess(lines.line_13, lines.line_14);
    lines.line_16 = sheet.bands.lump_sums.basic_band_left;
    lines.line_17 = sheet.bands.policy_gains.in_basic_band;
    lines.line_18 = excess(lines.line_16, lines.line_17);
    sheet.gains_tax.starting_band = lines.line_15;
    sheet.gains_tax.basic_band = lines.line_18;
  }
}

void tax_gains_of_2000(Worksheet& sheet) {
  GainsTax2000Result& gains = sheet.gains_tax_2000;
  gains.gains = gains.chargeable_gains = not_below_zero(sheet.further.gains);
  gains.further_tax = gains.further_tax_due = not_below_zero(sheet.further.further_gains_tax);
  gains.starting_band_left = sheet.bands.dividends.starting_band_left;
  gains.basic_band_left = sheet.bands.dividends.basic_band_left;
  gains.bands_left = gains.starting_band_left + gains.basic_band_left;
  gains.top_slices = sheet.top_slices_above_allowances;
  const mm_buffer bands = sheet.bands.starting_band + sheet.bands.basic_band;
  gains.bands_for_gains = smaller(excess(gains.bands_left, gains.top_slices), bands - sheet.further.deficiency_relief);
  gains.gains_in_bands = smaller(gains.chargeable_gains, gains.bands_for_gains);
  gains.tax_in_bands = sheet.tax(gains.gains_in_bands, kGainsBasicBandRate);
  gains.gains_above_bands = excess(gains.chargeable_gains, gains.gains_in_bands);
  gains.tax_above_bands = sheet.tax(gains.gains_above_bands, kHigherRate);
  gains.tax_on_gains = gains.tax_in_bands + gains.tax_above_bands;
  gains.tax_due = not_below_zero(gains.tax_on_gains + gains.further_tax_due);
}

void write_gains_bands_of_2000(const Worksheet& sheet) {
  const GainsTax2000Result& gains = sheet.gains_tax_2000;
  GainsBandWriter writer;
  if (!is_zero(gains.tax_in_bands)) {
    writer.write("basic rate (capital gains)", sheet.percent(kGainsBasicBandRate), gains.gains_in_bands,
                 gains.tax_in_bands);
  }
  if (!is_zero(gains.tax_above_bands)) {
    writer.write("higher rate (capital gains)", sheet.percent(kHigherRate), gains.gains_above_bands,
                 gains.tax_above_bands);
  }
}

}  // namespace quay
