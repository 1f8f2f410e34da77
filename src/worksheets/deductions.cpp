#include "records/layouts.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/run_records.h"
#include "worksheets/source_totals.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

void GetCapitalGainsTotals(Worksheet& sheet) {
  const Record gains = read_run_record(fac_layout_65000_1359(), 100, sheet.tax_year);
  sheet.further.gains = gains.money(65009);
  sheet.further.further_gains_tax = gains.money(65010);
  sheet.income.gains_losses = gains.money(65014);
}

void collect_pension_contributions(Worksheet& sheet) {
  const Record& main_return = sheet.main_return;
  sheet.income.pension_contributions = main_return.sum({30506, 30512, 30519});
  if (sheet.tax_year >= 2007) sheet.income.pension_contributions += tax_data().Unrecorded.NonUkSchemePayments;
  sheet.further.pension_payments = main_return.money(sheet.tax_year >= 2002 ? 30524 : 30518);
  sheet.further.voluntary_pension_contributions = main_return.money(30520);
}

// Gifts of money extend the basic rate band from 2001. Before, they were deducted.
void collect_gifts(Worksheet& sheet) {
  const Record& main_return = sheet.main_return;
  const double basic_rate = sheet.percent(kBasicRate);
  if (sheet.tax_year < 2001) {
    sheet.income.gifts_to_charity = before_tax(main_return.sum({30609, 30610}), basic_rate);
    return;
  }
  sheet.gifts_before_tax =
      before_tax(sheet.tax_year < 2004 ? main_return.sum({30610, 30620}) : main_return.money(30626), basic_rate);
  sheet.income.gifts_to_charity = sheet.tax_year < 2003 ? main_return.money(30609) : main_return.sum({30621, 30622});
}

void collect_payments(Worksheet& sheet) {
  const Record& main_return = sheet.main_return;
  IncomeResult& income = sheet.income;
  income.loan_interest = main_return.money(30603);
  if (!IsMegaSet(main_return.money(30604))) income.maintenance_under_old_rules = main_return.money(30606);
  income.death_benefit_contributions = main_return.money(30612);
  if (sheet.tax_year >= 2001) {
    income.annual_payments =
        before_tax(main_return.money(30616) - tax_data().Unrecorded.PatentRoyaltiesPaidNet, sheet.percent(kBasicRate));
  }
  sheet.further.vocational_training = main_return.money(30601);
}

void add_up_deductions(IncomeResult& income) {
  income.losses = income.self_employment_losses + income.lloyds_losses + income.partnership_losses +
                  income.property_losses + income.gains_losses + income.other_losses;
  income.deductions = income.losses + income.trust_foreign_tax + income.pension_contributions + income.loan_interest +
                      income.maintenance_under_old_rules + income.gifts_to_charity + income.annual_payments +
                      income.death_benefit_contributions + income.excluded_income;
}

}  // namespace

void collect_deductions(Worksheet& sheet) {
  const Record trusts = read_run_record(fac_layout_37010_461(), 8);
  sheet.income.trust_foreign_tax = trusts.money(37205);
  sheet.further.estate_dividends = trusts.money(37140);
  sheet.income.other_losses = sheet.main_return.money(30611);
  GetCapitalGainsTotals(sheet);
  collect_pension_contributions(sheet);
  collect_gifts(sheet);
  collect_payments(sheet);
  sheet.income.excluded_income = foreign_tax_relief().GetNonResidentAmountA();
  add_up_deductions(sheet.income);
}

void GetReliefClaimFigures(Worksheet& sheet) {
  const Record& main_return = sheet.main_return;
  AllowancesResult& reliefs = sheet.allowances;
  reliefs.home_loan_interest = main_return.money(30602);
  reliefs.maintenance_payments = main_return.money(30604);
  reliefs.maintenance_under_old_rules = main_return.money(30605);
  reliefs.all_maintenance = reliefs.maintenance_payments + reliefs.maintenance_under_old_rules;
  reliefs.venture_capital_trusts = main_return.money(30607);
  reliefs.enterprise_shares = main_return.money(30608);
  reliefs.venture_and_enterprise = reliefs.venture_capital_trusts + reliefs.enterprise_shares;
  reliefs.seed_enterprise_shares = main_return.money(30629);
  reliefs.social_investment = main_return.money(30630);
  reliefs.bonus_securities_relief = main_return.money(30613);
  if (sheet.tax_year >= 2001) {
    reliefs.widows_pension_relief = smaller(main_return.money(30615), sheet.tax_year < 2009 ? 22 : 20);
  }
  if (sheet.tax_year >= 2003) reliefs.community_investment = main_return.money(30619);
}

}  // namespace quay
