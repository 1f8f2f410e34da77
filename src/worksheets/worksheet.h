#pragma once

#include "platform/money/money.h"
#include "platform/records/record.h"
#include "rules/rates.h"
#include "worksheets/results.h"

namespace quay {

// Income of one kind, spread over the rate bands that the kinds before it left.
struct BandSlice {
  mm_buffer main_income;  // without what is taxed beside it in the same slice
  mm_buffer in_starting_band, in_basic_band, in_higher_band;
  mm_buffer starting_band_left, basic_band_left;  // for the next slice

  mm_buffer below_higher_band() const { return in_starting_band + in_basic_band; }
};

struct BandAllocationArea {
  mm_buffer starting_band;
  mm_buffer basic_band;  // as pension payments and gifts extend it
  BandSlice non_savings, savings, dividends, lump_sums, policy_gains;
};

// A client's tax year while its worksheets are worked out. Each step reads what the steps before it left here.
struct Worksheet {
  explicit Worksheet(int tax_year);  // throws MissingRate for a year without rates

  double percent(TaxPercentEntry entry) const { return rates.GetTaxPercents()[entry]; }
  double allowance(AllowanceEntry entry) const { return rates.GetAllowances()[entry]; }
  mm_buffer tax(const mm_buffer& amount, TaxPercentEntry rate) const;  // rounded up

  const int tax_year;
  const RatesData rates;
  const Record& main_return;

  IncomeResult income;
  AllowancesResult allowances;
  TaxPaidResult tax_paid;
  FurtherFiguresResult further;
  TaxByBandResult by_band;

  // From 2001.
  BandsForGainsResult bands_for_gains;
  GainsTaxResult gains_tax;
  LiabilityResult liability;
  PaymentsResult payments;
  NextYearPaymentsResult next_year;

  // Of 2000.
  GainsTax2000Result gains_tax_2000;
  DividendCredits2000Result dividend_credits_2000;
  TaxDuePaymentsRecord payments_due;

  // Only for later steps.
  mm_buffer gifts_before_tax;  // gifts of money, as they extend the basic rate band
  mm_buffer blind_persons_allowance_given;
  mm_buffer policy_gains;
  BandAllocationArea bands;
  mm_buffer refunds_above_allowances;
  mm_buffer top_slices_above_allowances;
  mm_buffer student_loan;
  mm_buffer notional_policy_tax;
  mm_buffer tax_after_reductions;
  mm_buffer credit_on_annual_payments;
};

}  // namespace quay
