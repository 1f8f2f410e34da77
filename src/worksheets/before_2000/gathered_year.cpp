#include <initializer_list>

#include "engine/output/form_year.h"
#include "records/fields/foreign.h"
#include "records/fields/lloyds.h"
#include "records/fields/main_return.h"
#include "records/fields/partnership.h"
#include "records/fields/trusts.h"
#include "rules/tax_years.h"
#include "worksheets/amounts.h"
#include "worksheets/before_2000/steps.h"
#include "worksheets/run_records.h"
#include "worksheets/source_totals.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

void take_earnings(const Worksheet& sheet, WorkingSheetFigures& figures) {
  const IncomeResult& income = sheet.income;
  const EmploymentTotals employments = ReadEmploymentSource(sheet);
  figures.first_employment = employments.first.income;
  figures.first_employment_expenses = employments.first.expenses;
  figures.other_employments = employments.others.income;
  figures.other_employments_expenses = employments.others.expenses;
  figures.lump_sums = income.employment_lump_sums;
  figures.employment = income.employment_total;
  figures.share_schemes = income.share_schemes;
  figures.self_employment = income.self_employment;
  figures.lloyds_dividends = ReadLloydsSource(sheet).basic_rate_paid;
  figures.lloyds = income.lloyds_total - figures.lloyds_dividends;
  figures.property = income.property;
  figures.pensions = income.pensions;

  figures.tax_on_employment = sheet.tax_paid.employment;
  figures.tax_on_self_employment = sheet.tax_paid.self_employment;
  figures.tax_on_property = sheet.tax_paid.property;
  figures.tax_on_pensions = sheet.tax_paid.pensions;
}

void take_partnerships(const Worksheet& sheet, GatheredYear& year) {
  const PartnershipTotals partnerships = ReadPartnershipSource();
  WorkingSheetFigures& figures = year.figures;
  figures.partnership = partnerships.all();
  year.savings.partnership_savings = partnerships.savings + partnerships.dividends;
  figures.tax_on_partnership = partnerships.tax_deducted + partnerships.dividend_tax_paid;
  figures.notional_on_partnership = partnerships.notional_dividend_tax;
  const mm_buffer with_notional_tax = times(partnerships.notional_dividend_tax, 100 / sheet.percent(kStartingRate));
  year.kinds.notional_savings = smaller(with_notional_tax, partnerships.dividends);
  if (sheet.tax_year > 1997) return;
  figures.partnership_tax_of_1997 = partnerships.other_tax;
  for (const Record& partnership : read_run_records(partnership_page::layout(), partnership_page::kRecord)) {
    figures.notional_on_partnership_of_1997 += partnership.money(partnership_page::kTaxOf1997Box74);
  }
}

void take_foreign_income(const Worksheet& sheet, GatheredYear& year) {
  const IncomeResult& income = sheet.income;
  const Record foreign = read_run_record(foreign_page::layout(), foreign_page::kRecord);
  year.figures.foreign = income.foreign_total;
  year.figures.foreign_policy_gains = income.foreign_policy_gains + income.foreign_policy_gains_taxed;
  year.figures.tax_on_foreign = sheet.tax_paid.foreign;
  year.figures.notional_on_foreign_policy_gains = foreign.money(foreign_page::kPolicyNotionalTax);
  year.savings.foreign_dividends = foreign.money(foreign_page::kDividendsForMainReturn);
  year.savings.foreign_savings = income.foreign_savings + income.foreign_dividends;
}

