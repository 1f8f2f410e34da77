#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "prepare/year_sources.h"
#include "records/layouts.h"
#include "store/loans.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/run_records.h"
#include "worksheets/source_totals.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

// From 2008 what is printed comes from the box computation.
constexpr double kRepaymentRate = 0.09, kUnearnedIncomeLeftOut = 2000;
constexpr int kRepaymentThroughPay = 10;  // a kind of expense item

void set_flag(double& flag, bool on) {
  flag = on ? 1 : 0;
}

mm_buffer deducted_from_earnings() {
  const Record deductions = read_year_record(106);
  tax_data().NicFigures[NicFigure::kMinistersDeductions] = deductions.amount(9512);
  tax_data().NicFigures[NicFigure::kMinistersFurtherDeductions] = deductions.amount(9520);
  return deductions.money(9512);
}

void find_loans(int tax_year) {
  TaxData& figures = tax_data();
  const Record deducted = read_year_record(110);
  figures.NicFigures[NicFigure::kStudentLoanDeducted] = deducted.amount(9659);
  figures.NicFigures[NicFigure::kPostgraduateLoanDeducted] = deducted.amount(9660);
  if (tax_year < 2020) return;
  PersonalTax::Data::MiscPostgraduateLoanDA loan(current_client().int_ref(), tax_year);
  const bool has_loan = loan.Read() && loan.get_Data().get_Applied();
  set_flag(figures.NicFigures[NicFigure::kHasPostgraduateLoan], has_loan || data_figure(Datum::kPostgraduateLoanTakenByEmployers) > 0);
  deducted_from_earnings();
}

// False for a client without a loan record.
bool find_loan_plan(const Worksheet& sheet) {
  const auto loan = find_year_record(40012);
  if (!loan) return false;
  TaxData& figures = tax_data();
  const bool was_deducted = figures.EmploymentRecordCopy.amount(31160) + figures.NicFigures[NicFigure::kStudentLoanDeducted] > 0;
  const bool says_no = loan->text(9250).starts_with('N');
  set_flag(figures.NicFigures[NicFigure::kHasStudentLoan], !says_no || (sheet.tax_year >= 2020 && was_deducted));

  static constexpr struct {
    std::int32_t answer;
    TaxPercentEntry threshold;
  } kPlans[] = {
      {9254, kStudentLoanPlan1Threshold}, {9255, kStudentLoanPlan2Threshold}, {9256, kStudentLoanPlan4Threshold}};
  figures.RateSelector = 0;
  figures.LoanAndSlicingFigures[LoanFigure::kThreshold] = 0;
  for (int plan = 1; plan <= 3 && figures.RateSelector == 0; ++plan) {
    if (!loan->yes(kPlans[plan - 1].answer)) continue;
    figures.RateSelector = plan;
    figures.LoanAndSlicingFigures[LoanFigure::kThreshold] = sheet.percent(kPlans[plan - 1].threshold);
  }
  return true;
}

double yearly_threshold(const Worksheet& sheet) {
  const double of_plan = tax_data().LoanAndSlicingFigures[LoanFigure::kThreshold];
  return of_plan > 0 ? of_plan : sheet.percent(kStudentLoanPlan1Threshold);
}

struct Earnings {
  mm_buffer counted;
  mm_buffer left_out;  // of employments whose employer takes the repayments
};

Earnings employment_earnings(int tax_year) {
  Earnings earnings;
  for (const Record& employment : read_run_records(fac_layout_31005_356(), 2)) {
    mm_buffer pay = employment.sum({31010, 31015, 31020, 31035, 31045, 31085, 31100, 31105, 31110}) -
                    employment.sum({31125, 31130, 31135, 31140, 31150, 31155});
    if (tax_year >= 2002) pay -= employment.money(31120);
    const bool is_left_out = tax_year < 2020 && employment.yes(31166);
    (is_left_out ? earnings.left_out : earnings.counted) += pay;
  }
  earnings.counted = not_below_zero(earnings.counted);
  return earnings;
}

