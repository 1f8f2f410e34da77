#include "worksheets/payments_due.h"

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/form_year.h"
#include "records/fields/calculation_details.h"
#include "records/fields/main_return.h"
#include "records/main_return.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "taxdata/foreign_tax_relief.h"
#include "worksheets/amounts.h"
#include "worksheets/earlier_years.h"
#include "worksheets/payments_on_account.h"

namespace quay {
namespace {

constexpr double kMostThroughTaxCodeBefore2000 = 1000;

void reduce_income_tax(const PaymentsDueInput& input, const RatesData& rates, TaxDuePaymentsRecord& due) {
  if (GetFacsformYear() >= kFirstYearOfOwnRateForHomeLoans) {
    due.loan_interest_relief = tax_at(main_return_areas().main_return.money(main_return_page::kHomeLoanInterest),
                                      rates.GetMiscellaneous().loan_interest_relief_percent);
  }
  due.foreign_tax_credit = input.foreign_tax_credit;
  due.total_reliefs = input.reliefs + input.tax_credits + due.foreign_tax_credit + due.loan_interest_relief;
  if (input.limit) {
    const mm_buffer limit = input.limit->deducted_from_excluded_income +
                            excess(input.limit->tax_on_the_rest, due.foreign_tax_credit + due.loan_interest_relief);
    due.relief_by_limit = excess(input.income_tax - due.total_reliefs, limit);
    due.total_reliefs += due.relief_by_limit;
  }
  due.tax_after_reliefs =
      larger(input.income_tax - due.total_reliefs, mm_buffer() - input.credit_on_excluded_dividends);
  due.tax_relieved_at_source =
      excess(tax_at(input.paid_after_tax, rates.GetTaxPercents()[kBasicRate]), input.tax_on_them_covered);
  due.income_tax_and_class_4 = due.tax_after_reliefs + due.tax_relieved_at_source + input.class_4;
}

void settle_with_earlier_years(const Record& details, TaxDuePaymentsRecord& due) {
  const int tax_year = current_client().tax_year;
  EarlierYears earlier = read_earlier_years(details);
  if (tax_year < 2000) earlier.reclaimed_now = {};
  due.already_refunded = details.money(calculation_details::kAlreadyRefunded);
  due.earlier_years_underpaid = earlier.underpaid;
  due.earlier_years_overpaid = earlier.overpaid;
  due.reclaimed_now = earlier.reclaimed_now;
  due.tax_reclaimed_now = !is_zero(earlier.reclaimed_now);
  if (GetFacsformYear() >= 1998) note_earlier_years(earlier);
}

void find_balance(const Record& details, TaxDuePaymentsRecord& due) {
  const CurrentClientContext& client = current_client();
  due.payable = due.total_due + due.already_refunded + due.earlier_years_underpaid;
  const PaymentsOnAccount made = GetPaymentsOnAccountMade(client.client_id, client.tax_year);
  const PaymentsOnAccount outstanding = GetPaymentsOnAccountOutstanding(client.client_id, client.tax_year);
  due.paid_on_account = made.first + made.second;
  due.first_outstanding = outstanding.first;
  due.second_outstanding = outstanding.second;
  due.credits = due.earlier_years_overpaid + due.paid_on_account;
  due.balance_payable = excess(due.payable, due.credits);
  due.balance_repayable = excess(due.credits, due.payable);

  const mm_buffer through_tax_code = due.earlier_years_overpaid + due.balance_payable;
  if (is_positive(due.balance_payable) && is_above(kMostThroughTaxCodeBefore2000, through_tax_code) &&
      details.yes(calculation_details::kCollectThroughTaxCode)) {
    due.collected_through_tax_code = through_tax_code;
  }
}

void find_payments_on_account(const PaymentsDueInput& input, TaxDuePaymentsRecord& due) {
  const int form_year = GetFacsformYear();
  due.balance_for_test = due.balance + input.further_liability - due.collected_through_tax_code;
  due.income_tax_for_test = due.tax_after_reliefs;
  if (form_year > 1997) due.income_tax_for_test += input.tax_credits + due.tax_relieved_at_source;
  due.class_4 = input.class_4;
  due.no_payments_on_account = true;
  if (is_above(kLeastForPaymentsOnAccount, due.balance_for_test)) return;

  due.total_tax = due.income_tax_for_test + due.class_4;
  if (form_year == 1997) due.total_tax += input.further_liability;
  due.fifth_of_total_tax = tax_at(due.total_tax, 20);
  if (is_above(due.fifth_of_total_tax, due.balance_for_test)) return;
  due.no_payments_on_account = false;
  due.payment_on_account = tax_at(due.balance_for_test, 50);
}

}  // namespace

TaxDuePaymentsRecord ComputePaymentsDue(const PaymentsDueInput& input) {
  const Record details = read_year_record(calculation_details::kRecord);
  TaxDuePaymentsRecord due;
  reduce_income_tax(input, GetRates(current_client().tax_year), due);
  due.underpayments_in_tax_code = details.money(calculation_details::kEarlierUnderpaymentInCode);
  due.total_liability = due.income_tax_and_class_4 + due.underpayments_in_tax_code;
  due.underpayment_for_later_code = details.money(calculation_details::kUnderpaymentForLaterCode);
  due.total_tax_paid = input.tax_deducted + due.underpayment_for_later_code;
  due.balance = due.total_liability - due.total_tax_paid;
  RoundUpForYear(due.balance);
  if (current_client().tax_year == 2000 && foreign_tax_relief().in_limit_pass()) {
    due.tax_on_excluded_income = foreign_tax_relief().GetNonResidentAmountB();
    due.balance += due.tax_on_excluded_income;
  }
  due.total_due = due.balance + input.gains_tax;
  settle_with_earlier_years(details, due);
  find_balance(details, due);
  find_payments_on_account(input, due);
  const ReducedPayment reduced = ApplyPaymentsOnAccountClaim(due.payment_on_account);
  due.reduction_claimed = reduced.is_claimed;
  due.reduced_payment = reduced.payment;
  return due;
}

}  // namespace quay
