#include <algorithm>
#include <vector>

#include "host/warnings/file_warnings.h"
#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "rules/rates.h"
#include "rules/student_loans.h"

// What an employer has taxed or collected already, and the year would count once more.

namespace quay {
namespace {

constexpr int kFirstYearOfTaxedShares = 1999;  // by the payroll, whatever the scheme: FA 1998 s67 to s69

// The threshold is that of each employment, as the payroll takes it: a job of a few months passes it with less pay.
void warn_of_loan(FileWarnings& warnings, const JsonValue& year, const std::string& loan, const std::string& word,
                  const char* none) {
  const auto threshold = GetRates(std::stoi(year.name)).find_figure("student_loans." + loan + "_threshold");
  if (!threshold) return;
  std::vector<const JsonValue*> jobs;
  for (const JsonValue& job : entries_of(year, "employments")) jobs.push_back(&job);
  if (const JsonValue* minister = year.member("minister")) jobs.push_back(minister);
  const std::string deducted = word + "_deducted";
  const bool pays_by_payroll =
      std::ranges::any_of(jobs, [&](const JsonValue* job) { return amount_in(job, deducted); });
  for (const JsonValue* job : jobs) {
    if (job->member(deducted) || says_yes(job, "part_time_teacher")) continue;
    if (!is_above(pounds_in(*job, "pay") + pounds_in(*job, "stipend"), pays_by_payroll ? 0 : *threshold)) continue;
    warnings.add(
        *job, "the payroll may have taken repayments of the client's loan, but all are billed with the tax. Say \"" +
                  deducted +
                  "\", from the P60 or the payslips, if only 0. If the course ended in this tax year, say \"" + word +
                  "\": " + none + ", and enter the loan only from the next year on");
  }
}

// The benefit is that of the average: ITEPA 2003 s182.
void warn_of_half_a_loan(FileWarnings& warnings, const JsonValue& loan) {
  if (!amount_in(&loan, "balance_at_end")) {
    warnings.add(
        *loan.member("balance_at_end"),
        "is 0, which leaves out half the benefit. Enter what was owed just before the loan was repaid, and that day as "
        "\"ended\"");
  }
  if (!amount_in(&loan, "balance_at_start")) {
    warnings.add(*loan.member("balance_at_start"),
                 "is 0, which leaves out half the benefit. Enter what was first lent, and that day as \"started\"");
  }
}

void warn_of_shares(FileWarnings& warnings, const JsonValue& year) {
  if (std::stoi(year.name) < kFirstYearOfTaxedShares) return;
  double most_pay = 0;
  for (const JsonValue& job : entries_of(year, "employments")) most_pay = std::max(most_pay, pounds_in(job, "pay"));
  for (const char* list : {"share_schemes", "management_incentive_options", "employment_shares"}) {
    for (const JsonValue& shares : entries_of(year, list)) {
      const JsonValue* amount = amount_in(&shares, "amount");
      if (!amount || shares.member("in_pay") || says_yes(&shares, "unlisted")) continue;
      if (is_above(amount->value.get<double>(), most_pay)) continue;
      warnings.add(
          *amount,
          "is taxed beside the pay, though the P60 of a listed employer has it in the pay. Say \"in_pay\", true or "
          "false");
    }
  }
}

void warn_of_employers_schemes(FileWarnings& warnings, const JsonValue& year) {
  if (entries_of(year, "employments").empty()) return;
  for (const JsonValue& contribution : entries_of(year, "employers_scheme")) {
    if (!amount_in(&contribution, "paid") || contribution.member("deducted_from_pay")) continue;
    warnings.add(contribution,
                 "comes off the income, though what a payroll took before tax is off the P60's pay already. Say "
                 "\"deducted_from_pay\", true or false");
  }
}

void warn_of_payrolled_benefits(FileWarnings& warnings, const JsonValue& job) {
  const JsonValue* payrolled = amount_in(&job, "payrolled_benefits");
  if (!payrolled) return;
  for (const char* list : {"benefits", "cars", "vans"}) {
    for (const JsonValue& benefit : entries_of(job, list)) {
      if (benefit.member("payrolled")) continue;
      warnings.add(
          benefit,
          "is taxed beside the pay, which has \"payrolled_benefits\" in it. Say here \"payrolled\", true or false");
    }
  }
}

// From that day on new diesel cars had to meet the standard that spares the supplement, but for the last of a series.
void warn_of_diesel(FileWarnings& warnings, const JsonValue& car) {
  constexpr std::string_view kFirstDayOfStandard = "2021-01-01";
  if (!says(&car, "fuel", "diesel") || text_in(car, "registered") < kFirstDayOfStandard) return;
  warnings.add(
      *car.member("fuel"),
      "bears the diesel supplement, from which nearly all cars registered since 2021 are free. Say \"clean_diesel\", "
      "or \"diesel_with_supplement\" of one that doesn't meet RDE2");
}

// Of a year that was copied from the one before.
void warn_of_vehicle_of_earlier_year(FileWarnings& warnings, const JsonValue& vehicle, int tax_year) {
  const JsonValue* until = vehicle.member("until");
  if (!until || day_in(vehicle, "until") >= tax_year_start(tax_year)) return;
  warnings.add(*until,
               "is before this tax year, so nothing is taxed. Take \"until\" out if the client still has it, else the "
               "whole entry");
}

}  // namespace

void warn_of_pay(FileWarnings& warnings, const JsonValue& year) {
  if (const std::string plan = text_in(year, "student_loan"); !plan.empty() && plan != "none") {
    const bool is_plan_1 = plan == "plan_4" && std::stoi(year.name) < kFirstYearOfLoanPlan4;
    warn_of_loan(warnings, year, is_plan_1 ? "plan_1" : plan, "student_loan", "\"none\"");
  }
  if (says_yes(&year, "postgraduate_loan")) warn_of_loan(warnings, year, "postgraduate", "postgraduate_loan", "false");
  warn_of_shares(warnings, year);
  warn_of_employers_schemes(warnings, year);
  for (const JsonValue& job : entries_of(year, "employments")) {
    warn_of_payrolled_benefits(warnings, job);
    for (const JsonValue& loan : entries_of(job, "loans")) warn_of_half_a_loan(warnings, loan);
    for (const JsonValue& car : entries_of(job, "cars")) warn_of_diesel(warnings, car);
    for (const char* list : {"cars", "vans"}) {
      for (const JsonValue& vehicle : entries_of(job, list)) {
        warn_of_vehicle_of_earlier_year(warnings, vehicle, std::stoi(year.name));
      }
    }
  }
}

}  // namespace quay
