#pragma once

#include "platform/money/money.h"
#include "rules/rates.h"

namespace quay {

// Pension savings that had too much relief or were taken too early, each kind with the tax that was already paid on it.
struct ChargedPensionSavings {
  mm_buffer lump_sums_above_lifetime_allowance, pensions_above_lifetime_allowance, tax_paid_by_scheme;
  mm_buffer above_annual_allowance;
  mm_buffer unauthorised, unauthorised_with_surcharge, foreign_tax_on_unauthorised;
  mm_buffer refunds_from_abroad, death_benefits_from_abroad, foreign_tax_on_payments_from_abroad;
};

// The charges of their first year, 2007, which has no computation file: FA 2004 s205 to s209, s215, s227. No other
// income matters, and tax paid on one kind never lowers the charge on another.
mm_buffer tax_on_pension_savings(const ChargedPensionSavings& savings, const RatesData& rates);

// A state pension that was put off and paid as a lump sum bears the highest rate of the client's other income, as a
// fraction: F(No.2)A 2005 s7. For 2007 too; the bands are widths.
double rate_on_state_pension_lump_sum(const mm_buffer& taxable_income, const mm_buffer& starting_band,
                                      const mm_buffer& basic_band, const RatesData& rates);

}  // namespace quay
