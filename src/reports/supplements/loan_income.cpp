#include "reports/supplements/loan_income.h"

#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "engine/client/current_client.h"
#include "reports/section.h"
#include "rules/student_loans.h"
#include "rules/tax_years.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using Lines = std::initializer_list<std::pair<const char*, mm_buffer>>;

mm_buffer in_clients_favour(const mm_buffer& amount, Section::SignRule sign) {
  return to_pounds(amount, sign == Section::kKeeps ? kTruncate : kRoundUp);
}

Section section_of(ComputationReport& report, std::string title, Section::SignRule sign, Lines lines) {
  Section section(report, std::move(title), sign);
  for (const auto& [caption, amount] : lines)
    section.AddLine(caption, in_clients_favour(amount, sign), Section::kUnlessZero);
  return section;
}

// Of a job only the totals are rounded, so each line shows what it adds to the rounded sum.
Section section_of_job(ComputationReport& report, std::string title, Section::SignRule sign, Lines lines) {
  Section section(report, std::move(title), sign);
  mm_buffer sum;
  for (const auto& [caption, amount] : lines) {
    const mm_buffer before = in_clients_favour(sum, sign);
    sum += amount;
    section.AddLine(caption, in_clients_favour(sum, sign) - before, Section::kUnlessZero);
  }
  return section;
}

// The lines below name their figures by the numbers of data/computation/figures.rules.
double data(std::initializer_list<std::int32_t> ids) {
  double sum = 0;
  for (const std::int32_t id : ids) sum += data_figure(Datum{id});
  return sum;
}

Section earnings_of(ComputationReport& report, const std::string& title, const EmploymentEarnings& job) {
  return section_of_job(report, title + " ( " + job.name + " )", Section::kKeeps,
                        {{"Earnings", job.p60_earnings},
                         {"Less Payroll benefits included above", minus(job.payroll_benefits)},
                         {"Tips and other payments", job.tips + job.non_p60_earnings},
                         {"Pension contribution – payment from HMRC", job.pension_payment_from_hmrc},
                         {"Vouchers, Credit Cards and Excess mileage allowance", job.vouchers + job.mileage_allowance},
                         {"Expenses payments received and balancing charges", job.expenses_received}});
}

Section expenses_of(ComputationReport& report, const EmploymentEarnings& job) {
  return section_of_job(report, "", Section::kNegates,
                        {{"Business travel and subsistence expenses", job.travel_expenses},
                         {"Fixed deductions for expenses", job.fixed_deductions},
                         {"Professional fees and subscriptions", job.professional_fees},
                         {"Other expenses and capital allowances", job.other_expenses}});
}

Section shares_and_lump_sums(ComputationReport& report) {
  return section_of(report, "", Section::kKeeps,
                    {{"Share schemes", data({1021})},
                     {"Taxable lump sums", data({10115})},
                     {"Lumps sums or benefits from an Employer Financed Retirement Benefits Scheme", data({10116})},
                     {"Redundancy and compensation payments", data({10117, 1112})}});
}

Section employment_reliefs(ComputationReport& report) {
  return section_of(report, "", Section::kNegates,
                    {{"Seafarers' earnings deduction", data({10123})},
                     {"Foreign earnings not taxable in UK", data({10118})},
                     {"Foreign tax not claimed as a relief", data({10124})}});
}

Section other_earned_income(ComputationReport& report) {
  return section_of(report, "", Section::kKeeps,
                    {{"Ministers", data({1111, 1114}) - data({1115, 1116, 1118})},
                     {"Self employment", data({1031})},
                     {"Lloyds Underwriters", data({1131})},
                     {"Partnership", data({1041})},
                     {"Furnished Holiday Lets", data({1051, 1058})},
                     {"State Pension", data({10015})},
                     {"Pension", data({10093})},
                     {"State Benefits", data({10016, 10017, 10018, 10020, 10021, 10094})},
                     {"Transition profit", result_figure(Result::kTransitionProfit)}});
}

