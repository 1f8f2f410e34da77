#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/box_notes.h"
#include "engine/output/form_year.h"
#include "platform/text/text.h"
#include "records/fields/calculation_details.h"
#include "rules/tax_years.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/earlier_years.h"
#include "worksheets/payments_on_account.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

// As they stood when payments on account began. From 2008 what is printed comes from the box computation.
constexpr double kMostThroughTaxCode = 2000;

void take_over_earlier_years(Worksheet& sheet, const Record& details) {
  PaymentsResult& payments = sheet.payments;
  payments.already_refunded =
      details.money(details.yes(calculation_details::kUsesHmrcsRefund) ? calculation_details::kRefundedByHmrcsFigures
                                                                       : calculation_details::kAlreadyRefunded);
  if (GetFacsformYear() >= kFirstYearOfNewReturn) RoundUpPounds(payments.already_refunded);
  const EarlierYears earlier = read_earlier_years(details);
  payments.earlier_years_underpaid = earlier.underpaid;
  payments.earlier_years_overpaid = earlier.overpaid;
  payments.reclaimed_now = sheet.next_year.reclaimed_now = earlier.reclaimed_now;
  sheet.next_year.tax_reclaimed_now = !is_zero(earlier.reclaimed_now);
  if (GetFacsformYear() < 2002) note_earlier_years(earlier);

  auto& figures = tax_data().IncomeTaxResults;
  figures[IncomeTaxFigure::kAlreadyRefunded] = payments.already_refunded.amount;
  figures[IncomeTaxFigure::kEarlierYearsUnderpaid] = payments.earlier_years_underpaid.amount;
  figures[IncomeTaxFigure::kEarlierYearsOverpaid] = payments.earlier_years_overpaid.amount;
  figures[IncomeTaxFigure::kReclaimedNow] = payments.reclaimed_now.amount;
}

}  // namespace

void work_out_balancing_payment(Worksheet& sheet) {
  const Record details = read_year_record(calculation_details::kRecord);
  PaymentsResult& payments = sheet.payments;
  payments.total_due = sheet.liability.total_due;
  take_over_earlier_years(sheet, details);
  payments.payable = payments.total_due + payments.already_refunded + payments.earlier_years_underpaid;
  const PaymentsOnAccount made = GetPaymentsOnAccountMade(current_client().client_id, sheet.tax_year);
  payments.paid_on_account = made.first + made.second;
  payments.balance = excess(payments.payable, payments.paid_on_account);
  if (details.yes(calculation_details::kCollectThroughTaxCode)) {
    tax_data().IncomeTaxResults[IncomeTaxFigure::kMayUseTaxCode] = 1;
    if (is_above(kMostThroughTaxCode, payments.balance)) payments.collected_through_tax_code = payments.balance;
  }
  payments.credits = payments.earlier_years_overpaid + payments.reclaimed_now + payments.paid_on_account +
                     payments.collected_through_tax_code;
  payments.balancing_payment = payments.payable - payments.credits;
}

// Nothing is due on account when little is owed, or most of the tax was deducted at source.
void work_out_next_year_payments(Worksheet& sheet) {
  NextYearPaymentsResult& next_year = sheet.next_year;
  const LiabilityResult& liability = sheet.liability;
  next_year.balance_for_test = liability.balance - (sheet.payments.collected_through_tax_code + liability.student_loan);
  if (!is_above(kLeastForPaymentsOnAccount, next_year.balance_for_test)) {
    next_year.total_tax = sheet.notional_policy_tax + sheet.tax_paid.notional_tax + liability.dividend_credits +
                          liability.income_tax_and_class_4 + liability.tax_on_excluded_income +
                          sheet.credit_on_annual_payments;
    next_year.fifth_of_total_tax = tax_at(next_year.total_tax, 20);
    if (!is_above(next_year.fifth_of_total_tax, next_year.balance_for_test)) {
      next_year.payment_on_account = tax_at(next_year.balance_for_test, 50);
      next_year.payment_and_refunded_contributions = sheet.refunds_above_allowances + next_year.payment_on_account;
    }
  }
  const PaymentsOnAccount outstanding = GetPaymentsOnAccountOutstanding(current_client().client_id, sheet.tax_year);
  next_year.first_outstanding = outstanding.first;
  next_year.second_outstanding = outstanding.second;
  tax_data().IncomeTaxResults[IncomeTaxFigure::kPaymentsOnAccount] =
      outstanding.first.amount + outstanding.second.amount;

  const ReducedPayment reduced = ApplyPaymentsOnAccountClaim(next_year.payment_on_account);
  next_year.reduction_claimed = reduced.is_claimed;
  next_year.reduced_payment = reduced.payment;
}

}  // namespace quay
