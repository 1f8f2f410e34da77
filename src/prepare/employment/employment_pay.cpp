#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/client/hmrc_service.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/employment/employment.h"
#include "prepare/employment/payroll_details.h"
#include "records/main_return.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

int tax_year() {
  return current_client().tax_year;
}

std::optional<Record> single_record(const Employment& employment, int type) {
  const std::vector<Record> records = employment.year_records(type);
  return records.empty() ? std::nullopt : std::optional(records.front());
}

void warn_of_hmrc_details(const Employment& employment, const Record& pay) {
  if (!hmrc_reports_differences(current_client().int_ref())) return;
  const PersonalTax::Data::InvolvementData& ours = employment.involvement;
  const std::string employer = payer_with_reference(ours.business.name, ours.business.paye_reference);
  if (pay.yes(39)) {
    warn_about_return(
        "Exception: The HMRC have provided multiple records of employment with the same Employer Name and / or PAYE "
        "Reference.\nWe have amalgamated the values from all of these HMRC records and matched them to ORYX employment "
        "record " +
        employer);
  }
  if (pay.real(35) > 0) {
    warn_about_return(
        strprintf("Exception: HMRC have provided a Student Loan Repayment Deducted figure of £%.2f for Employment "
                  "Company %s",
                  pay.real(35), employer.c_str()));
  }
  const std::string differences =
      differing_details({pay.integer(36), pay.integer(37), pay.text(38)},
                        {ours.started, ours.ended, ours.payroll_number}, "Payroll ID / Works Number or Department");
  if (!differences.empty()) {
    warn_about_return("Exception: HMRC have provided the following details for Employment Company " + employer +
                      differences);
  }
}

// The field of the employment record that an expense counts in. 0: none.
std::int32_t expense_field(int kind, const Record& employment) {
  constexpr int kStudentLoan = 10, kPostgraduateLoan = 11;
  switch (kind) {
    case 2:
      return 31135;
    case 3:
    case 4:
    case 7:
      return 31125;
    case 5:
    case 6:
      return 31130;
    case kStudentLoan:
      return tax_year() < kFirstYearInPounds && employment.yes(31166) ? 0 : 31160;
    case kPostgraduateLoan:
      return 31170;
    default:
      return 31140;
  }
}

// Of compensation; what is left of it unused doesn't count.
mm_buffer used_exemption(const Record& sums) {
  constexpr double kExemption = 30000;
  const mm_buffer entered = sums.money(314);
  const bool says_none = entered.marker == 'N';
  const double exemption = ttdoubcmp(entered.amount, 0) == 0 && !says_none ? kExemption : entered.amount;
  return std::min(exemption, sums.amount(304));
}

}  // namespace

bool PrepareEmploymentDeductions(Employment& employment) {
  constexpr int kLastYearOfOneDeduction = 2021;
  const std::optional<Record> deductions = single_record(employment, 7);
  if (!deductions) return false;
  add_fields(employment.record, {{31120, 352}}, *deductions);
  if (tax_year() <= kLastYearOfOneDeduction) add_fields(employment.record, {{31150, 350}}, *deductions);
  return true;
}

bool PrepareSeafarersDeductions(Employment& employment) {
  const std::vector<Record> deductions = employment.year_records(175);
  for (const Record& deduction : deductions) add_fields(employment.record, {{31150, 364}}, deduction);
  return !deductions.empty();
}

bool PreparePayAndTax(Employment& employment) {
  constexpr int kYearOfPensionPayments = 2025;
  const std::optional<Record> found = single_record(employment, 1);
  if (!found) return false;
  const Record& entered = *found;
  const mm_buffer pay = entered.money(entered.yes(32) ? 30 : 2), tax = entered.money(entered.yes(33) ? 31 : 3);
  Record& record = employment.record;
  record.add(31010, pay);
  record.add(31025, tax);
  add_fields(record, {{31015, 10}, {31020, 19}, {31168, 28}, {31169, 29}}, entered);
  if (tax_year() == kYearOfPensionPayments) add_fields(record, {{31171, 44}}, entered);
  Record& planner = main_return_areas().planner;
  planner.add(42038, pay + entered.money(10) + entered.money(19));
  planner.add(42040, tax);

  record.set_text(31165, entered.text(18));
  record.set_text(31166, entered.text(22));
  if (entered.yes(18)) {
    employment.pay = {entered.money(17), tax, entered.text(tax_year() < kFirstYearInPounds ? 20 : 23)};
  } else {
    add_fields(record, {{31155, 17}}, entered);
  }
  warn_of_hmrc_details(employment, entered);
  return true;
}

bool PrepareLumpSums(Employment& employment) {
  const std::optional<Record> found = single_record(employment, 6);
  if (!found) return false;
  const Record& sums = *found;
  const mm_buffer exemption = used_exemption(sums);
  const mm_buffer reliefs = sums.money(310) + sums.money(311);
  mm_buffer taxable = sums.money(304) - reliefs - exemption;
  if (tax_year() >= kFirstYearInPounds) taxable -= sums.money(319);
  const mm_buffer from_scheme = sums.money(308) - sums.money(309);

  Record& record = employment.record;
  record.set_money(31090, exemption);
  record.set_money(31093, reliefs);
  record.set_money(31097, sums.money(309));
  record.set_money(31100, sums.money(307));
  record.set_money(31105, std::max(from_scheme.amount, 0.0));
  record.set_money(31110, std::max(taxable.amount, 0.0));
  record.set_money(31115, sums.money(305));
  record.set_text(31167, sums.text(318));
  if (sums.yes(317)) {
    employment.lump_sum = {sums.money(306), sums.money(305), sums.text(tax_year() < kFirstYearInPounds ? 313 : 320)};
    employment.lump_sum_after_exemption = std::max(sums.amount(304) - exemption.amount - sums.amount(310), 0.0);
  } else {
    add_fields(record, {{31155, 306}}, sums);
  }
  Record& planner = main_return_areas().planner;
  planner.add(42044, record.money(31100) + record.money(31105) + record.money(31110));
  planner.add(42040, record.money(31115));
  return true;
}

bool PrepareEmploymentExpenses(Employment& employment) {
  const std::vector<Record> expenses = employment.year_records(10000);
  for (const Record& expense : expenses) {
    const std::int32_t field = expense_field(expense.integer(2654), employment.record);
    if (field != 0) add_fields(employment.record, {{field, 2655}}, expense);
    add_fields(main_return_areas().planner, {{42042, 2655}}, expense);
  }
  return !expenses.empty();
}

}  // namespace quay
