#include "worksheets/source_totals.h"

#include "engine/output/form_year.h"
#include "records/layouts.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/run_records.h"

namespace quay {
namespace {

// Pay and benefits, without lump sums.
mm_buffer earnings(const Record& employment) {
  return employment.sum(
      {31010, 31015, 31020, 31030, 31035, 31040, 31045, 31050, 31055, 31060, 31065, 31070, 31075, 31080, 31085});
}

// Benefits of kind 31070 don't bear expenses from form year 2000.
mm_buffer earnings_that_bear_expenses(const Record& employment) {
  mm_buffer earned = earnings(employment);
  if (GetFacsformYear() >= 2000) earned -= employment.money(31070);
  return earned;
}

struct Employment {
  mm_buffer income, expenses;
};

Employment net_employment(const Record& record, int tax_year) {
  const mm_buffer lump_sums = record.sum({31100, 31105, 31110});
  const mm_buffer expenses = record.sum({31120, 31125, 31130, 31135, 31140, 31150, 31155});
  if (is_above(expenses, earnings_that_bear_expenses(record))) return {lump_sums, {}};
  const mm_buffer further_pay = tax_year == 2025 ? record.money(31171) : mm_buffer();
  return {earnings(record) + further_pay + lump_sums, expenses};
}

// Until 2016 a dividend of a foreign company carried a tax credit, unless it was marked as one without.
mm_buffer foreign_dividends(const Worksheet& sheet, const Record& foreign) {
  if (sheet.tax_year < 2008) return foreign.sum({35016, 35006});
  const TaxData& figures = tax_data();
  const mm_buffer all =
      figures.ForeignTotals.GetTotalDividends() + figures.ForeignTotals.GetOverseasDividendRemittedTaxable();
  if (sheet.tax_year < 2011 || sheet.tax_year > 2016) return all;
  const mm_buffer without_credit = foreign.money(35016) + figures.ForeignLloydsFigures[ForeignLloydsFigure::kDividendsWithoutCredit];
  mm_buffer with_credit = all - without_credit;
  with_credit.amount = with_credit.amount * 100 / (100 - sheet.percent(kDividendOrdinaryRate));
  return with_credit + without_credit;
}

}  // namespace

mm_buffer SourceTotals::all() const {
  return non_savings + lump_sums + savings + dividends + basic_rate_paid + lower_rate_paid + taxed_policy_gains;
}

// Expenses of the first employment are never set against the others.
SourceTotals ReadEmploymentSource(const Worksheet& sheet) {
  SourceTotals totals;
  Employment first, others;
  bool is_first = true;
  for (const Record& record : read_run_records(fac_layout_31005_356(), 2)) {
    const Employment employment = net_employment(record, sheet.tax_year);
    Employment& sum = is_first ? first : others;
    sum.income += employment.income;
    sum.expenses += employment.expenses;
    totals.lump_sums += record.money(31110);
    totals.tax_deducted += record.sum({31025, 31115});
    is_first = false;
  }
  totals.non_savings = excess(first.income, first.expenses) + excess(others.income, others.expenses) - totals.lump_sums;
  return totals;
}

void AddMinistersSource(const Worksheet& sheet, SourceTotals& employments) {
  const Record ministers = read_run_record(fac_layout_31501_220(), 14);
  if (sheet.tax_year < 2008) employments.non_savings += ministers.money(31515) - ministers.money(31519);
  employments.lump_sums += ministers.money(31519);
  employments.tax_deducted += ministers.money(31514);
}

SourceTotals ReadShareSchemesSource() {
  SourceTotals totals;
  totals.non_savings = read_run_record(fac_layout_32010_906(), 3).money(32165);
  return totals;
}

SourceTotals ReadSelfEmploymentSource() {
  SourceTotals totals;
  for (const Record& trade : read_run_records(fac_layout_33000_398(), 4)) {
    totals.non_savings += not_below_zero(trade.money(33061));
    totals.losses += trade.money(33056);
    totals.tax_deducted += trade.sum({33063, 33064});
  }
  return totals;
}

SourceTotals ReadLloydsSource(const Worksheet& sheet) {
  const Record lloyds = read_run_record(fac_layout_49205_1214(), 15);
  const mm_buffer profit = not_below_zero(lloyds.money(49950));
  const mm_buffer dividends = smaller(not_below_zero(lloyds.sum({49370, 49485, 49480})), profit);
  SourceTotals totals;
  totals.non_savings = profit - dividends;
  (sheet.tax_year < 2004 ? totals.basic_rate_paid : totals.non_savings) += dividends;
  totals.losses = lloyds.money(49920);
  totals.tax_deducted = lloyds.sum({49365, 49270, 49585});
  if (sheet.tax_year < 2005) totals.tax_deducted += lloyds.money(49560);
  totals.tax_deducted = not_below_zero(totals.tax_deducted);
  return totals;
}

PartnershipTotals ReadPartnershipSource() {
  PartnershipTotals totals;
  for (const Record& partnership : read_run_records(fac_layout_33500_1102(), 5)) {
    totals.non_savings += partnership.money(33564);
    totals.savings += partnership.sum({33528, 33532, 33561});
    totals.dividends += partnership.money(33583) - partnership.money(33584);
    totals.losses += partnership.sum({33518, 33554, 33585});
    totals.tax_deducted += partnership.money(33568) - partnership.money(33567);
    totals.dividend_tax_paid += partnership.money(33567);
    totals.notional_dividend_tax += partnership.money(33569);
    totals.other_tax += partnership.sum({33570, 33571});
  }
  return totals;
}

SourceTotals ReadPropertySource(const Worksheet& sheet) {
  SourceTotals totals;
  if (sheet.tax_year < 2012) {
    const Record property = read_run_record(fac_layout_34010_595(), 6);
    totals.non_savings = property.money(34230);
    totals.losses = property.sum({34095, 34235});
    totals.tax_deducted = property.money(34120);
  } else {
    const TaxData& figures = tax_data();
    const Record& other_property = figures.PropertyRecordCopy3;
    totals.non_savings = figures.PropertyRecordCopy1.money(34230) + figures.PropertyRecordCopy2.money(34230) +
                         other_property.money(34230);
    totals.losses = other_property.money(34235);
    totals.tax_deducted = other_property.money(34120);
  }
  return totals;
}

SourceTotals ReadForeignSource(const Worksheet& sheet) {
  const Record foreign = read_run_record(fac_layout_35000_207(), 7);
  SourceTotals totals;
  totals.non_savings = foreign.sum({35015, 35020});
  totals.savings = foreign.money(35005);
  totals.dividends = foreign_dividends(sheet, foreign);

  mm_buffer taxed_gains = foreign.money(35030);
  taxed_gains.amount = taxed_gains.amount * 100 / sheet.percent(kBasicRate);
  RoundUpForYear(taxed_gains);
  totals.taxed_policy_gains = taxed_gains;
  (sheet.tax_year < 2005 ? totals.lump_sums : totals.savings) += excess(foreign.money(35035), taxed_gains);

  totals.tax_deducted = foreign.money(35010);
  if (sheet.tax_year != 2002) totals.tax_deducted += foreign.sum({35000, 35001});
  return totals;
}

SourceTotals ReadTrustsSource() {
  const Record trusts = read_run_record(fac_layout_37010_461(), 8);
  SourceTotals totals;
  totals.non_savings = trusts.sum({37035, 37020, 37095});
  totals.savings = trusts.sum({37065, 37125});
  totals.dividends = trusts.sum({37080, 37140, 37200});
  totals.basic_rate_paid = trusts.money(37170);
  totals.lower_rate_paid = trusts.money(37185);
  totals.tax_deducted = trusts.sum({37030, 37015, 37060, 37090, 37120, 37135});
  return totals;
}

SourceTotals ReadSavingsSource(const Worksheet& sheet) {
  const Record& main_return = sheet.main_return;
  SourceTotals totals;
  totals.savings = main_return.sum({30101, 30104, 30107, 30108, 30111, 30114});
  if (GetFacsformYear() >= 2017) {
    totals.savings += main_return.sum({30105, 30106});
    totals.dividends = main_return.sum({30131, 30135, 30138, 30147, 30150});
  } else {
    totals.dividends = main_return.sum({30134, 30137, 30140, 30149});
  }
  totals.tax_deducted = main_return.sum({30103, 30106, 30110, 30113});
  return totals;
}

mm_buffer state_benefits(const Worksheet& sheet) {
  return sheet.main_return.sum({30201, 30202, 30203, 30204, 30205, 30206, 30207, 30209, 30215}) +
         tax_data().Unrecorded.BenefitKind9Amount;
}

SourceTotals ReadPensionsSource(const Worksheet& sheet) {
  const Record& main_return = sheet.main_return;
  SourceTotals totals;
  totals.non_savings = state_benefits(sheet) + excess(main_return.money(30212), main_return.money(30213));
  totals.tax_deducted = main_return.sum({30208, 30211}) + tax_data().Unrecorded.BenefitKind9Tax;
  return totals;
}

SourceTotals ReadOtherIncomeSource(const Worksheet& sheet) {
  const Record& main_return = sheet.main_return;
  SourceTotals totals;
  totals.non_savings = main_return.money(30303);
  totals.lump_sums = main_return.sum({30305, 30316});
  totals.basic_rate_paid = main_return.money(30313);
  totals.taxed_policy_gains = main_return.money(30308);
  totals.tax_deducted = main_return.money(30315);
  return totals;
}

SourceTotals ReadReliefsSource(const Worksheet& sheet) {
  SourceTotals totals;
  totals.non_savings = sheet.main_return.money(30403) - sheet.main_return.money(30405);
  totals.tax_deducted = sheet.main_return.money(30402);
  return totals;
}

}  // namespace quay
