#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "platform/money/money.h"
#include "rules/rates.h"

// Income tax and capital gains tax of 1997 to 1999, band by band.
//
// Savings income bears the lower rate up to the basic rate limit (ICTA 1988 s1A), and income that is treated as having
// borne basic rate tax never bears the lower rate (s547(5)). Gains may use the lower band before savings do, and then
// bring the basic rate limit down (TCGA 1992 s4(3A) and (3B)).
namespace quay {

struct ThreeRates {
  explicit ThreeRates(const RatesData& rates);

  double basic_rate_limit() const { return lower_band + basic_band; }

  double lower, basic, higher;
  double lower_band, basic_band;
};

struct IncomeAndGains {
  // Before deductions and allowances, in the order in which they fill the bands.
  mm_buffer ordinary;
  mm_buffer basic_rate_paid;   // income of estates, and refunded pension contributions
  mm_buffer savings;           // with dividends
  mm_buffer notional_savings;  // whose tax isn't repaid: scrip dividends and the like
  mm_buffer notional_profits;  // the same within the ordinary income, of an underwriter
  mm_buffer lump_sums;         // with policy gains that bore no tax
  mm_buffer taxed_policy_gains;

  mm_buffer taxable_income;  // before the next two, which were paid after basic rate tax
  mm_buffer pension_payments, vocational_training;
  mm_buffer deficiency_relief;

  mm_buffer policy_gains, policy_gain_slices;  // of all policies
  mm_buffer gains;                             // taxable

  mm_buffer all_savings() const { return savings + notional_savings; }
  mm_buffer relieved_at_source() const { return pension_payments + vocational_training; }
  // Only a policy's slice counts as income when the rate of gains is found (TCGA 1992 s6(3)).
  mm_buffer policy_gains_above_slices() const;
};

inline constexpr double UNLIMITED_BAND = 1.7e308;

struct TaxBandRow {
  struct Adjustment {
    std::string_view reason;
    mm_buffer amount;
  };

  double percent = 0;
  double initial_size = 0, size = 0;
  std::vector<Adjustment> adjustments = {};
  mm_buffer income = {}, gains = {};

  mm_buffer tax_on_income() const;  // cut to pence, like the next
  mm_buffer tax_on_gains() const;
};

using TaxBandTable = std::array<TaxBandRow, 3>;
enum TaxBand : std::size_t { kLowerRateBand, kBasicRateBand, kHigherRateBand };

TaxBandTable fill_tax_bands(const IncomeAndGains& year, const ThreeRates& rates);

// Notional tax counts as paid on no more than deductions and allowances leave: ICTA 1988 s249(4), s547(5). They go to
// such income last. Answers the tax on what they take of it.
mm_buffer notional_tax_not_paid(const IncomeAndGains& year, const ThreeRates& rates);

// ICTA 1988 s550.
mm_buffer CalcTopSlicingReliefOnBands(const IncomeAndGains& year, const TaxBandTable& bands);

}  // namespace quay
