#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "rules/tax_years.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/gains_bands.h"
#include "worksheets/steps.h"
#include "worksheets/worksheets.h"

namespace quay {
namespace {

mm_buffer tax_in_band(const mm_buffer& gains, double percent) {
  mm_buffer tax = percent_of(gains, percent);
  TruncatePence(tax);
  return tax;
}

void write_bands_until_2007(const GainsTaxResult& gains, const RatesData& rates) {
  const auto& percents = rates.GetTaxPercents();
  GainsBandWriter writer;
  const auto write = [&](const char* name, TaxPercentEntry rate, const mm_buffer& in_band, const mm_buffer& tax) {
    if (!is_zero(tax)) writer.write(name, percents[rate], in_band, tax);
  };
  write("start rate (capital gains)", kStartingRate, gains.in_starting_band, gains.starting_band_tax);
  write("basic rate (capital gains)", kGainsBasicBandRate, gains.in_basic_band, gains.basic_band_tax);
  write("higher rate (capital gains)", kHigherRate, gains.in_higher_band, gains.higher_band_tax);
}

// Gains that the box computation found in a band, with the rate of each kind.
struct BandPart {
  Result gains;
  TaxPercentEntry rate;
};
struct GainsBand {
  const char* name;
  int first_form_year, last_form_year;
  std::vector<BandPart> parts;
};
constexpr int kAlways = 9999;
const GainsBand kGainsBands[] = {
    {"start rate (capital gains)", 2008, 2010, {{Result::kGainsOnBusinessDisposals, kStartingRate}}},
    {"start rate (capital gains)", 2011, kAlways, {{Result::kGainsOnBusinessDisposals, kGainsBusinessDisposalRate}}},
    {"basic rate (capital gains)", 2008, kAlways, {{Result::kOtherGainsInTheBand, kGainsBasicBandRate}}},
    {"basic cgt res prop and carried int rate",
     2017,
     2025,
     {{Result::kGainsOnHomesInTheBand, kGainsHomesBasicBandRate},
      {Result::kLaterGainsInTheBand, kGainsHomesBasicBandRate},
      {Result::kCarriedInterestInTheBand, kCarriedInterestBasicBandRate}}},
    // A band has one rate, and that of carried interest is no longer the one of homes.
    {"basic cgt residential property rate",
     2026,
     kAlways,
     {{Result::kGainsOnHomesInTheBand, kGainsHomesBasicBandRate}}},
    {"basic cgt carried interest rate",
     2026,
     kAlways,
     {{Result::kCarriedInterestInTheBand, kCarriedInterestBasicBandRate}}},
    {"higher rate (capital gains)", 2008, 2009, {{Result::kOtherGainsAboveTheBand, kHigherRate}}},
    {"higher rate (capital gains)", 2010, kAlways, {{Result::kOtherGainsAboveTheBand, kGainsHigherRate}}},
    {"higher cgt residential property rate",
     2017,
     kAlways,
     {{Result::kGainsOnHomesAboveTheBand, kGainsHomesHigherRate},
      {Result::kLaterGainsAboveTheBand, kGainsHomesHigherRate}}},
    {"higher cgt carried interest rate",
     2025,
     kAlways,
     {{Result::kCarriedInterestAboveTheBand, kCarriedInterestHigherRate}}},
};

void write_bands_from_2008(int form_year, const RatesData& rates) {
  const auto& percents = rates.GetTaxPercents();
  GainsBandWriter writer;
  for (const GainsBand& band : kGainsBands) {
    if (form_year < band.first_form_year || form_year > band.last_form_year) continue;
    mm_buffer gains, tax;
    bool any = false;
    for (const BandPart& part : band.parts) {
      const mm_buffer in_band = result_figure(part.gains);
      any = any || !is_zero(in_band);
      gains += in_band;
      tax += tax_in_band(in_band, percents[part.rate]);
    }
    if (any) writer.write(band.name, percents[band.parts.front().rate], gains, tax);
  }
}

}  // namespace

void find_bands_for_gains(Worksheet& sheet) {
  BandsForGainsResult& lines = sheet.bands_for_gains;
  lines.total_income = sheet.income.total_income;
  lines.gains_above_slices = excess(sheet.policy_gains, sheet.further.policy_gain_slices);
  lines.income_with_slices = excess(lines.total_income, lines.gains_above_slices);
  lines.deductions_and_allowances = sheet.income.deductions_and_allowances;
  if (foreign_tax_relief().in_limit_pass()) lines.deductions_and_allowances -= sheet.income.excluded_income;
  // A policy's deficiency comes off this income, and leaves gains no more room than that.
  lines.taxable_income =
      larger(excess(lines.income_with_slices, lines.deductions_and_allowances), sheet.further.deficiency_relief);
  lines.starting_band = sheet.bands.starting_band;
  lines.basic_band = sheet.bands.basic_band;
  lines.both_bands = lines.starting_band + lines.basic_band;
  lines.bands_left = excess(lines.both_bands, lines.taxable_income);
  lines.taxable_with_gains = excess(lines.total_income, lines.deductions_and_allowances);
  lines.starting_band_left = excess(lines.starting_band, lines.taxable_with_gains);
  lines.basic_band_left = excess(lines.bands_left, lines.starting_band_left);
  sheet.gains_tax.starting_band = lines.starting_band_left;
  sheet.gains_tax.basic_band = lines.basic_band_left;
}

void tax_gains(Worksheet& sheet) {
  GainsTaxResult& gains = sheet.gains_tax;
  gains.gains = sheet.further.gains;
  gains.in_starting_band = smaller(gains.gains, gains.starting_band);
  gains.above_starting_band = gains.gains - gains.in_starting_band;
  gains.in_basic_band = smaller(gains.basic_band, gains.above_starting_band);
  gains.in_both_bands = gains.in_starting_band + gains.in_basic_band;
  gains.in_higher_band = excess(gains.gains, gains.in_both_bands);
  gains.starting_band_tax = tax_in_band(gains.in_starting_band, sheet.percent(kStartingRate));
  gains.basic_band_tax = tax_in_band(gains.in_basic_band, sheet.percent(kGainsBasicBandRate));
  gains.higher_band_tax = tax_in_band(gains.in_higher_band, sheet.percent(kHigherRate));
  gains.tax_on_gains = gains.starting_band_tax + gains.basic_band_tax + gains.higher_band_tax;
  gains.further_tax = sheet.further.further_gains_tax;
  gains.tax_due = not_below_zero(gains.tax_on_gains + gains.further_tax);
}

void ComputeCgtRateBands(const GainsTaxResult& gains) {
  const int form_year = GetFacsformYear();
  const RatesData rates = GetRates(current_client().tax_year);
  if (form_year < kFirstYearOfNewReturn) {
    write_bands_until_2007(gains, rates);
  } else {
    write_bands_from_2008(form_year, rates);
  }
}

}  // namespace quay
