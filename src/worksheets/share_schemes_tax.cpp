#include "records/fields/share_schemes.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/run_records.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

// From 2011 what lies above the additional-rate threshold bears that rate.
mm_buffer tax_at_higher_rates(const Worksheet& sheet, const mm_buffer& amount) {
  const mm_buffer threshold = sheet.percent(kStartingBand) + sheet.percent(kBasicBand) + sheet.percent(kHigherBand);
  const mm_buffer above_threshold = sheet.bands.non_savings.main_income - threshold;
  if (sheet.tax_year < 2011 || !is_positive(above_threshold)) return sheet.tax(amount, kHigherRate);
  const mm_buffer& shares = sheet.income.share_schemes;
  if (!is_above(shares, above_threshold)) return sheet.tax(amount, kAdditionalRate);
  mm_buffer tax = percent_of(shares - above_threshold, sheet.percent(kHigherRate)) +
                  percent_of(above_threshold, sheet.percent(kAdditionalRate));
  RoundUpForYear(tax);
  return tax;
}

}  // namespace

// Income from share schemes is the last of the non-savings income to be taxed. No more is relieved than was paid.
void relieve_share_schemes_tax(Worksheet& sheet) {
  const auto records = read_run_records(share_schemes_page::layout(), share_schemes_page::kRecord);
  if (records.empty()) return;
  const BandSlice& slice = sheet.bands.non_savings;
  const mm_buffer taxable = smaller(sheet.income.share_schemes, slice.main_income);
  const mm_buffer at_higher_rates = smaller(taxable, slice.in_higher_band);
  const mm_buffer below = excess(taxable, at_higher_rates);
  const mm_buffer basic_band = sheet.tax_year < 2009 ? slice.in_basic_band : slice.below_higher_band();
  const mm_buffer at_basic_rate = smaller(below, basic_band);
  const mm_buffer tax = tax_at_higher_rates(sheet, at_higher_rates) + sheet.tax(at_basic_rate, kBasicRate) +
                        sheet.tax(excess(below, at_basic_rate), kStartingRate);
  sheet.allowances.share_schemes_tax = smaller(tax, records.front().money(share_schemes_page::kTaxPaid));
  if (tax_data().ComputationFileFound) {
    tax_data().ShareSchemesRecordCopy.set_money(share_schemes_page::kTaxPaid,
                                                sheet.allowances.share_schemes_tax.amount);
  }
}

}  // namespace quay