Section unearned_income(ComputationReport& report, int tax_year) {
  const double taxed_fund_interest = tax_year >= kFirstYearOfSavingsAllowance ? data({10081, 10041}) : 0;
  const double dividends = tax_year >= kFirstYearOfDividendAllowance ? data({10084, 10085, 10086, 10087})
                                                                     : data({10011, 10012, 10013, 10014});
  return section_of(report, "", Section::kKeeps,
                    {{"Partnership savings and dividends", data({1042, 1043, 1044})},
                     {"UK land and property", data({1059})},
                     {"Foreign pensions, benefits, land and property, interest, dividends and gains",
                      result_figure(Result::kForeignIncomeForStudentLoans)},
                     {"Trust income", result_figure(Result::kTrustIncome)},
                     {"UK interest", data({1005, 1006, 1007, 1008, 1009, 10010}) + taxed_fund_interest},
                     {"UK dividends and tax credits", dividends + data({100100})},
                     {"Jobseeker's allowance", data({10019})},
                     {"Chargeable event gains", data({10025, 10026, 10027})},
                     {"Other Income", result_figure(Result::kRestOfOtherIncome)}});
}

Section deductions(ComputationReport& report) {
  return section_of(report, "Deductions", Section::kNegates,
                    {{"Losses from self employment", data({1032})},
                     {"Losses from Lloyds underwriters", data({1132})},
                     {"Losses from partnership", result_figure(Result::kLossesOfPartnerships)},
                     {"Losses from UK land and property", data({1053})},
                     {"Losses from Foreign property", data({10614})},
                     {"Post cessation expenses", data({10031})},
                     {"Pension payments", data({10033, 10063, 10065, 10066})}});
}

// A subtotal is printed only when more is to come.
class LoanIncome {
 public:
  LoanIncome(ComputationReport& report, int tax_year)
      : report_(report),
        shares_(shares_and_lump_sums(report)),
        reliefs_(employment_reliefs(report)),
        earned_(other_earned_income(report)),
        unearned_(unearned_income(report, tax_year)),
        deductions_(deductions(report)) {
    for (const EmploymentEarnings& job : tax_data().GetStudentLoanEarnings()) {
      if (is_zero(job.total_earnings) && is_zero(job.total_deductions)) continue;  // of another year
      jobs_.push_back(job);
      if (job.in_teachers_scheme && tax_year < kFirstYearOfPostgraduateLoans) teaching_.push_back(job);
    }
  }

  mm_buffer print(std::string_view caption_of_total) {
    print_employments();
    print_shares_and_reliefs();
    if (!teaching_.empty()) print_teaching_left_out();
    if (!jobs_.empty()) print_employment_total();
    print_other_earned_income();
    if (unearned_.has_lines()) print_unearned_income();
    const KeptTogether block(report_);
    deductions_.PrintWithTotal(kSecondMoney);
    total_ += deductions_.GetTotal();
    report_.underline({kSecondMoney});
    print_amount_or_dash(report_, caption_of_total, total_, kBold);
    return total_;
  }

 private:
  static constexpr std::string_view kAllIncome = "Total income for Student Loan purposes";

  bool has_more_of_employments() const { return shares_.has_lines() || reliefs_.has_lines() || !teaching_.empty(); }

  void print_job(const std::string& title, const EmploymentEarnings& job) {
    earnings_of(report_, title, job).PrintWithTotal(kFirstMoney);
    report_.blank_line();
    expenses_of(report_, job).PrintWithTotal(kFirstMoney);
  }

  void print_ruled(int column, const mm_buffer& amount) {
    report_.underline({column});
    report_.Print("@%um\n", column, amount, kPounds);
  }

  void print_subtotal(std::string_view caption) {
    report_.Print("@%a%s@%um\n\n", kCaption, kBold, caption, kSecondMoney, total_, kPounds);
  }

  void add_with_subtotal(const mm_buffer& amount, std::string_view caption = {}) {
    if (is_zero(amount)) return;
    const bool is_first = is_zero(total_);
    total_ += amount;
    if (!caption.empty()) {
      report_.underline({kSecondMoney});
      print_subtotal(caption);
    } else {
      is_first ? report_.blank_line() : print_ruled(kSecondMoney, total_);
    }
  }

