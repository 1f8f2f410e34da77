#include "engine/client/current_client.h"
#include "records/fields/income_source.h"
#include "records/fields/main_return.h"
#include "records/session_files.h"
#include "rules/foreign_pages.h"
#include "rules/tax_years.h"
#include "worksheets/amounts.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

class BandsLeft {
 public:
  BandsLeft(const mm_buffer& starting_band, const mm_buffer& basic_band)
      : starting_(starting_band), basic_(basic_band) {}

  BandSlice take(const mm_buffer& main_income, const mm_buffer& taxed_beside = {}) {
    const mm_buffer income = main_income + taxed_beside;
    BandSlice slice;
    slice.main_income = main_income;
    slice.in_starting_band = smaller(starting_, income);
    slice.in_basic_band = smaller(basic_, excess(income, slice.in_starting_band));
    slice.in_higher_band = excess(income, slice.below_higher_band());
    slice.starting_band_left = starting_ = excess(starting_, slice.in_starting_band);
    slice.basic_band_left = basic_ = excess(basic_, slice.in_basic_band);
    return slice;
  }

 private:
  mm_buffer starting_, basic_;
};

mm_buffer remitted_dividends() {
  using namespace income_source_page;
  constexpr std::size_t kKindPart = 3;
  mm_buffer total;
  walk_return_records(layout(), current_client().client_id, kRecord, [&](const Key& key, Record& source) {
    if (key[kKindPart] == kForeignSecuritySource && source.integer(kIsDividend)) total += source.money(kTaxable);
    return true;
  });
  return total;
}

// They are the top of the non-savings income.
void give_remitted_dividends_upper_rate(TaxByBandResult& by_band) {
  const mm_buffer dividends = smaller(remitted_dividends(), by_band.non_savings_in_higher_band);
  by_band.non_savings_in_higher_band -= dividends;
  by_band.dividends_in_higher_band += dividends;
}

void add_up_income_by_rate(Worksheet& sheet) {
  TaxByBandResult& by_band = sheet.by_band;
  by_band.at_starting_rate = by_band.non_savings_in_starting_band + by_band.lump_sums_in_starting_band;
  by_band.at_basic_rate = by_band.non_savings_in_basic_band + by_band.lump_sums_in_basic_band;
  by_band.at_higher_rate =
      by_band.non_savings_in_higher_band + by_band.lump_sums_in_higher_band + by_band.policy_gains_in_higher_band;
  by_band.savings_at_starting_rate = by_band.savings_in_starting_band;
  by_band.savings_at_savings_rate = by_band.savings_in_basic_band;
  by_band.savings_at_higher_rate = by_band.savings_in_higher_band;
  by_band.dividends_at_ordinary_rate = by_band.dividends_below_higher_band;
  by_band.dividends_at_upper_rate = by_band.dividends_in_higher_band;
  (sheet.tax_year < 2005 ? by_band.at_basic_rate : by_band.savings_at_savings_rate) +=
      by_band.policy_gains_below_higher_band;
}

void tax_income_by_rate(Worksheet& sheet) {
  using Line = mm_buffer TaxByBandResult::*;
  struct Rate {
    Line income;
    Line tax;
    TaxPercentEntry percent;
  };
  static constexpr Rate kRates[] = {
      {&TaxByBandResult::at_starting_rate, &TaxByBandResult::starting_rate_tax, kStartingRate},
      {&TaxByBandResult::at_basic_rate, &TaxByBandResult::basic_rate_tax, kBasicRate},
      {&TaxByBandResult::at_higher_rate, &TaxByBandResult::higher_rate_tax, kHigherRate},
      {&TaxByBandResult::savings_at_starting_rate, &TaxByBandResult::savings_starting_rate_tax, kStartingRate},
      {&TaxByBandResult::savings_at_savings_rate, &TaxByBandResult::savings_rate_tax, kSavingsRate},
      {&TaxByBandResult::savings_at_higher_rate, &TaxByBandResult::savings_higher_rate_tax, kHigherRate},
      {&TaxByBandResult::dividends_at_ordinary_rate, &TaxByBandResult::dividend_ordinary_rate_tax,
       kDividendOrdinaryRate},
      {&TaxByBandResult::dividends_at_upper_rate, &TaxByBandResult::dividend_upper_rate_tax, kDividendUpperRate},
  };
  TaxByBandResult& by_band = sheet.by_band;
  for (const Rate& rate : kRates) {
    by_band.*rate.tax = sheet.tax(by_band.*rate.income, rate.percent);
    by_band.taxed_income += by_band.*rate.income;
    by_band.income_tax += by_band.*rate.tax;
  }
}

}  // namespace