void take_trust_income(const Worksheet& sheet, GatheredYear& year) {
  using namespace trusts_page;
  const Record trusts = read_run_record(trusts_page::layout(), trusts_page::kRecord);
  WorkingSheetSA151Record& savings = year.savings;
  savings.savings_of_trusts = trusts.money(kSavingsTo1999);
  savings.savings_of_estates = trusts.money(kEstateSavingsTo1999);
  savings.notional_savings_of_estates = trusts.money(kNonRepayableLowerRateTo1999);
  savings.trust_savings = savings.savings_of_trusts + savings.savings_of_estates + savings.notional_savings_of_estates;

  WorkingSheetFigures& figures = year.figures;
  figures.trusts_basic_rate_paid = sheet.income.trust_basic_rate_paid;
  figures.trusts = sheet.income.trust_total + savings.trust_savings - sheet.income.trust_foreign_tax;
  const mm_buffer tax_on_savings = trusts.sum({kSavingsTaxTo1999, kEstateSavingsTaxTo1999});
  figures.tax_on_trusts = sheet.tax_paid.trust + tax_on_savings;
  figures.notional_on_trusts = trusts.sum({kNonRepayableLowerRateTaxTo1999, kNonRepayableBasicRateTax});

  year.excluded.savings += savings.trust_savings;
  year.excluded.tax_deducted += tax_on_savings;
  year.excluded.notional_tax += trusts.money(kNonRepayableLowerRateTaxTo1999);
}

// The tax credit of a dividend was repaid like tax deducted.
void take_savings(const Worksheet& sheet, GatheredYear& year) {
  using namespace main_return_page;
  const Record& main_return = sheet.main_return;
  WorkingSheetFigures& figures = year.figures;
  WorkingSheetSA151Record& savings = year.savings;
  const mm_buffer with_notional_tax =
      main_return.sum({kStockDividendsGross, kForeignIncomeDividendsGross, kUnitTrustForeignIncomeDividendsGross,
                       kNonQualifyingDistributionsGross});
  savings.uk_dividends = main_return.sum({kCompanyDividendsGross, kUnitTrustDividendsGross}) + with_notional_tax;
  savings.uk_savings = figures.savings = sheet.income.savings + savings.uk_dividends;
  savings.savings = savings.partnership_savings + savings.uk_savings + savings.foreign_savings + savings.trust_savings;
  year.kinds.notional_savings += with_notional_tax + savings.notional_savings_of_estates;

  figures.tax_on_savings =
      sheet.tax_paid.savings + main_return.sum({kCompanyDividendsCredit, kUnitTrustDividendsCredit});
  figures.notional_on_dividends =
      main_return.sum({kStockDividendsTax, kForeignIncomeDividendsTax, kUnitTrustForeignIncomeDividendsTax,
                       kNonQualifyingDistributionsTax});

  year.excluded.savings += figures.savings;
  year.excluded.tax_deducted += figures.tax_on_savings;
  year.excluded.notional_tax += figures.notional_on_dividends;
}

void exclude_state_benefits(const Worksheet& sheet, ExcludedIncome& excluded) {
  excluded.state_benefits = state_benefits(sheet);
  excluded.tax_deducted += sheet.main_return.money(main_return_page::kIncapacityBenefitTax);
}

// Of an underwriter's personal funds.
void take_credits_at_lloyds(GatheredYear& year) {
  const Record lloyds = read_run_record(lloyds_page::layout(), lloyds_page::kRecord);
  year.figures.tax_on_self_employment += lloyds.money(lloyds_page::kTaxCredits);
  year.figures.notional_on_dividends += lloyds.money(lloyds_page::kNotionalTax);
  year.kinds.notional_profits = lloyds.money(lloyds_page::kDividendsWithNotionalTax);
}

void take_other_income(const Worksheet& sheet, WorkingSheetFigures& figures) {
  figures.maintenance_received = sheet.income.maintenance_received;
  figures.policy_gains = sheet.income.policy_gains + sheet.income.policy_gains_taxed;
  figures.pension_refunds = sheet.further.refunded_pension_contributions;
  figures.maintenance_gains_and_refunds = figures.maintenance_received + figures.policy_gains + figures.pension_refunds;
  figures.other_income = sheet.income.other_income;
  figures.tax_on_other_income = sheet.tax_paid.policy_gains_and_other_income;
  figures.notional_on_pension_refunds = sheet.main_return.money(main_return_page::kPensionRefundsTax);
  figures.notional_on_policy_gains = sheet.main_return.money(main_return_page::kTaxedPolicyNotionalTax);
}

