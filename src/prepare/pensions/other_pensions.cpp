#include "prepare/pensions/other_pensions.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/hmrc_service.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/employment/payroll_details.h"
#include "prepare/year_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/pensions.h"
#include "records/fields/planner.h"
#include "store/hmrc_pensions.h"

namespace quay {
namespace {

namespace page = main_return_page;

constexpr int kLastYearOfDeductionRecords = 1997, kYearWithoutHmrcFigures = 2005;

using namespace PersonalTax::Data;

// Null when the pension names none of them.
const OtherPensionPayerData* FindPensionPayerByRecordNumber(const std::vector<OtherPensionPayerData>& payers,
                                                            std::int32_t number) {
  const auto found = std::ranges::find(payers, number, &OtherPensionPayerData::get_RecordNumber);
  return found == payers.end() ? nullptr : &*found;
}

void add_hmrc_figures(Record& main_return, const std::vector<OtherPensionPayerData>& payers) {
  for (const OtherPensionPayerData& payer : payers) {
    if (payer.get_UseHmrcGrossIncome()) main_return.add(page::kOtherPensionsGross, payer.get_HmrcGrossIncome());
    if (payer.get_UseHmrcTaxDeducted()) main_return.add(page::kOtherPensionsTax, payer.get_HmrcTaxDeducted());
  }
}

// Until 2017 a tenth of some pensions was free of tax.
double deduction(const Record& pension, const OtherPensionPayerData* payer) {
  constexpr int kLastYear = 2017;
  if (pension.yes(other_pension::kIsDeduction)) return pension.amount(other_pension::kGross);
  const bool qualifies = current_tax_year() <= kLastYear &&
                         pension.integer(other_pension::kKind) != other_pension::kTaxedInFull && payer &&
                         !payer->get_UseHmrcGrossIncome();
  return qualifies ? pension.amount(other_pension::kGross) * 0.1 : 0;
}

void add_other_pensions(MainReturnAreas& areas, const std::vector<OtherPensionPayerData>& payers) {
  Record& main_return = areas.main_return;
  const bool hmrc_stands_in =
      current_tax_year() != kYearWithoutHmrcFigures && hmrc_has_annual_summary(current_tax_year());
  if (hmrc_stands_in) add_hmrc_figures(main_return, payers);
  for (const Record& pension : read_year_records(other_pension::kRecord)) {
    if (pension.yes(other_pension::kIsDeduction) && current_tax_year() > kLastYearOfDeductionRecords) continue;
    const OtherPensionPayerData* payer = FindPensionPayerByRecordNumber(payers, pension.integer(other_pension::kPayer));
    const bool from_hmrc = hmrc_stands_in && payer;
    if (!from_hmrc || !payer->get_UseHmrcGrossIncome()) {
      main_return.add(page::kOtherPensionsGross, pension.money(other_pension::kGross));
    }
    if (!from_hmrc || !payer->get_UseHmrcTaxDeducted()) {
      main_return.add(page::kOtherPensionsTax, pension.money(other_pension::kTax));
    }
    main_return.add(page::kOtherPensionsDeduction, deduction(pension, payer));
    add_count(areas.planner, planner_page::kOtherPensionCount);
    areas.planner.add(planner_page::kTaxOnOtherPensions, pension.money(other_pension::kTax));
    if (pension.date(other_pension::kDate) > tax_year_end(current_tax_year())) {
      main_return.set_yes(page::kHasPensionDatedAfterYear, true);
    }
  }
}

void take_hmrc_totals(Record& main_return, const HmrcPensionsAndStateBenefitsSummaryData& hmrc) {
  if (hmrc.get_UseHmrc_OtherPensions_Amount()) {
    main_return.set_money(page::kOtherPensionsGross, hmrc.get_OtherPensions_Amount());
    main_return.set_money(page::kOtherPensionsDeduction, {});
  }
  if (hmrc.get_UseHmrc_OtherPensions_Tax()) {
    main_return.set_money(page::kOtherPensionsTax, hmrc.get_OtherPensions_Tax());
  }
}

// What HMRC has told

std::string date_line(const char* name, DayNumber day) {
  return day == kNoDate ? "" : std::string("\n") + name + ": " + short_date(day);
}

void report_payer(const OtherPensionPayerData& payer) {
  const std::string name = payer_with_reference(payer.get_PensionPayerName(), payer.get_PensionPayerPayeRef());
  const std::string differences = differing_details(
      {payer.get_PensionPayerHmrcFromDate(), payer.get_PensionPayerHmrcToDate(), payer.get_PensionPayerHmrcPayrollId()},
      {payer.get_PensionPayerFromDate(), payer.get_PensionPayerToDate(), payer.get_PensionPayerPayrollId()},
      "Payroll ID");
  if (!differences.empty()) {
    warn_about_return("Exception: HMRC have provided the following details for Pension Provider " + name + differences);
  }
  if (payer.get_HmrcAmalgamated()) {
    warn_about_return(
        "Exception: The HMRC have provided multiple Other pension records with the same Pension provider name and / "
        "or PAYE Reference.\nWe have amalgamated the values from all of these HMRC records and matched them to ORYX "
        "Other Pension record " +
        name);
  }
}

void report_benefit(const char* name, const std::string& details) {
  if (details.empty()) return;
  warn_about_return(std::string("Exception: HMRC have provided the following Taxable Social Security Benefits:\n") +
                    name + details);
}

void report_summary(const HmrcPensionsAndStateBenefitsSummaryData& hmrc) {
  if (is_positive(hmrc.get_SeissNetPaid())) {
    warn_about_return(strprintf("Exception: HMRC have provided a Net Income value from SEISS figure of £%.2f",
                                hmrc.get_SeissNetPaid().amount));
  }
  const double jobseekers_tax = hmrc.get_JobSeekersTax().amount;
  report_benefit("Jobseekers allowance",
                 date_line("Start Date", hmrc.get_JobSeekersStartDate()) +
                     date_line("End Date", hmrc.get_JobSeekersEndDate()) +
                     (!is_zero(jobseekers_tax) ? strprintf("\nIncome tax deducted: £%.2f", jobseekers_tax) : ""));
  report_benefit("Incapacity benefit", date_line("Start Date", hmrc.get_IncapacityBenefitStartDate()));
  report_benefit("Employment and support allowance",
                 date_line("Start Date", hmrc.get_EmploymentSupportAllowanceStartDate()) +
                     date_line("End Date", hmrc.get_EmploymentSupportAllowanceEndDate()));
}

}  // namespace

void PrepareOtherPensions(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  OtherPensionsDA pensions(current_client().int_ref(), current_tax_year());
  pensions.Read();
  const auto hmrc = data_of<HmrcPensionsAndStateBenefitsSummaryDA>(current_client().int_ref(), current_tax_year());
  add_other_pensions(areas, pensions.get_Payers());
  if (!hmrc_has_annual_summary(current_tax_year())) take_hmrc_totals(main_return, hmrc);
  if (hmrc_reports_differences(current_client().int_ref())) {
    std::ranges::for_each(pensions.get_Payers(), report_payer);
    report_summary(hmrc);
  }

  areas.planner.add(planner_page::kOtherPensions, main_return.money(page::kOtherPensionsGross));
  round_fields(main_return, {page::kOtherPensionsDeduction}, TruncateForYear);
  round_fields(main_return, {page::kOtherPensionsTax}, RoundUpForYear);
  round_fields(main_return, {page::kOtherPensionsGross}, TruncatePounds);
  main_return.set_money(page::kOtherPensionsNet,
                        main_return.money(page::kOtherPensionsGross) - main_return.money(page::kOtherPensionsTax));
  round_fields(main_return, {page::kOtherPensionsNet}, TruncateForYear);
  answer_question(main_return, page::kHasPensionsOrBenefits,
                  {page::kOtherPensionsNet, page::kOtherPensionsTax, page::kOtherPensionsGross});
}

}  // namespace quay