  void add(const mm_buffer& amount, bool more_is_to_come, std::string_view caption = {}) {
    if (more_is_to_come) return add_with_subtotal(amount, caption);
    total_ += amount;
  }

  void print_employments() {
    for (const EmploymentEarnings& job : jobs_) {
      const KeptTogether block(report_);
      print_job("Employment", job);
      const bool stops_at_nothing = is_above(job.total_deductions, job.total_earnings);
      if (has_more_of_employments() || stops_at_nothing) print_ruled(kSecondMoney, job.net_earnings);
    }
    const KeptTogether block(report_);
    total_ = data_figure(Datum::kNetPayOfAllEmployments);
    report_.Print("\n%a%s\n", kBold, "Net income from all employments");
    print_ruled(kSecondMoney, total_);
  }

  void print_shares_and_reliefs() {
    const KeptTogether block(report_);
    if (shares_.has_lines() || reliefs_.has_lines()) report_.Print("%a%s\n", kBold, "Share Schemes and Lump Sums");
    shares_.PrintWithTotal(kFirstMoney);
    add(shares_.GetTotal(), reliefs_.has_lines() || !teaching_.empty());
    reliefs_.PrintWithTotal(kFirstMoney);
    add(reliefs_.GetTotal(), !teaching_.empty());
  }

  // Part-time teachers whose loan is repaid for them owe nothing on what that pay adds.
  void print_teaching_left_out() {
    const KeptTogether block(report_);
    for (const EmploymentEarnings& job : teaching_) {
      print_job("Part-time teacher's excluded income", job);
      print_ruled(kFirstMoney, job.net_earnings);
    }
    const mm_buffer pay = tax_data().LoanAndSlicingFigures[LoanFigure::kEarningsInTeachersScheme];
    const mm_buffer limit = data_figure(Datum::kStudentLoanThreshold);
    report_.Print("%a%s\n", kBold, "Total part-time teachers excluded income");
    print_ruled(kFirstMoney, pay);
    report_.PrintLineYearFormat({.caption = "Limit", .first = minus(limit)});
    report_.underline({kFirstMoney});
    print_amount_or_dash(report_, "", minus(excess(pay, limit)), kPlain);
    total_ -= excess(pay, limit);
  }

  void print_employment_total() {
    const KeptTogether block(report_);
    if (earned_.has_lines() || unearned_.has_lines()) {
      report_.underline({kSecondMoney});
      print_subtotal("Total Employment");
    } else if (deductions_.has_lines()) {
      if (has_more_of_employments()) report_.underline({kSecondMoney});
      print_subtotal(kAllIncome);
    }
  }

  void print_other_earned_income() {
    const KeptTogether block(report_);
    earned_.PrintWithTotal(kSecondMoney);
    add(earned_.GetTotal(), unearned_.has_lines() || deductions_.has_lines(),
        unearned_.has_lines() ? "Total earned income" : kAllIncome);
  }

  void print_unearned_income() {
    const KeptTogether block(report_);
    const mm_buffer all = unearned_.GetTotal(), counted = unearned_income_for_loans(all);
    unearned_.PrintLines(kFirstMoney);
    report_.underline({kFirstMoney});
    report_.Print("@%a%s@%um\n\n", kCaption, kBold, "Total unearned income", kFirstMoney, all, kPounds);
    print_amount_or_dash(report_, "Plus total unearned income if more than £2,000", counted, kPlain);
    add(counted, deductions_.has_lines(), kAllIncome);
  }

  ComputationReport& report_;
  std::vector<EmploymentEarnings> jobs_, teaching_;
  Section shares_, reliefs_, earned_, unearned_, deductions_;
  mm_buffer total_;
};

}  // namespace

mm_buffer print_loan_income(ComputationReport& report, std::string_view caption_of_total) {
  return LoanIncome(report, current_client().tax_year).print(caption_of_total);
}

void print_amount_or_dash(ComputationReport& report, std::string_view caption, const mm_buffer& amount, int attribute) {
  report.Print("@%a%s", kCaption, attribute, caption);
  if (is_zero(amount)) return report.Print("@%s\n", kSecondMoney, "- ");
  report.Print("@%um\n", kSecondMoney, amount, kPounds);
}

}  // namespace quay