void take_deductions(const Worksheet& sheet, WorkingSheetFigures& figures) {
  const IncomeResult& income = sheet.income;
  figures.pensions_relieved_at_source = sheet.further.pension_payments + sheet.further.voluntary_pension_contributions;
  figures.training_relieved_at_source = before_tax(sheet.further.vocational_training, sheet.percent(kBasicRate));
  figures.relieved_at_source = figures.pensions_relieved_at_source + figures.training_relieved_at_source;

  figures.lloyds_losses = income.lloyds_losses;
  figures.pension_payments_made_gross = income.pension_contributions;
  figures.pension_payments = income.pension_contributions + figures.pensions_relieved_at_source;
  figures.vocational_training = figures.training_relieved_at_source;
  figures.loan_interest = income.loan_interest;
  figures.maintenance_paid = income.maintenance_under_old_rules;
  figures.covenants_and_gifts = income.gifts_to_charity;
  figures.losses = income.losses - income.lloyds_losses;
  figures.death_benefit_payments =
      income.death_benefit_contributions + sheet.main_return.money(main_return_page::kWidowsAndOrphansRelief);
}

mm_buffer sum_rounded_up(std::initializer_list<mm_buffer*> lines) {
  mm_buffer sum;
  for (mm_buffer* line : lines) {
    RoundUpForYear(*line);
    sum += *line;
  }
  return sum;
}

void TotalIncomeAndDeductions(WorkingSheetFigures& f) {
  f.total_income = f.employment + f.share_schemes + f.self_employment + f.lloyds + f.lloyds_dividends + f.partnership +
                   f.property + f.foreign + f.trusts + f.savings + f.pensions + f.maintenance_gains_and_refunds +
                   f.other_income;
  f.deductions = f.lloyds_losses + f.pension_payments + f.vocational_training + f.loan_interest + f.maintenance_paid +
                 f.covenants_and_gifts + f.losses + f.death_benefit_payments;
  f.net_income = f.total_income - f.deductions;
  f.income_before_allowances = not_below_zero(f.net_income + f.relieved_at_source);
}

void total_tax_paid(GatheredYear& year) {
  WorkingSheetFigures& f = year.figures;
  year.notional_tax_on_all = sum_rounded_up(
      {&f.notional_on_partnership, &f.notional_on_partnership_of_1997, &f.notional_on_dividends, &f.notional_on_trusts,
       &f.notional_on_pension_refunds, &f.notional_on_policy_gains, &f.notional_on_foreign_policy_gains});
  f.tax_deducted = sum_rounded_up({&f.tax_on_employment, &f.tax_on_self_employment, &f.tax_on_partnership,
                                   &f.tax_on_property, &f.tax_on_foreign, &f.tax_on_trusts, &f.tax_on_savings,
                                   &f.tax_on_pensions, &f.tax_on_other_income});
}

void take_allowances(const AllowancesResult& allowances, WorkingSheetFigures& figures) {
  figures.personal_allowance = allowances.personal_allowance;
  figures.age_addition = allowances.age_addition;
  figures.blind_persons_allowance = allowances.blind_persons_allowance;
  figures.wifes_transitional_allowance = allowances.wifes_transitional_allowance;
  figures.blind_persons_allowance_received = allowances.blind_persons_allowance_received;
  figures.allowances = allowances.total;
  figures.taxable_income = excess(figures.income_before_allowances, figures.allowances);
}

void take_transfers(const Worksheet& sheet, WorkingSheetFigures& figures) {
  const AllowancesResult& allowances = sheet.allowances;
  figures.full_blind_persons_allowance = allowances.blind_persons_allowance + sheet.blind_persons_allowance_given;
  figures.blind_persons_transfer = allowances.blind_persons_allowance_received - sheet.blind_persons_allowance_given;

  const mm_buffer& transfer = allowances.married_couples_allowance_transfer;
  figures.married_couples_abatement = allowances.married_couples_allowance_abatement;
  figures.full_married_couples_allowance = allowances.married_couples_allowance + figures.married_couples_abatement;
  figures.married_couples_transfer = transfer;
  figures.married_couples_allowance = allowances.married_couples_allowance + smaller(transfer, 0);
  figures.married_couples_allowance_received = not_below_zero(transfer);
}

