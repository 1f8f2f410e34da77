#include "records/fields/student_loan.h"

#include "engine/client/current_client.h"
#include "engine/client/told_of_year.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "prepare/year_sources.h"
#include "records/fields/employment.h"
#include "records/fields/foreign.h"
#include "records/fields/lloyds.h"
#include "records/fields/main_return.h"
#include "records/fields/ministers.h"
#include "records/fields/property.h"
#include "rules/student_loans.h"
#include "rules/tax_years.h"
#include "store/loans.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/run_records.h"
#include "worksheets/source_totals.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

void set_flag(double& flag, bool on) {
  flag = on ? 1 : 0;
}

mm_buffer deducted_from_earnings() {
  const Record deductions = read_year_record(ministers_stipend::kRecord);
  tax_data().NicFigures[NicFigure::kMinistersDeductions] = deductions.amount(ministers_stipend::kPersonalExpensesPaid);
  tax_data().NicFigures[NicFigure::kMinistersFurtherDeductions] =
      deductions.amount(ministers_stipend::kPayrolledBenefits);
  return deductions.money(ministers_stipend::kPersonalExpensesPaid);
}

void find_loans(int tax_year) {
  TaxData& figures = tax_data();
  const Record deducted = read_year_record(ministers_other_income::kRecord);
  figures.NicFigures[NicFigure::kStudentLoanDeducted] = deducted.amount(ministers_other_income::kStudentLoanDeducted);
  figures.NicFigures[NicFigure::kPostgraduateLoanDeducted] =
      deducted.amount(ministers_other_income::kPostgraduateLoanDeducted);
  if (tax_year < kFirstYearOfPostgraduateLoans) return;
  PersonalTax::Data::MiscPostgraduateLoanDA loan(current_client().int_ref(), tax_year);
  const bool has_loan = loan.Read() && loan.get_Data().get_Applied();
  set_flag(
      figures.NicFigures[NicFigure::kHasPostgraduateLoan],
      has_loan || (data_figure(Datum::kPostgraduateLoanTakenByEmployers) > 0 && !told_of_year("postgraduate_loan")));
  deducted_from_earnings();
}

// A non-resident repays to the Student Loans Company: SI 2009/470, part 5.
void leave_out_loans() {
  double& has_postgraduate_loan = tax_data().NicFigures[NicFigure::kHasPostgraduateLoan];
  if (read_year_record(student_loan_details::kRecord).yes(student_loan_details::kHasLoan) ||
      has_postgraduate_loan > 0) {
    warn_about_return(
        "No student loan is repaid with the tax: the client isn't resident, and repays the Student Loans Company.");
  }
  has_postgraduate_loan = 0;
}

// As the rate selector counts them: 3 is plan 4, and 0 none.
int selector_of_plan(const Record& loan, int tax_year) {
  using namespace student_loan_details;
  if (loan.yes(kIsPlan1)) return 1;
  if (loan.yes(kIsPlan2)) return 2;
  if (!loan.yes(kIsPlan4)) return 0;
  return tax_year < kFirstYearOfLoanPlan4 ? 1 : 3;
}

// False for a client without a loan record.
bool find_loan_plan(const Worksheet& sheet) {
  using namespace student_loan_details;
  const auto loan = find_year_record(student_loan_details::kRecord);
  TaxData& figures = tax_data();
  const double deducted = figures.EmploymentRecordCopy.amount(employment_page::kStudentLoanDeducted) +
                          figures.NicFigures[NicFigure::kStudentLoanDeducted];
  if (!loan && deducted > 0 && !told_of_year("student_loan")) {
    warn_about_return(
        "Student loan repayments were deducted from the pay, but this year has no \"student_loan\": what is left to "
        "repay isn't worked out.");
  }
  if (!loan) return false;
  const bool says_no = loan->letter(kHasLoan) == 'N';
  set_flag(figures.NicFigures[NicFigure::kHasStudentLoan],
           !says_no || (sheet.tax_year >= kFirstYearOfPostgraduateLoans && deducted > 0));

  static constexpr TaxPercentEntry kThresholds[] = {kStudentLoanPlan1Threshold, kStudentLoanPlan2Threshold,
                                                    kStudentLoanPlan4Threshold};
  const int plan = selector_of_plan(*loan, sheet.tax_year);
  figures.RateSelector = plan;
  figures.LoanAndSlicingFigures[LoanFigure::kThreshold] = plan == 0 ? 0 : sheet.percent(kThresholds[plan - 1]);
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
  using namespace employment_page;
  Earnings earnings;
  for (const Record& employment : read_run_records(employment_page::layout(), employment_page::kRecord)) {
    mm_buffer pay = employment.sum(kEarningsForStudentLoan) - employment.sum(kDeductionsForStudentLoan);
    if (tax_year >= 2002) pay -= employment.money(kForeignEarningsNotTaxed);
    const bool is_left_out = tax_year < kFirstYearOfPostgraduateLoans && employment.yes(kIsInTeachersScheme);
    (is_left_out ? earnings.left_out : earnings.counted) += pay;
  }
  earnings.counted = not_below_zero(earnings.counted);
  return earnings;
}