mm_buffer ministers_earnings() {
  const Record ministers = read_run_record(fac_layout_31501_220(), 14);
  const mm_buffer more = read_year_record(107).money(9556);
  tax_data().NicFigures[NicFigure::kMinistersOtherEarnings] = more.amount;
  return ministers.money(31515) - ministers.money(31506) + more - deducted_from_earnings();
}

mm_buffer repaid_through_pay() {
  mm_buffer repaid = tax_data().NicFigures[NicFigure::kStudentLoanDeducted];
  for (const Record& item : read_year_records(10000)) {
    if (item.integer(2654) == kRepaymentThroughPay) repaid += item.money(2655);
  }
  return repaid;
}

// What counts for the repayment, before deductions.
struct LoanIncome {
  mm_buffer earned, unearned, deductions;
};

void add_trades(LoanIncome& income) {
  const SourceTotals trades = ReadSelfEmploymentSource();
  const PartnershipTotals partnerships = ReadPartnershipSource();
  const Record lloyds = read_run_record(fac_layout_49205_1214(), 15);
  income.earned += trades.non_savings + partnerships.non_savings + lloyds.money(49950);
  income.unearned += partnerships.savings + partnerships.dividends;
  income.deductions += trades.losses + partnerships.losses + lloyds.money(49920);
}

void add_property_and_foreign(LoanIncome& income) {
  const Record property = read_run_record(fac_layout_34010_595(), 6);
  income.earned += property.money(34085);
  income.unearned += excess(property.money(34230), property.money(34085));
  income.deductions += property.sum({34095, 34235});
  const Record foreign = read_run_record(fac_layout_35000_207(), 7);
  income.unearned += foreign.sum({35005, 35006, 35015, 35016, 35035});
}

void add_other_sources(const Worksheet& sheet, LoanIncome& income) {
  const Record& main_return = sheet.main_return;
  income.earned += main_return.money(30207);
  const SourceTotals savings = ReadSavingsSource(sheet);
  const SourceTotals gains = ReadOtherIncomeSource(sheet);
  income.unearned += ReadShareSchemesSource().non_savings + ReadTrustsSource().all() + savings.savings +
                     savings.dividends + gains.lump_sums + gains.taxed_policy_gains +
                     ReadReliefsSource(sheet).non_savings;
  income.unearned +=
      excess(main_return.sum({30201, 30202, 30203, 30204, 30205, 30206, 30212}), main_return.money(30213));
}

mm_buffer deductions_from_return(const Worksheet& sheet) {
  const Record& main_return = sheet.main_return;
  const mm_buffer always = main_return.sum({30611, 30506, 30519, 30520});
  return always + (sheet.tax_year >= 2002 ? main_return.money(30524) : main_return.sum({30512, 30518}));
}

}  // namespace

mm_buffer student_loan_repayment(const Worksheet& sheet) {
  find_loans(sheet.tax_year);
  if (!find_loan_plan(sheet)) return {};

  const Earnings employments = employment_earnings(sheet.tax_year);
  tax_data().NicFigures[NicFigure::kEarningsLeftOut] = employments.left_out.amount;
  LoanIncome income;
  income.earned = employments.counted + ministers_earnings();
  add_trades(income);
  add_property_and_foreign(income);
  add_other_sources(sheet, income);

  mm_buffer counted = income.earned;
  if (is_above(income.unearned, kUnearnedIncomeLeftOut)) counted += income.unearned;
  const mm_buffer deductions =
      income.deductions + deductions_from_return(sheet) + excess(yearly_threshold(sheet), employments.left_out);
  mm_buffer repayment = excess(counted, deductions).amount * kRepaymentRate;
  RoundUpForYear(repayment);
  repayment = excess(repayment, repaid_through_pay());
  TruncateForYear(repayment);
  return repayment;
}

}  // namespace quay
