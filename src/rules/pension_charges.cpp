#include "rules/pension_charges.h"

#include <string>

namespace quay {

mm_buffer tax_on_pension_savings(const ChargedPensionSavings& savings, const RatesData& rates) {
  constexpr double kAnnualAllowancePercent = 40, kUnauthorisedPercent = 40, kSurchargePercent = 15;
  const auto rate = [&](const char* name) { return rates.figure(std::string("pensions.") + name); };
  const auto left_to_pay = [](const mm_buffer& charge, const mm_buffer& paid = {}) {
    return excess(to_pence(charge, kTruncate), paid);
  };

  const mm_buffer lifetime =
      percent_of(savings.lump_sums_above_lifetime_allowance, rate("lifetime_allowance_charge_lump_sum_percent")) +
      percent_of(savings.pensions_above_lifetime_allowance, rate("lifetime_allowance_charge_pension_percent"));
  const mm_buffer unauthorised =
      percent_of(savings.unauthorised, kUnauthorisedPercent) +
      percent_of(savings.unauthorised_with_surcharge, kUnauthorisedPercent + kSurchargePercent);
  const mm_buffer above_limit = excess(savings.refunds_from_abroad, rate("short_service_refund_limit"));
  const mm_buffer from_abroad =
      percent_of(savings.refunds_from_abroad - above_limit, rate("short_service_refund_percent_up_to_limit")) +
      percent_of(above_limit, rate("short_service_refund_percent_above_limit")) +
      percent_of(savings.death_benefits_from_abroad, rate("lump_sum_death_benefit_percent"));

  return left_to_pay(lifetime, savings.tax_paid_by_scheme) +
         left_to_pay(percent_of(savings.above_annual_allowance, kAnnualAllowancePercent)) +
         left_to_pay(unauthorised, savings.foreign_tax_on_unauthorised) +
         left_to_pay(from_abroad, savings.foreign_tax_on_payments_from_abroad);
}

double rate_on_state_pension_lump_sum(const mm_buffer& taxable_income, const mm_buffer& starting_band,
                                      const mm_buffer& basic_band, const RatesData& rates) {
  if (!is_positive(taxable_income)) return 0;
  if (!is_above(taxable_income, starting_band)) return rates.GetTaxPercents()[kStartingRate] / 100;
  return rates.GetTaxPercents()[is_above(taxable_income, starting_band + basic_band) ? kHigherRate : kBasicRate] / 100;
}

}  // namespace quay
