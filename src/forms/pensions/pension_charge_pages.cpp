#include "forms/core/return_print.h"
#include "forms/sections.h"
#include "taxdata/tax_data.h"

namespace quay::forms {
namespace {

enum FirstPageBox { kLumpSum, kOtherExcess, kTaxPaidByScheme, kAnnualExcess, kPayments, kSurcharged, kTaxOnPayments };
enum SecondPageBox { kRefund, kDeathBenefit, kTaxOnThese };

constexpr BoxRow kPage1[] = {
    heading("Benefits above the lifetime allowance"),
    {kLumpSum, "25.1", "Taken as a lump sum"},
    {kOtherExcess, "25.2", "Taken in another way"},
    {kTaxPaidByScheme, "25.3", "Tax on these that the scheme paid"},

    heading("Annual allowance"),
    {kAnnualExcess, "25.4", "Saved above it"},

    heading("Unauthorised payments"),
    {kPayments, "25.5", "Without a surcharge"},
    {kSurcharged, "25.6", "With a surcharge"},
    {kTaxOnPayments, "25.7", "Foreign tax paid on these"},
};

constexpr BoxRow kPage2[] = {
    heading("Lump sums from pension schemes abroad"),
    {kRefund, "25.8", "Contributions paid back after short service"},
    {kDeathBenefit, "25.9", "Taxable death benefits"},
    {kTaxOnThese, "25.10", "Foreign tax paid on these"},
};

constexpr PagePart kChargeParts[] = {{1, ReturnPage::PensionCharges1, kPage1},
                                     {2, ReturnPage::PensionCharges2, kPage2}};

void print_pension_charge_pages(ReturnPrint& print) {
  const auto& charges = tax_data().PensionCharges;
  Form form = print.form();
  Boxes &first = form[ReturnPage::PensionCharges1], &second = form[ReturnPage::PensionCharges2];
  first.money(kLumpSum, charges.get_Lumpsum_InExcess_ala());
  first.money(kOtherExcess, charges.get_NonLumpsum_InExcess_ala());
  first.money(kTaxPaidByScheme, charges.get_Admin_Tax_Paid());
  first.money(kAnnualExcess, charges.get_Amt_Saved_InExcess_aa());
  first.money(kPayments, charges.get_UA_Payment_Nosurch());
  first.money(kSurcharged, charges.get_UA_Payment_Surch());
  first.money(kTaxOnPayments, charges.get_UA_Payment_FTaxPaid());
  second.money(kRefund, charges.get_OPS_TSS_Refund_Contrib());
  second.money(kDeathBenefit, charges.get_OPS_Tax_Death_Ben());
  second.money(kTaxOnThese, charges.get_Foreign_Tax_Paid());
  print.print(form);
}

}  // namespace

const ReturnSection kPensionChargesSection{kPensionPages, kChargeParts, print_pension_charge_pages};

}  // namespace quay::forms
