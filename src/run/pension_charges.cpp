#include "store/pension_charges.h"

#include <algorithm>

#include "platform/money/money.h"
#include "run/tax_figure.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

void add_payment(PensionPaymentTotals& totals, const PensionPayerPaymentData& payment) {
  totals.set_Amount(totals.get_Amount() + payment.get_Amount());
  totals.set_SurchargeableAmount(totals.get_SurchargeableAmount() + payment.get_SurchargeableAmount());
  totals.set_TaxPaid(totals.get_TaxPaid() + payment.get_TaxPaid());
  totals.set_SecondTaxPaid(totals.get_SecondTaxPaid() + payment.get_SecondTaxPaid());
}

PensionPaymentTotals* totals_of(int payment_type) {
  TaxData& figures = tax_data();
  switch (payment_type) {
    case PensionPayerPaymentData::kAnnualAllowanceExcess:
      return &figures.AnnualAllowanceExcessPayment;
    case PensionPayerPaymentData::kOverseasTransfer:
      return &figures.OverseasPensionTransferPayment;
    case PensionPayerPaymentData::kUnauthorised:
      return &figures.UnauthorisedPayment;
    case PensionPayerPaymentData::kOverseasContributions:
      return &figures.OverseasPensionContributionsPayment;
    default:
      return nullptr;
  }
}

bool pays_annual_allowance_charge(const PensionChargesPayer& payer) {
  return std::ranges::any_of(payer.get_Payments(), [](const PensionPayerPaymentData& payment) {
    return payment.get_Type() == PensionPayerPaymentData::kAnnualAllowanceExcess && is_positive(payment.get_TaxPaid());
  });
}

// The return has room for the charges of all schemes, and for the reference of one: which pays that charge.
void load_payers(const PMCO_INT_REF& client, int tax_year) {
  TaxData& figures = tax_data();
  PensionChargesPayerPaymentsDA access(client, tax_year);
  figures.PensionChargesFlag = true;
  if (!access.Read() || access.get_Payers().empty()) return;
  const std::vector<PensionChargesPayer>& payers = access.get_Payers();
  const auto paying = std::ranges::find_if(payers, pays_annual_allowance_charge);
  figures.PensionChargesPayerParent.set_PayerSchemeReference(
      (paying == payers.end() ? payers.front() : *paying).get_PayerSchemeReference());
  for (const PensionChargesPayer& payer : payers) {
    for (const PensionPayerPaymentData& payment : payer.get_Payments()) {
      if (PensionPaymentTotals* totals = totals_of(payment.get_Type())) add_payment(*totals, payment);
    }
  }
}

// What a year's return doesn't ask for is left out, whatever is stored.
void drop_charges_of_other_years(PensionChargesData& charges, int tax_year) {
  if (tax_year < 2010) {
    charges.set_OPS_Tax_Refund_Contrib({});
    charges.set_Amt_Saved_InExcess_sa({});
  }
  if (tax_year != 2011 && tax_year != 2012) charges.set_Amt_Saved_InExcess_sa_Taxed30Percent({});
  if (tax_year < 2012) {
    charges.set_AA_TaxPaid_Payable_On_Pension_Scheme({});
    charges.set_Pension_Tax_Ref_No({});
  }
  if (tax_year < 2018) {
    charges.set_OPS_Pension_Benefit_Subject_To_OTC({});
    charges.set_OPS_Tax_Paid_On_OTC({});
  }
}

}  // namespace

void load_pension_charges(const PMCO_INT_REF& client, int tax_year) {
  if (tax_year >= 2026) return load_payers(client, tax_year);
  PensionChargesDA access(client, tax_year);
  if (!access.Read()) return;
  PensionChargesData charges = access.get_Data();
  drop_charges_of_other_years(charges, tax_year);
  if (tax_year >= 2008) {
    mm_buffer refund = charges.get_OPS_TSS_Refund_Contrib();
    refund.amount = ttround(refund.amount, 0, kTruncate);
    charges.set_OPS_TSS_Refund_Contrib(refund);
  }
  tax_data().PensionCharges = charges;
  tax_data().PensionChargesFlag = true;
}

}  // namespace quay
