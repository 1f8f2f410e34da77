#include "rules/pension_charges.h"

#include "engine/client/current_client.h"
#include "store/pension_charges.h"
#include "taxdata/tax_data.h"
#include "worksheets/steps.h"

namespace quay {

mm_buffer charge_pension_savings(const Worksheet& sheet) {
  PersonalTax::Data::PensionChargesDA access(current_client().int_ref(), sheet.tax_year);
  if (tax_data().ComputationFileFound || !access.Read()) return {};
  const auto& entered = access.get_Data();
  const ChargedPensionSavings savings{.lump_sums_above_lifetime_allowance = entered.get_Lumpsum_InExcess_ala(),
                                      .pensions_above_lifetime_allowance = entered.get_NonLumpsum_InExcess_ala(),
                                      .tax_paid_by_scheme = entered.get_Admin_Tax_Paid(),
                                      .above_annual_allowance = entered.get_Amt_Saved_InExcess_aa(),
                                      .unauthorised = entered.get_UA_Payment_Nosurch(),
                                      .unauthorised_with_surcharge = entered.get_UA_Payment_Surch(),
                                      .foreign_tax_on_unauthorised = entered.get_UA_Payment_FTaxPaid(),
                                      .refunds_from_abroad = entered.get_OPS_TSS_Refund_Contrib(),
                                      .death_benefits_from_abroad = entered.get_OPS_Tax_Death_Ben(),
                                      .foreign_tax_on_payments_from_abroad = entered.get_Foreign_Tax_Paid()};
  const mm_buffer tax = tax_on_pension_savings(savings, sheet.rates);
  tax_data().result(Result::kPensionCharges) = tax.amount;
  return tax;
}

mm_buffer charge_state_pension_lump_sum(const Worksheet& sheet) {
  const mm_buffer lump_sum = to_pounds(tax_data().Unrecorded.StatePensionLumpSum, kTruncate);
  if (tax_data().ComputationFileFound || is_zero(lump_sum)) return {};
  const double rate = rate_on_state_pension_lump_sum(sheet.income.taxable_income, sheet.bands.starting_band,
                                                     sheet.bands.basic_band, sheet.rates);
  const mm_buffer tax = to_pence(times(lump_sum, rate), kTruncate);
  tax_data().result(Result::kRateOnTheStatePensionLumpSum) = rate;
  tax_data().result(Result::kTaxOnTheStatePensionLumpSum) = tax.amount;
  return tax;
}

}  // namespace quay
