#include "forms/sections.h"
#include "forms/working_sheets/common_lines.h"

namespace quay::forms {
namespace {

using namespace sheet_lines;
using Sheet = WorkingSheetSA151Record;

bool is_above_lower_band(const SheetFigures& sheet) {
  return is_above(sheet.figures.taxable_income, sheet.rates.lower_band);
}
bool is_above_basic_band(const SheetFigures& sheet) {
  return is_above(sheet.sa151.for_higher_rate, sheet.rates.basic_rate_limit());
}
mm_buffer notional_on_partnerships(const SheetFigures& sheet) {
  return sheet.figures.notional_on_partnership + sheet.figures.notional_on_partnership_of_1997;
}
mm_buffer notional_on_income_not_taxed(const SheetFigures& sheet) {
  const Figures& f = sheet.figures;
  return notional_on_partnerships(sheet) + f.notional_on_dividends + f.notional_on_trusts - f.notional_tax;
}
bool has_notional_on_income_not_taxed(const SheetFigures& sheet) {
  return is_positive(notional_on_income_not_taxed(sheet));
}

constexpr SheetLine kTotalAtSource[] = {
    {"Total relieved at source", &Figures::relieved_at_source, nullptr, kUntil1998}};

constexpr SheetLine kSavings[] = {
    {"Total allowances", &Figures::allowances, nullptr, kUntil1998},
    {"Savings income"},
    {"Of partnerships", &Sheet::partnership_savings},
    {"From the UK", &Sheet::uk_savings},
    {"From abroad", &Sheet::foreign_savings},
    {"Of trusts and estates", &Sheet::trust_savings},
    {"Total savings income", &Sheet::savings, nullptr, kUntil1998},
};

constexpr SheetLine kNotionalTax[] = {
    {"Notional tax, which isn't repaid"},
    {"On income of partnerships", notional_on_partnerships},
    {"On scrip dividends and the like", &Figures::notional_on_dividends},
    {"On income of estates", &Figures::notional_on_trusts},
    {"Less that on income which deductions and allowances cover", notional_on_income_not_taxed,
     has_notional_on_income_not_taxed},
    {"Total notional tax", &Figures::notional_tax, nullptr, kUntil1998},
};

constexpr SheetLine kTax[] = {
    {"Income tax"},
    {"Tax on all of it at the lower rate", &Sheet::lower_rate_tax},
    {"Savings income", &Sheet::savings, is_above_lower_band},
    {"Taxable income without it", &Sheet::without_savings, is_above_lower_band},
    {"The part above the lower rate band", &Sheet::at_basic_rate, is_above_lower_band},
    {"Further tax on that, up to the basic rate", &Sheet::basic_rate_tax, is_above_lower_band},
    {"Taxable income less reliefs at the higher rate", &Sheet::for_higher_rate, is_above_lower_band},
    {"The part above the basic rate band", &Sheet::at_higher_rate, is_above_basic_band},
    {"Further tax on that, from the basic to the higher rate", &Sheet::higher_rate_tax, is_above_basic_band},
    {"Savings income above the basic rate band", &Sheet::savings_at_higher_rate, is_above_basic_band},
    {"Further tax on those savings, up to the basic rate", &Sheet::tax_on_those_savings, is_above_basic_band},
    {"Income tax", &Sheet::income_tax},
    {"Reliefs"},
    {"Invested in venture capital trusts and enterprises", &Figures::investments},
    {"Allowances that reduce the tax", &Figures::restricted_allowances},
    {"Relief on the investments", &Figures::relief_on_investments},
};

constexpr SheetLine kTaxDue[] = {{"Due for the year: the liability less the tax paid", &Due::balance}};

constexpr SheetLine kNextYear[] = {
    {"Payments on account of the next year"},
    {"Income tax and Class 4 due for the year", &Due::balance},
    {"Plus tax that partnerships paid", &Figures::partnership_tax_of_1997, nullptr, kUntil1997},
};

const WorkingSheet kSheet({
    {kIncomeAndDeductions},
    {kReliefAtSource, kTotalAtSource, kAllowances, kSavings, kRestrictedAllowances, kNotionalTax},
    {kTaxableIncome, kTax, kTaxAfterReliefs, kTaxPaid, kTaxDue, kBalance, kNextYear, kPaymentsOnAccount},
});

void PrintWorkingSheetSA151(ReturnPrint& print) {
  kSheet.print(print);
}

}  // namespace

const ReturnSection kWorkingSheetSA151Section{kWorkingSheetSA151, kSheet.parts(), PrintWorkingSheetSA151};

}  // namespace quay::forms