void spread_over_bands(Worksheet& sheet) {
  const IncomeResult& income = sheet.income;
  BandAllocationArea& bands = sheet.bands;
  bands.starting_band = sheet.percent(kStartingBand);
  bands.basic_band = sheet.percent(kBasicBand) + sheet.further.deficiency_relief + sheet.further.pension_payments +
                     sheet.further.voluntary_pension_contributions + sheet.gifts_before_tax;

  BandsLeft left(bands.starting_band, bands.basic_band);
  bands.non_savings = left.take(income.taxable_non_savings, income.taxable_basic_rate_paid);
  bands.savings = left.take(income.taxable_savings, income.taxable_lower_rate_paid);
  bands.dividends = left.take(income.taxable_dividends);
  bands.lump_sums = left.take(income.taxable_lump_sums);
  bands.policy_gains = left.take(income.taxable_taxed_policy_gains);
}

void tax_bands(Worksheet& sheet) {
  const BandAllocationArea& bands = sheet.bands;
  TaxByBandResult& by_band = sheet.by_band;
  by_band.non_savings_in_starting_band = bands.non_savings.in_starting_band;
  by_band.non_savings_in_basic_band = bands.non_savings.in_basic_band;
  by_band.non_savings_in_higher_band = bands.non_savings.in_higher_band;
  by_band.savings_in_starting_band = bands.savings.in_starting_band;
  by_band.savings_in_basic_band = bands.savings.in_basic_band;
  by_band.savings_in_higher_band = bands.savings.in_higher_band;
  by_band.dividends_below_higher_band = bands.dividends.below_higher_band();
  by_band.dividends_in_higher_band = bands.dividends.in_higher_band;
  by_band.lump_sums_in_starting_band = bands.lump_sums.in_starting_band;
  by_band.lump_sums_in_basic_band = bands.lump_sums.in_basic_band;
  by_band.lump_sums_in_higher_band = bands.lump_sums.in_higher_band;
  by_band.policy_gains_below_higher_band = bands.policy_gains.below_higher_band();
  by_band.policy_gains_in_higher_band = bands.policy_gains.in_higher_band;
  if (remitted_dividends_have_upper_rate(sheet.tax_year) && sheet.tax_year < kFirstYearOfNewReturn) {
    give_remitted_dividends_upper_rate(by_band);
  }
  add_up_income_by_rate(sheet);
  tax_income_by_rate(sheet);
}

// Only what the higher band adds to the tax on the securities can be relieved.
void cap_bonus_securities_relief(Worksheet& sheet) {
  const mm_buffer distributions =
      sheet.main_return.money(main_return_page::kCompanyDividendsGross) + sheet.further.other_distributions;
  const mm_buffer in_higher_band = smaller(sheet.bands.dividends.in_higher_band, distributions);
  mm_buffer added_tax =
      percent_of(in_higher_band, sheet.percent(kDividendUpperRate) - sheet.percent(kDividendOrdinaryRate));
  RoundUpForYear(added_tax);
  mm_buffer& relief = sheet.allowances.bonus_securities_relief;
  relief = smaller(relief, added_tax);
}

// Lump sums and gains taxed on top of other income take the allowances that it left over.
void set_off_top_slices(Worksheet& sheet) {
  const IncomeResult& income = sheet.income;
  const mm_buffer lump_sums = not_below_zero(income.employment_lump_sums);
  const mm_buffer allowances = not_below_zero(income.allowances_after_non_savings);
  const mm_buffer gains = not_below_zero(income.foreign_policy_gains) + not_below_zero(income.policy_gains);
  const mm_buffer set_against_gains = smaller(excess(allowances, lump_sums), gains);

  const mm_buffer refunds = not_below_zero(sheet.further.refunded_pension_contributions);
  const mm_buffer allowances_left = not_below_zero(income.allowances_after_dividends);
  sheet.refunds_above_allowances = excess(refunds, allowances_left);

  const mm_buffer slices_above_allowances =
      excess(not_below_zero(sheet.further.policy_gain_slices), set_against_gains + excess(allowances_left, refunds));
  sheet.top_slices_above_allowances =
      excess(lump_sums, allowances) + sheet.refunds_above_allowances + slices_above_allowances;
}

}  // namespace quay
