#pragma once

#include "forms/working_sheets/sheet_lines.h"
#include "worksheets/payments_on_account.h"

// What both working sheets have.
namespace quay::forms::sheet_lines {

using Figures = WorkingSheetFigures;
using Due = TaxDuePaymentsRecord;

inline bool has_first_employment(const SheetFigures& sheet) {
  return IsMegaSet(sheet.figures.first_employment);
}
inline bool has_other_employments(const SheetFigures& sheet) {
  return IsMegaSet(sheet.figures.other_employments);
}
inline mm_buffer first_after_expenses(const SheetFigures& sheet) {
  return excess(sheet.figures.first_employment, sheet.figures.first_employment_expenses);
}
inline mm_buffer others_after_expenses(const SheetFigures& sheet) {
  return excess(sheet.figures.other_employments, sheet.figures.other_employments_expenses);
}
inline mm_buffer lloyds_income(const SheetFigures& sheet) {
  return sheet.figures.lloyds + sheet.figures.lloyds_dividends;
}
inline bool is_limited(const SheetFigures& sheet) {
  return is_positive(sheet.due.relief_by_limit);
}
inline bool owes_enough_for_payments(const SheetFigures& sheet) {
  return !is_below(sheet.due.balance_for_test, kLeastForPaymentsOnAccount);
}
inline bool makes_payments(const SheetFigures& sheet) {
  return !sheet.due.no_payments_on_account;
}

inline constexpr SheetLine kIncomeAndDeductions[] = {
    {"Employments"},
    {"Income of the first", &Figures::first_employment, has_first_employment},
    {"Less its expenses", &Figures::first_employment_expenses, has_first_employment},
    {"The first, after expenses", first_after_expenses, has_first_employment},
    {"Income of the others", &Figures::other_employments, has_other_employments},
    {"Less their expenses", &Figures::other_employments_expenses, has_other_employments},
    {"The others, after expenses", others_after_expenses, has_other_employments},
    {"Income"},
    {"Employments, and as a minister of religion", &Figures::employment},
    {"Share schemes", &Figures::share_schemes},
    {"Self-employment", &Figures::self_employment},
    {"Underwriting at Lloyd's", lloyds_income},
    {"Partnerships", &Figures::partnership},
    {"Land and property", &Figures::property},
    {"Foreign income", &Figures::foreign},
    {"Trusts and estates", &Figures::trusts},
    {"UK savings and dividends", &Figures::savings},
    {"UK pensions and state benefits", &Figures::pensions},
    {"Maintenance, policy gains and refunded contributions", &Figures::maintenance_gains_and_refunds},
    {"Other income", &Figures::other_income},
    {"Total income", &Figures::total_income},
    {"Deductions"},
    {"Pension payments", &Figures::pension_payments},
    {"Vocational training, before tax", &Figures::vocational_training},
    {"Interest on qualifying loans", &Figures::loan_interest},
    {"Maintenance paid", &Figures::maintenance_paid},
    {"Covenants and Gift Aid, before tax", &Figures::covenants_and_gifts},
    {"Losses and post-cessation expenses", &Figures::losses},
    {"Losses at Lloyd's", &Figures::lloyds_losses},
    {"Payments for death benefits", &Figures::death_benefit_payments},
    {"Total deductions", &Figures::deductions},
    {"Income after deductions", &Figures::net_income},
};

inline constexpr SheetLine kReliefAtSource[] = {
    {"Deductions that had basic rate relief when they were paid"},
    {"Pension payments made after tax", &Figures::pensions_relieved_at_source},
    {"Vocational training", &Figures::training_relieved_at_source},
};

inline constexpr SheetLine kAllowances[] = {
    {"Allowances"},
    {"Personal allowance", &Figures::personal_allowance},
    {"Addition for age", &Figures::age_addition},
    {"Blind person's allowance", &Figures::blind_persons_allowance},
    {"Transitional allowance", &Figures::wifes_transitional_allowance},
    {"Blind person's allowance from the spouse", &Figures::blind_persons_allowance_received},
};

inline constexpr SheetLine kTaxableIncome[] = {
    {"Taxable income"},
    {"Income after deductions", &Figures::net_income},
    {"Plus deductions that had basic rate relief", &Figures::relieved_at_source},
    {"Income before allowances", &Figures::income_before_allowances},
    {"Less allowances", &Figures::allowances},
    {"Taxable income", &Figures::taxable_income},
};

inline constexpr SheetLine kRestrictedAllowances[] = {
    {"Allowances that reduce the tax"},
    {"Married couple's allowance", &Figures::married_couples_allowance},
    {"Married couple's allowance from the spouse", &Figures::married_couples_allowance_received},
    {"Additional personal allowance", &Figures::additional_personal_allowance},
    {"Widow's bereavement allowance", &Figures::widows_bereavement_allowance},
    {"Interest on a home loan", &Figures::home_loan_interest, nullptr, kUntil1998},
    {"Maintenance paid", &Figures::maintenance_relieved},
};

// Behind the reliefs that come first on each sheet.
inline constexpr SheetLine kTaxAfterReliefs[] = {
    {"Relief on home loan interest", &Due::loan_interest_relief, nullptr, kFrom1999},
    {"Relief on the allowances that reduce the tax", &Figures::relief_on_allowances},
    {"Notional tax", &Figures::notional_tax},
    {"Foreign tax credit relief", &Due::foreign_tax_credit},
    {"Tax above the limit for non-residents", &Due::relief_by_limit, is_limited},
    {"Total reliefs", &Due::total_reliefs},
    {"Income tax after reliefs", &Due::tax_after_reliefs},
    {"Plus tax kept back from covenants and gifts", &Due::tax_relieved_at_source},
    {"Plus Class 4 National Insurance", &Figures::class_4},
    {"Income tax and Class 4", &Due::income_tax_and_class_4},
    {"Plus unpaid tax of earlier years in this year's code", &Due::underpayments_in_tax_code},
    {"Total liability", &Due::total_liability},
};

inline constexpr SheetLine kTaxPaid[] = {
    {"Tax deducted, and tax credits"},
    {"From employments", &Figures::tax_on_employment},
    {"From self-employment", &Figures::tax_on_self_employment},
    {"From partnerships", &Figures::tax_on_partnership},
    {"From land and property", &Figures::tax_on_property},
    {"From foreign income", &Figures::tax_on_foreign},
    {"From trusts and estates", &Figures::tax_on_trusts},
    {"From UK savings and dividends", &Figures::tax_on_savings},
    {"From UK pensions and state benefits", &Figures::tax_on_pensions},
    {"From other income", &Figures::tax_on_other_income},
    {"Total tax deducted", &Figures::tax_deducted},
    {"Plus tax of this year in a later year's code", &Due::underpayment_for_later_code},
    {"Total tax paid", &Due::total_tax_paid},
};

inline constexpr SheetLine kBalance[] = {
    {"What is to be paid by 31 January"},
    {"Tax already refunded", &Due::already_refunded},
    {"Tax due for earlier years", &Due::earlier_years_underpaid},
    {"Those two, with what is due for the year", &Due::payable},
    {"Tax overpaid for earlier years", &Due::earlier_years_overpaid},
    {"Paid on account", &Due::paid_on_account},
    {"Less those two", &Due::credits},
    {"To pay", &Due::balance_payable},
    {"To be repaid", &Due::balance_repayable},
};

inline constexpr SheetLine kPaymentsOnAccount[] = {
    {"Less what is collected through the tax code", &Due::collected_through_tax_code},
    {"What they are based on", &Due::balance_for_test},
    {"Income tax of the year", &Due::income_tax_for_test, owes_enough_for_payments},
    {"Class 4 of the year", &Due::class_4, owes_enough_for_payments},
    {"Both together", &Due::total_tax, owes_enough_for_payments},
    {"A fifth of that: none are due on less", &Due::fifth_of_total_tax, owes_enough_for_payments},
    {"Each payment on account, before any claim to reduce it", &Due::payment_on_account, makes_payments},
};

}  // namespace quay::forms::sheet_lines
