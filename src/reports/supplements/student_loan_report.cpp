#include "reports/supplements/student_loan_report.h"

#include <stdexcept>
#include <string>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "platform/text/text.h"
#include "records/fields/student_loan.h"
#include "reports/layouts.h"
#include "reports/report_frame.h"
#include "reports/supplements/loan_income.h"
#include "reports/supplements/stored_lines.h"
#include "rules/student_loans.h"
#include "rules/tax_years.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

// Those of the tax computation. Only the repayment has pence, and all leads to it.
constexpr RP_COLUMN kLoanColumns[] = {
    {kCaption, 45, 2}, {kFirstMoney, 15, 1, kPlain, 2, 4, 0, true}, {kSecondMoney, 15, 1, kPlain, 2, 4, 0, true}};

constexpr int kFirstYearOfLoanPlans = 2017, kFirstYearOfRepaymentInPence = 2016;

struct Loan {
  std::string name;
  std::string_view repaid_through_pay;  // the caption
  double percent;
  Datum is_due, threshold, taken_by_employers;
  Result repayment;

  bool is_held() const { return data_figure(is_due) > 0; }
};

const Loan kStudentLoan = {"Student Loan",
                           "Less PAYE Student Loan repayment already made",
                           kStudentLoanPercent,
                           Datum::kHasAStudentLoan,
                           Datum::kStudentLoanThreshold,
                           Datum::kStudentLoanTakenByEmployers,
                           Result::kStudentLoanRepayment};
const Loan kPostgraduateLoan = {"Postgraduate Loan",
                                "Less PAYE Postgraduate repayment already made",
                                kPostgraduateLoanPercent,
                                Datum::kHasAPostgraduateLoan,
                                Datum::kPostgraduateLoanThreshold,
                                Datum::kPostgraduateLoanTakenByEmployers,
                                Result::kPostgraduateLoanRepayment};

std::string plan_suffix(int tax_year) {
  using namespace student_loan_details;
  const auto loan = find_year_record(kRecord);
  if (!loan || tax_year < kFirstYearOfLoanPlans) return "";
  if (loan->yes(kIsPlan1) && loan->yes(kIsPlan2) && tax_year < kFirstYearOfPostgraduateLoans) {
    return " (Loan plans 1 and 2)";
  }
  constexpr const char* kPlans[] = {"", " (Loan plan 1)", " (Loan plan 2)", " (Loan plan 4)"};
  return kPlans[tax_data().RateSelector];
}

std::string caption_of_income(const Loan& loan) {
  return "Total income on which " + loan.name + " Repayments due";
}

mm_buffer print_part_of_income(ComputationReport& report, const Loan& loan, const mm_buffer& income_above_threshold) {
  report.underline({kSecondMoney});
  report.PrintLineYearFormat({.second = income_above_threshold});
  report.Print("@%@ %lf%% \n", kSecondMoney, loan.percent);
  const mm_buffer by_income = to_pounds(percent_of(income_above_threshold, loan.percent), kTruncate);
  const mm_buffer repaid = data_figure(loan.taken_by_employers);
  if (!is_positive(repaid)) return by_income;
  report.underline({kSecondMoney});
  report.PrintLine({.second = by_income, .even_zero = true},
                   current_client().tax_year < kFirstYearOfRepaymentInPence ? kPounds : kPence);
  report.PrintLine({.caption = loan.repaid_through_pay, .second = minus(repaid)}, exact_format(repaid));
  return excess(by_income, repaid);
}

// From the threshold down to what is due. Without a plan there is no threshold, and nothing is due.
mm_buffer print_repayment(ComputationReport& report, const Loan& loan, const mm_buffer& income) {
  const mm_buffer threshold = loan.is_held() ? data_figure(loan.threshold) : 0;
  report.PrintLineYearFormat({.caption = "Less " + loan.name + " limit", .second = minus(threshold)});
  const bool is_due = is_positive(threshold) && is_above(income, threshold);
  const mm_buffer due = is_due ? print_part_of_income(report, loan, income - threshold) : mm_buffer();
  report.underline({kSecondMoney});
  report.Print("@%a%s Repayments due 31 January@%um\n", kCaption, kBold, loan.name, kSecondMoney, due, kPenceWithSign);

  if (!is_equal(due, result_figure(loan.repayment))) {
    throw std::runtime_error(strprintf("The lines of the %s give a repayment of %.2f, the tax computation has %.2f.",
                                       loan.name.c_str(), due.amount, result_figure(loan.repayment)));
  }
  return due;
}

void print_one_loan(ComputationReport& report) {
  const mm_buffer income = print_loan_income(report, caption_of_income(kStudentLoan));
  const KeptTogether block(report);
  report.blank_line();
  print_repayment(report, kStudentLoan, income);
  report.double_underline({kSecondMoney});
}

void print_each_loan(ComputationReport& report, int tax_year) {
  const mm_buffer income = print_loan_income(report, "Total income on which Loan Repayments due");
  const KeptTogether block(report);
  mm_buffer total;
  for (const Loan* loan : {&kStudentLoan, &kPostgraduateLoan}) {
    if (!loan->is_held()) continue;
    report.Print("\n\n");
    print_heading(report, loan->name + " Repayment Calculation" + (loan == &kStudentLoan ? plan_suffix(tax_year) : ""));
    print_amount_or_dash(report, caption_of_income(*loan), income, kPlain);
    total += print_repayment(report, *loan, income);
  }
  if (kStudentLoan.is_held() && kPostgraduateLoan.is_held()) {
    report.blank_line();
    report.underline({kSecondMoney});
    report.Print("@%a%s@%um\n", kCaption, kBold, "Total Loan Repayments", kSecondMoney, total, kPenceWithSign);
  }
  report.double_underline({kSecondMoney});
}

}  // namespace

bool has_loan_computation() {
  if (current_client().tax_year < kFirstYearOfLoanReport || !tax_data().Residence.get_UkResident()) return false;
  return find_year_record(student_loan_details::kRecord) || kPostgraduateLoan.is_held();
}

void AddStudentLoanComputation() {
  require_stored(Result::kStudentLoanRepayment);
  const int tax_year = current_client().tax_year;
  const bool has_two_kinds = tax_year >= kFirstYearOfPostgraduateLoans;
  head_pages(has_two_kinds ? "Student \\ Postgraduate Loan Repayment Calculation"
                           : "Student Loan Repayment Calculation" + plan_suffix(tax_year),
             print_pound_signs);
  ComputationReport report = report_of_current_year();
  const ReportColumns columns(report, kLoanColumns);
  report.blank_line();
  has_two_kinds ? print_each_loan(report, tax_year) : print_one_loan(report);
}

bool WriteStudentLoanRepaymentReport() {
  return print_on_its_own({"Student Loan Repayment Computation"}, AddStudentLoanComputation, "SLR.csv");
}

}  // namespace quay
