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
#include "store/hmrc_pensions.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

constexpr std::int32_t kNet = 30210, kTax = 30211, kGross = 30212, kDeduction = 30213, kPaidLater = 30214;

int tax_year() {
  return current_client().tax_year;
}

// Null when the pension names none of them.
const OtherPensionPayerData* FindPensionPayerByRecordNumber(const std::vector<OtherPensionPayerData>& payers,
                                                            std::int32_t number) {
  const auto found = std::ranges::find(payers, number, &OtherPensionPayerData::get_RecordNumber);
  return found == payers.end() ? nullptr : &*found;
}

void add_hmrc_figures(Record& main_return, const std::vector<OtherPensionPayerData>& payers) {
  for (const OtherPensionPayerData& payer : payers) {
    if (payer.get_UseHmrcGrossIncome()) main_return.add(kGross, payer.get_HmrcGrossIncome());
    if (payer.get_UseHmrcTaxDeducted()) main_return.add(kTax, payer.get_HmrcTaxDeducted());
  }
}

// Until 2017 a tenth of some pensions was free of tax.
double deduction(const Record& pension, const OtherPensionPayerData* payer) {
  constexpr int kWithoutDeduction = 1;
  if (pension.yes(610)) return pension.amount(602);
  const bool qualifies =
      tax_year() < 2018 && pension.integer(604) != kWithoutDeduction && payer && !payer->get_UseHmrcGrossIncome();
  return qualifies ? pension.amount(602) * 0.1 : 0;
}

void add_other_pensions(MainReturnAreas& areas, const std::vector<OtherPensionPayerData>& payers) {
  Record& main_return = areas.main_return;
  const bool hmrc_stands_in = tax_year() != 2005 && hmrc_has_annual_summary(tax_year());
  if (hmrc_stands_in) add_hmrc_figures(main_return, payers);
  for (const Record& pension : read_year_records(14)) {
    if (pension.yes(610) && tax_year() >= 1998) continue;
    const OtherPensionPayerData* payer = FindPensionPayerByRecordNumber(payers, pension.integer(600));
    const bool from_hmrc = hmrc_stands_in && payer;
    if (!from_hmrc || !payer->get_UseHmrcGrossIncome()) add_fields(main_return, {{kGross, 602}}, pension);
    if (!from_hmrc || !payer->get_UseHmrcTaxDeducted()) add_fields(main_return, {{kTax, 603}}, pension);
    main_return.add(kDeduction, deduction(pension, payer));
    add_count(areas.planner, 42012);
    add_fields(areas.planner, {{42016, 603}}, pension);
    if (pension.integer(605) > tax_year_end(tax_year())) main_return.set_yes(kPaidLater, true);
  }
}

void take_hmrc_totals(Record& main_return, const HmrcPensionsAndStateBenefitsSummaryData& hmrc) {
  if (hmrc.get_UseHmrc_OtherPensions_Amount()) {
    main_return.set_money(kGross, hmrc.get_OtherPensions_Amount());
    main_return.set_money(kDeduction, {});
  }
  if (hmrc.get_UseHmrc_OtherPensions_Tax()) main_return.set_money(kTax, hmrc.get_OtherPensions_Tax());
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
  if (ttdoubcmp(hmrc.get_SeissNetPaid().amount, 0) > 0) {
    warn_about_return(strprintf("Exception: HMRC have provided a Net Income value from SEISS figure of £%.2f",
                                hmrc.get_SeissNetPaid().amount));
  }
  const double jobseekers_tax = hmrc.get_JobSeekersTax().amount;
  report_benefit("Jobseekers allowance",
                 date_line("Start Date", hmrc.get_JobSeekersStartDate()) +
                     date_line("End Date", hmrc.get_JobSeekersEndDate()) +
                     (ttdoubcmp(jobseekers_tax, 0) ? strprintf("\nIncome tax deducted: £%.2f", jobseekers_tax) : ""));
  report_benefit("Incapacity benefit", date_line("Start Date", hmrc.get_IncapacityBenefitStartDate()));
  report_benefit("Employment and support allowance",
                 date_line("Start Date", hmrc.get_EmploymentSupportAllowanceStartDate()) +
                     date_line("End Date", hmrc.get_EmploymentSupportAllowanceEndDate()));
}

}  // namespace

void PrepareOtherPensions(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  OtherPensionsDA pensions(current_client().int_ref(), tax_year());
  pensions.Read();
  const auto hmrc = data_of<HmrcPensionsAndStateBenefitsSummaryDA>(current_client().int_ref(), tax_year());
  add_other_pensions(areas, pensions.get_Payers());
  if (!hmrc_has_annual_summary(tax_year())) take_hmrc_totals(main_return, hmrc);
  if (hmrc_reports_differences(current_client().int_ref())) {
    std::ranges::for_each(pensions.get_Payers(), report_payer);
    report_summary(hmrc);
  }

  areas.planner.add(42014, main_return.money(kGross));
  round_fields(main_return, {kDeduction}, TruncateForYear);
  round_fields(main_return, {kTax}, RoundUpForYear);
  round_fields(main_return, {kGross}, TruncatePounds);
  main_return.set_money(kNet, main_return.money(kGross) - main_return.money(kTax));
  round_fields(main_return, {kNet}, TruncateForYear);
  answer_question(main_return, 30200, {kNet, kTax, kGross});
}

}  // namespace quay
