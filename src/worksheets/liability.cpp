#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "records/fields/calculation_details.h"
#include "records/fields/foreign.h"
#include "records/fields/main_return.h"
#include "records/fields/partnership.h"
#include "records/fields/trusts.h"
#include "taxdata/foreign_tax_relief.h"
#include "worksheets/amounts.h"
#include "worksheets/run_records.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

// Pension payments and gifts were made after basic rate tax. Someone whose tax doesn't cover that owes the rest.
void cover_relief_at_source(Worksheet& sheet) {
  LiabilityResult& liability = sheet.liability;
  liability.tax_relieved_at_source = sheet.tax(sheet.gifts_before_tax, kBasicRate);
  liability.relief_to_cover = excess(liability.tax_relieved_at_source, sheet.gains_tax.tax_due);
  sheet.further.tax_due_on_gifts = excess(liability.relief_to_cover, sheet.tax_after_reductions);
  liability.tax_or_relief_to_cover = larger(liability.relief_to_cover, sheet.tax_after_reductions);
}

// The rate itself and not a hundredth of it: what comes out is the income that bears this tax.
mm_buffer income_that_bears(const Worksheet& sheet, const mm_buffer& tax) {
  mm_buffer income = tax.amount * sheet.percent(kStartingRate);
  RoundUpForYear(income);
  return income;
}

// The client keeps basic rate tax from annual payments, and owes it as far as they come out of untaxed income.
void tax_annual_payments(Worksheet& sheet) {
  const IncomeResult& income = sheet.income;
  const mm_buffer other_deductions = excess(income.deductions, income.annual_payments);
  const mm_buffer payments = smaller(excess(income.total_income, other_deductions), income.annual_payments);
  if (is_above(income.annual_payments, payments)) {
    warn_about_return("Annual payments of " + Mega2Text(income.annual_payments - payments) +
                      " are beyond the income. The tax kept back from them isn't in this computation: it is assessed "
                      "apart (ICTA 1988 s350).");
  }

  const mm_buffer dividends = excess(
      income.dividend_income,
      sheet.main_return.sum({main_return_page::kUnitTrustDividendsGross, main_return_page::kStockDividendsGross}));
  const mm_buffer earned = income.non_savings_income + income.lump_sum_income;
  const mm_buffer against_dividends = excess(excess(income.deductions_and_allowances, earned), income.savings_income);
  const mm_buffer shortfall = excess(sheet.liability.relief_to_cover, sheet.by_band.income_tax);
  const mm_buffer set_off = excess(against_dividends, income_that_bears(sheet, shortfall));
  const mm_buffer out_of_dividends = smaller(payments, smaller(dividends, set_off));

  sheet.credit_on_annual_payments = sheet.tax(out_of_dividends, kStartingRate);
  sheet.liability.tax_on_annual_payments = excess(sheet.tax(payments, kBasicRate), sheet.credit_on_annual_payments);
  sheet.liability.tax_before_credits = sheet.liability.tax_or_relief_to_cover + sheet.liability.tax_on_annual_payments;
}

mm_buffer dividends_with_credit(const Worksheet& sheet) {
  const IncomeResult& income = sheet.income;
  const CForeignTaxReliefManager& tracker = foreign_tax_relief();
  const mm_buffer excluded = tracker.in_limit_pass() ? tracker.GetNonResidentAmountD() : 0;
  const mm_buffer dividends = excess(income.dividend_income, excluded);
  const mm_buffer untaxed = excess(dividends, income.taxable_dividends);
  const Record trusts = read_run_record(trusts_page::layout(), trusts_page::kRecord);
  const mm_buffer without_credit =
      income.foreign_dividends -
      read_run_record(foreign_page::layout(), foreign_page::kRecord).money(foreign_page::kEntityDividends) +
      trusts.sum({trusts_page::kEstateDividends, trusts_page::kNonRepayableLowerRateTo1999});

  const mm_buffer& tax = sheet.tax_year >= 2002 ? sheet.tax_after_reductions : sheet.by_band.income_tax;
  const mm_buffer bears_shortfall = income_that_bears(sheet, excess(sheet.liability.relief_to_cover, tax));
  const mm_buffer untaxed_left = excess(excess(untaxed, without_credit), bears_shortfall);
  const mm_buffer covered_by_allowances = smaller(untaxed_left, income.allowances);
  const mm_buffer with_credit = excess(excess(dividends, without_credit), sheet.tax_paid.notional_dividends);
  const mm_buffer credited =
      excess(excess(with_credit, covered_by_allowances), excess(untaxed_left, covered_by_allowances));
  return credited + lloyds_dividends_with_credit(sheet) + excluded;
}

// Foreign tax credits of less than the tax credit leave less to credit.
mm_buffer dividend_credits(const Worksheet& sheet) {
  mm_buffer credits = sheet.tax(dividends_with_credit(sheet), kStartingRate);
  const auto reduce = [&](const mm_buffer& dividends, const mm_buffer& tax_paid) {
    credits = excess(credits, excess(percent_of(dividends, sheet.percent(kStartingRate)), tax_paid));
  };
  const Record foreign = read_run_record(foreign_page::layout(), foreign_page::kRecord);
  reduce(foreign.money(foreign_page::kEntityDividends), foreign.money(foreign_page::kUkTaxOnEntityDividends));
  for (const Record& partnership : read_run_records(partnership_page::layout(), partnership_page::kRecord)) {
    reduce(
        partnership.money(partnership_page::kDividends) - partnership.money(partnership_page::kForeignTaxOffDividends),
        partnership.money(partnership_page::kDividendTaxCredits));
  }
  return credits;
}

}  // namespace

void work_out_liability(Worksheet& sheet) {
  LiabilityResult& liability = sheet.liability;
  cover_relief_at_source(sheet);
  tax_annual_payments(sheet);
  liability.dividend_credits = dividend_credits(sheet);
  const mm_buffer on_excluded_dividends = credit_on_excluded_dividends(sheet);
  liability.tax_before_credits += on_excluded_dividends;
  const mm_buffer tax_after_credits =
      excess(liability.tax_before_credits, liability.dividend_credits) - on_excluded_dividends;

  const Record details = read_year_record(calculation_details::kRecord);
  liability.income_tax_and_class_4 =
      tax_after_credits + liability.class_4 + charge_pension_savings(sheet) + charge_state_pension_lump_sum(sheet);
  liability.underpayments_in_tax_code = details.money(calculation_details::kEarlierUnderpaymentInCode);
  liability.student_loan = sheet.student_loan;
  liability.total_liability =
      liability.income_tax_and_class_4 + liability.underpayments_in_tax_code + liability.student_loan;
  liability.tax_deducted = sheet.tax_paid.total;
  liability.underpayment_for_later_code = details.money(calculation_details::kUnderpaymentForLaterCode);
  liability.total_tax_paid = liability.tax_deducted + liability.underpayment_for_later_code;
  liability.tax_on_excluded_income = foreign_tax_relief().GetNonResidentAmountB();
  liability.balance = liability.total_liability - liability.total_tax_paid + liability.tax_on_excluded_income;
  liability.gains_tax = sheet.gains_tax.tax_due;
  liability.total_due = liability.balance + liability.gains_tax;
}

}  // namespace quay