mm_buffer ministers_earnings() {
  const Record ministers = read_run_record(ministers_page::layout(), ministers_page::kRecord);
  const mm_buffer more = read_year_record(ministers_benefits::kRecord).money(ministers_benefits::kExpensesReceived);
  tax_data().NicFigures[NicFigure::kMinistersOtherEarnings] = more.amount;
  return ministers.money(ministers_page::kTaxableIncome) - ministers.money(ministers_page::kBenefits) + more -
         deducted_from_earnings();
}

mm_buffer repaid_through_pay() {
  mm_buffer repaid = tax_data().NicFigures[NicFigure::kStudentLoanDeducted];
  for (const Record& item : read_year_records(employment_expense::kRecord)) {
    if (item.integer(employment_expense::kKind) == employment_expense::kStudentLoan) {
      repaid += item.money(employment_expense::kAmount);
    }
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
  const Record lloyds = read_run_record(lloyds_page::layout(), lloyds_page::kRecord);
  income.earned += trades.non_savings + partnerships.non_savings + lloyds.money(lloyds_page::kTaxableProfit);
  income.unearned += partnerships.savings + partnerships.dividends;
  income.deductions += trades.losses + partnerships.losses + lloyds.money(lloyds_page::kLossAgainstIncome);
}

void add_property_and_foreign(LoanIncome& income) {
  using namespace foreign_page;
  const Record property = read_run_record(property_page::layout(), property_page::kRecord);
  income.earned += property.money(property_page::kHolidayProfit);
  income.unearned +=
      excess(property.money(property_page::kTaxableProfit), property.money(property_page::kHolidayProfit));
  income.deductions += property.sum({property_page::kHolidayLossAgainstIncome, property_page::kLossAgainstIncome});
  const Record foreign = read_run_record(foreign_page::layout(), foreign_page::kRecord);
  income.unearned += foreign.sum({kInterest, kDividends, kOtherIncome, kEntityDividends, kPolicyGains});
}

void add_other_sources(const Worksheet& sheet, LoanIncome& income) {
  using namespace main_return_page;
  const Record& main_return = sheet.main_return;
  income.earned += main_return.money(kStatutoryPay);
  const SourceTotals savings = ReadSavingsSource(sheet);
  const SourceTotals gains = ReadOtherIncomeSource(sheet);
  income.unearned += ReadShareSchemesSource().non_savings + ReadTrustsSource().all() + savings.savings +
                     savings.dividends + gains.lump_sums + gains.taxed_policy_gains +
                     ReadReliefsSource(sheet).non_savings;
  income.unearned +=
      excess(main_return.sum({kStatePension, kBereavementAllowance, kWidowedParentsAllowance, kIndustrialDeathBenefit,
                              kJobseekersAllowance, kCarersAllowance, kOtherPensionsGross}),
             main_return.money(kOtherPensionsDeduction));
}

mm_buffer deductions_from_return(const Worksheet& sheet) {
  using namespace main_return_page;
  const Record& main_return = sheet.main_return;
  const mm_buffer always = main_return.sum({kPostCessationAndOtherLosses, kRetirementAnnuitiesRelief,
                                            kEmployersSchemeContributions, kVoluntaryContributions});
  return always + (sheet.tax_year >= 2002 ? main_return.money(kPersonalPensionsRelief)
                                          : main_return.sum({kSelfEmployedPensionsRelief, kEmployeePensionsRelief}));
}

}  // namespace

// From 2008 what is printed comes from the box computation.
mm_buffer student_loan_repayment(const Worksheet& sheet) {
  find_loans(sheet.tax_year);
  if (foreign_tax_relief().non_resident()) {
    leave_out_loans();
    return {};
  }
  if (!find_loan_plan(sheet)) return {};

  const Earnings employments = employment_earnings(sheet.tax_year);
  tax_data().NicFigures[NicFigure::kEarningsLeftOut] = employments.left_out.amount;
  LoanIncome income;
  income.earned = employments.counted + ministers_earnings();
  add_trades(income);
  add_property_and_foreign(income);
  add_other_sources(sheet, income);
  if (tax_data().NicFigures[NicFigure::kHasStudentLoan] == 0) return {};

  const mm_buffer counted = income.earned + unearned_income_for_loans(income.unearned);
  const mm_buffer deductions =
      income.deductions + deductions_from_return(sheet) + excess(yearly_threshold(sheet), employments.left_out);
  mm_buffer repayment = percent_of(excess(counted, deductions).amount, kStudentLoanPercent);
  RoundUpForYear(repayment);
  repayment = excess(repayment, repaid_through_pay());
  TruncateForYear(repayment);
  return repayment;
}

}  // namespace quay
