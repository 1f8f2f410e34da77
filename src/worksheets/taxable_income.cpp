#include "records/fields/trusts.h"
#include "taxdata/foreign_tax_relief.h"
#include "worksheets/amounts.h"
#include "worksheets/run_records.h"
#include "worksheets/source_totals.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

struct IncomeByKind {
  mm_buffer non_savings, lump_sums, savings, dividends, basic_rate_paid, lower_rate_paid, taxed_policy_gains;
  mm_buffer total, deductions;
};

IncomeByKind income_to_tax(const Worksheet& sheet) {
  const IncomeResult& income = sheet.income;
  IncomeByKind kinds = {
      income.non_savings_income,        income.lump_sum_income,        income.savings_income,
      income.dividend_income,           income.basic_rate_paid_income, income.lower_rate_paid_income,
      income.taxed_policy_gains_income, income.total_income,           income.deductions_and_allowances};
  if (!foreign_tax_relief().in_limit_pass()) return kinds;

  // The limit on a non-resident's liability leaves these out. The other non-savings income of trusts and estates, such
  // as rents, stays in.
  const Record trusts = read_run_record(trusts_page::layout(), trusts_page::kRecord);
  kinds.non_savings = excess(kinds.non_savings, state_benefits(sheet) + trusts.money(trusts_page::kDiscretionary));
  kinds.savings = excess(kinds.savings, income.trust_savings + income.savings);
  kinds.dividends = excess(kinds.dividends, income.trust_dividends + income.dividends);
  kinds.lower_rate_paid = excess(kinds.lower_rate_paid, income.trust_lower_rate_paid);
  kinds.total = excess(kinds.total, income.excluded_income);
  kinds.deductions = excess(kinds.deductions, income.excluded_income);
  return kinds;
}

}  // namespace

// Deductions and allowances go first against non-savings income above the starting band, then against lump sums, then
// against the rest of the non-savings income, savings, dividends, and last what tax was paid on already.
void set_off_allowances(Worksheet& sheet) {
  const IncomeByKind kinds = income_to_tax(sheet);
  const mm_buffer starting_band = sheet.percent(kStartingBand);
  IncomeResult& income = sheet.income;

  const mm_buffer above_starting_band = excess(kinds.non_savings, starting_band);
  const mm_buffer starting_band_unused = excess(starting_band, kinds.non_savings);
  income.allowances_after_non_savings = excess(kinds.deductions, above_starting_band);
  income.taxable_lump_sums = excess(kinds.lump_sums, income.allowances_after_non_savings);
  const mm_buffer after_lump_sums = excess(income.allowances_after_non_savings, kinds.lump_sums);
  income.taxable_non_savings =
      excess(starting_band + excess(above_starting_band, kinds.deductions), starting_band_unused + after_lump_sums);

  const mm_buffer for_savings = excess(kinds.deductions, kinds.non_savings + kinds.lump_sums);
  income.taxable_savings = excess(kinds.savings, for_savings);
  const mm_buffer for_dividends = excess(for_savings, kinds.savings);
  income.taxable_dividends = excess(kinds.dividends, for_dividends);
  const mm_buffer after_dividends = excess(for_dividends, kinds.dividends);

  if (sheet.tax_year >= 2005) {
    income.allowances_after_dividends = after_dividends;
    income.taxable_taxed_policy_gains = excess(kinds.taxed_policy_gains, after_dividends);
    income.taxable_basic_rate_paid = excess(kinds.basic_rate_paid, excess(after_dividends, kinds.taxed_policy_gains));
    income.taxable_lower_rate_paid =
        excess(kinds.lower_rate_paid, excess(after_dividends, kinds.taxed_policy_gains + kinds.basic_rate_paid));
  } else {
    income.taxable_basic_rate_paid = excess(kinds.basic_rate_paid, after_dividends);
    const mm_buffer for_lower_rate_paid = excess(after_dividends, kinds.basic_rate_paid);
    income.taxable_lower_rate_paid = excess(kinds.lower_rate_paid, for_lower_rate_paid);
    income.allowances_after_dividends = excess(for_lower_rate_paid, kinds.lower_rate_paid);
    income.taxable_taxed_policy_gains = excess(kinds.taxed_policy_gains, income.allowances_after_dividends);
  }
  income.taxable_income = excess(kinds.total, kinds.deductions);
  // It comes off income, and leaves gains no more than the whole basic rate band: TCGA 1992 s6(2).
  sheet.further.deficiency_relief = smaller(sheet.further.deficiency_relief, income.taxable_income);
}

}  // namespace quay
