#include "reports/supplements/child_benefit_report.h"

#include <string>

#include "engine/client/current_client.h"
#include "reports/layouts.h"
#include "reports/report_frame.h"
#include "reports/supplements/stored_lines.h"
#include "taxdata/numbered_figures.h"

namespace quay {
namespace {

using enum Result;

constexpr int kLastYearWithDeductions = 2015;
constexpr int kFirstYearOfSlowerWithdrawal = 2025;  // 1% of the benefit for each £200, not £100

constexpr StoredLine kWayToNetIncome[] = {
    {"Total Income", kTotalIncomeOfAllSources, kSecondMoney, kSpaceBelow},
    {"Total deductions(exc. trade union death benefits)", kDeductionsForTheCharge, kFirstMoney},
    {"Payments to registered pension schemes", kPensionPaymentsForTheCharge, kFirstMoney},
    {"Gross gift aid payments", kGiftAidForTheCharge, kFirstMoney},
    {"", kAllThatComesOffForTheCharge, kSecondMoney, kUnlessZero},
};

void print_line(ComputationReport& report, std::string_view caption, int column, const mm_buffer& amount) {
  report.Print("@%s@%um\n", kCaption, caption, column, amount, exact_format(amount));
}

void print_part(ComputationReport& report, std::string_view rate, const mm_buffer& part) {
  report.Print("@%s\n", kSecondMoney, rate);
  report.underline({kSecondMoney});
  report.PrintLine({.second = part}, exact_format(part));
  report.blank_line();
}

void print_income(ComputationReport& report, int tax_year) {
  if (tax_year <= kLastYearWithDeductions) {
    print_stored_lines(report, kWayToNetIncome);
    report.PrintLineYearFormat({.caption = "Payments from settlor-interested trusts",
                                .second = data_figure(Datum::kPaymentsOfSettlorInterestedTrusts)});
    report.underline({kSecondMoney});
  }
  print_line(report, "Adjusted net income for Child Benefit charge", kSecondMoney, result_figure(kAdjustedNetIncome));
  report.blank_line();
  print_line(report, "Income limit", kSecondMoney, -data_figure(Datum::kChildBenefitChargeLimit));
  report.underline({kSecondMoney});
  print_line(report, "Adjusted net income in excess of income limit", kSecondMoney,
             result_figure(kIncomeOverTheChildBenefitLimit));
  print_part(report, tax_year < kFirstYearOfSlowerWithdrawal ? "@ 1% " : "@ 0.5% ",
             result_figure(kPerCentOfChildBenefitToPayBack));
}

void print_charge(ComputationReport& report) {
  const mm_buffer benefit = to_pounds(data_figure(Datum::kChildBenefit), kTruncate);
  const double one_per_cent = result_figure(kOnePerCentOfChildBenefit);
  print_line(report, "Child Benefits received", kSecondMoney, benefit);
  print_part(report, "@ 1% ", one_per_cent);

  const std::string product = "£" + figure_text(result_figure(kPerCentOfChildBenefitToPayBack), kPounds) + " x £" +
                              figure_text(one_per_cent, exact_format(one_per_cent));
  print_line(report, "    (A) Child Benefit charge (" + product + ")", kFirstMoney,
             result_figure(kChildBenefitByIncome));
  print_line(report, "    (B) Child Benefits received", kFirstMoney, benefit);
  report.underline({kSecondMoney});
  report.Print("@%a%s@%um\n", kCaption, kBold, "Tax charge on Child Benefit (lower of A and B)", kSecondMoney,
               result_figure(kChildBenefitCharge), kPounds);
}

}  // namespace

bool WriteChildBenefitChargeReport() {
  require_stored(kChildBenefitCharge);
  return print_on_its_own({"High Income Child Benefit charge"}, [] {
    head_pages("High Income Child Benefit charge calculation", print_pound_signs);
    ComputationReport report = report_of_current_year();
    const ReportColumns columns(report, kComputationColumns);
    print_income(report, current_client().tax_year);
    print_charge(report);
  });
}

}  // namespace quay
