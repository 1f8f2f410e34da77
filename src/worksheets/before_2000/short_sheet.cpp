#include "worksheets/amounts.h"
#include "worksheets/before_2000/steps.h"

namespace quay {

WorkingSheetSA151Record ComputeWorkingSheetSA151(const GatheredYear& year, const ThreeRates& rates) {
  const mm_buffer& taxable = year.kinds.taxable_income;
  WorkingSheetSA151Record sheet = year.savings;
  sheet.lower_rate_tax = tax_at(taxable, rates.lower);
  if (is_above(taxable, rates.lower_band)) {
    sheet.without_savings = excess(taxable, sheet.savings);
    sheet.at_basic_rate = excess(sheet.without_savings, rates.lower_band);
    sheet.basic_rate_tax = tax_at(sheet.at_basic_rate, rates.basic - rates.lower);

    sheet.for_higher_rate = excess(taxable, year.kinds.relieved_at_source() + year.kinds.deficiency_relief);
    sheet.at_higher_rate = excess(sheet.for_higher_rate, rates.basic_rate_limit());
    sheet.higher_rate_tax = tax_at(sheet.at_higher_rate, rates.higher - rates.basic);
    sheet.savings_at_higher_rate = smaller(sheet.savings, sheet.at_higher_rate);
    sheet.tax_on_those_savings = tax_at(sheet.savings_at_higher_rate, rates.basic - rates.lower);
  }
  sheet.income_tax = sheet.lower_rate_tax + sheet.basic_rate_tax + sheet.higher_rate_tax + sheet.tax_on_those_savings;
  return sheet;
}

}  // namespace quay