void take_reductions(const Worksheet& sheet, WorkingSheetFigures& figures) {
  const AllowancesResult& reliefs = sheet.allowances;
  figures.additional_personal_allowance = reliefs.additional_personal_allowance;
  figures.widows_bereavement_allowance = reliefs.widows_bereavement_allowance;
  if (GetFacsformYear() < kFirstYearOfOwnRateForHomeLoans) figures.home_loan_interest = reliefs.home_loan_interest;
  figures.maintenance_relieved = reliefs.all_maintenance;
  figures.restricted_allowances =
      reliefs.restricted_allowances + figures.home_loan_interest + figures.maintenance_relieved;
  figures.relief_on_allowances =
      tax_at(figures.restricted_allowances, sheet.rates.GetMiscellaneous().married_couples_relief_percent);
  figures.investments = reliefs.venture_and_enterprise;
  figures.relief_on_investments = sheet.tax(figures.investments, kVentureCapitalTrustRelief);
}

void sort_into_kinds(const Worksheet& sheet, GatheredYear& year) {
  const WorkingSheetFigures& figures = year.figures;
  IncomeAndGains& kinds = year.kinds;
  kinds.basic_rate_paid = figures.trusts_basic_rate_paid + figures.pension_refunds;
  kinds.savings = year.savings.savings - kinds.notional_savings;
  kinds.lump_sums = sheet.income.lump_sum_income;
  kinds.taxed_policy_gains = sheet.income.taxed_policy_gains_income;
  kinds.ordinary = excess(figures.total_income,
                          kinds.basic_rate_paid + kinds.all_savings() + kinds.lump_sums + kinds.taxed_policy_gains);

  kinds.taxable_income = figures.taxable_income;
  kinds.pension_payments = figures.pensions_relieved_at_source;
  kinds.vocational_training = figures.training_relieved_at_source;
  kinds.deficiency_relief =
      smaller(sheet.further.deficiency_relief, excess(kinds.taxable_income, kinds.relieved_at_source()));
  const PolicyGains policies = slice_policy_gains(sheet, true);
  kinds.policy_gains = policies.gains;
  kinds.policy_gain_slices = policies.slices;
  kinds.gains = not_below_zero(sheet.further.gains);
  year.liability_of_foreign_trusts = sheet.further.further_gains_tax;
}

void SetWorksheetApplicability(GatheredYear& year) {
  WorkingSheetFigures& figures = year.figures;
  figures.has_policy_gains = is_positive(figures.policy_gains + figures.foreign_policy_gains + figures.pension_refunds);
  figures.has_lump_sums = is_positive(figures.lump_sums);
  figures.has_gains = is_positive(year.kinds.gains + year.liability_of_foreign_trusts);
  figures.has_tax_not_repaid = is_positive(figures.trusts_basic_rate_paid);
  figures.needs_long_sheet =
      figures.has_policy_gains || figures.has_lump_sums || figures.has_gains || figures.has_tax_not_repaid;
}

}  // namespace

GatheredYear gather_year(Worksheet& sheet, const mm_buffer& class_4) {
  collect_income(sheet);
  WarnClass4NicDeferral(sheet);
  collect_deductions(sheet);
  GetReliefClaimFigures(sheet);

  GatheredYear year;
  WorkingSheetFigures& figures = year.figures;
  figures.class_4 = not_below_zero(class_4);
  take_earnings(sheet, figures);
  take_partnerships(sheet, year);
  take_foreign_income(sheet, year);
  take_trust_income(sheet, year);
  take_savings(sheet, year);
  exclude_state_benefits(sheet, year.excluded);
  take_credits_at_lloyds(year);
  take_other_income(sheet, figures);
  take_deductions(sheet, figures);
  TotalIncomeAndDeductions(figures);
  total_tax_paid(year);

  give_allowances(sheet, figures.net_income + figures.death_benefit_payments);
  take_allowances(sheet.allowances, figures);
  take_transfers(sheet, figures);
  take_reductions(sheet, figures);
  sort_into_kinds(sheet, year);
  figures.notional_tax = excess(year.notional_tax_on_all, notional_tax_not_paid(year.kinds, ThreeRates(sheet.rates)));
  SetWorksheetApplicability(year);
  return year;
}

}  // namespace quay
