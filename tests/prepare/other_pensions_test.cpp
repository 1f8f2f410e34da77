#include "prepare/pensions/other_pensions.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "engine/client/hmrc_service.h"
#include "platform/dates/dates.h"
#include "store/hmrc_pensions.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

void prepare_pensions() {
  PrepareOtherPensions(main_return_areas());
}

// HMRC's service while a test runs.
class HmrcAnswers {
 public:
  HmrcAnswers(bool annual_summary, bool reports_differences) {
    hmrc_service().has_annual_summary = [=](int) { return annual_summary; };
    hmrc_service().reports_differences = [=](const PMCO_INT_REF&) { return reports_differences; };
  }
  ~HmrcAnswers() { hmrc_service() = {}; }
};

OtherPensionPayerData payer(int number, const char* name) {
  OtherPensionPayerData data;
  data.set_record_number(number);
  data.set_PensionPayerName(name);
  return data;
}

void write(const std::vector<OtherPensionPayerData>& payers) {
  OtherPensionsDA(current_client().int_ref(), current_client().tax_year).Write(payers);
}
void write(const HmrcPensionsAndStateBenefitsSummaryData& summary) {
  HmrcPensionsAndStateBenefitsSummaryDA(current_client().int_ref(), current_client().tax_year).Write(summary);
}

TEST(OtherPensions, CountInWholePoundsInEveryYear) {
  ClientYear year(2007);
  year.put(14, 1, 0, {{602, 1000.99}, {603, 200.5}, {605, date_to_int(6, 4, 2007)}});
  year.run(prepare_pensions);
  expect_fields(main_return_areas().main_return,
                {{30200, "Y"}, {30210, 799.5}, {30211, 200.5}, {30212, 1000}, {30213, 0}, {30214, "Y"}});
  expect_fields(main_return_areas().planner, {{42012, 1}, {42014, 1000.99}, {42016, 200.5}});
}

TEST(OtherPensions, OfAQualifyingPayerAreATenthFreeOfTaxUntil2017) {
  struct Case {
    int tax_year, payer, kind;
    double deduction;
  };
  for (const Case& expected : {Case{2017, 1, 2, 100}, Case{2017, 1, 1, 0}, Case{2017, 5, 2, 0}, Case{2018, 1, 2, 0}}) {
    SCOPED_TRACE(expected.tax_year * 100 + expected.payer * 10 + expected.kind);
    ClientYear year(expected.tax_year);
    write({payer(1, "Harbour Fund")});
    year.put(14, 1, 0, {{600, expected.payer}, {604, expected.kind}, {602, 1000}});
    year.run(prepare_pensions);
    expect_fields(main_return_areas().main_return, {{30212, 1000}, {30213, expected.deduction}});
  }
}

TEST(OtherPensions, MarkedAsDeductionsCountOnlyUntil1997) {
  for (const int tax_year : {1997, 1998}) {
    SCOPED_TRACE(tax_year);
    ClientYear year(tax_year);
    year.put(14, 1, 0, {{602, 1000}, {610, "Y"}});
    year.run(prepare_pensions);
    const double expected = tax_year == 1997 ? 1000 : 0;
    expect_fields(main_return_areas().main_return, {{30212, expected}, {30213, expected}});
  }
}

TEST(OtherPensions, TakeHmrcsFiguresWhereTheUserChoseThem) {
  struct Case {
    int tax_year;
    bool annual_summary;
    double gross, tax;
  };
  const Case cases[] = {
      {2017, true, 5000 + 300, 100 + 30},  // of the payer's gross
      {2017, false, 7000, 100 + 30},       // of the total
      {2005, true, 1000 + 300, 100 + 30},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(expected.gross);
    const HmrcAnswers hmrc(expected.annual_summary, false);
    ClientYear year(expected.tax_year);
    OtherPensionPayerData chosen = payer(1, "Harbour Fund");
    chosen.set_UseHmrcGrossIncome(true);
    chosen.set_HmrcGrossIncome(5000);
    chosen.set_HmrcTaxDeducted(999);
    write({chosen});
    HmrcPensionsAndStateBenefitsSummaryData totals;
    totals.set_UseHmrc_OtherPensions_Amount(true);
    totals.set_OtherPensions_Amount(7000);
    totals.set_OtherPensions_Tax(999);
    write(totals);
    year.put(14, 1, 0, {{600, 1}, {602, 1000}, {603, 100}});
    year.put(14, 2, 0, {{600, 2}, {602, 300}, {603, 30}});
    year.run(prepare_pensions);
    expect_fields(main_return_areas().main_return, {{30211, expected.tax}, {30212, expected.gross}, {30213, 0}});
  }
}

TEST(OtherPensions, ReportWhatOnlyHmrcKnows) {
  ClientYear year(2021);
  OtherPensionPayerData different = payer(1, "Harbour Fund");
  different.set_PensionPayerPayeRef("120/H1");
  different.set_PensionPayerHmrcFromDate(date_to_int(1, 5, 2020));
  different.set_PensionPayerToDate(date_to_int(1, 3, 2021));
  different.set_PensionPayerHmrcPayrollId("A7");
  OtherPensionPayerData same = payer(2, "Mutual");
  same.set_PensionPayerFromDate(date_to_int(1, 5, 2020));
  same.set_PensionPayerHmrcFromDate(date_to_int(1, 5, 2020));
  same.set_PensionPayerPayrollId("ab1");
  same.set_PensionPayerHmrcPayrollId("AB1");
  same.set_HmrcAmalgamated(true);
  write({different, same});
  HmrcPensionsAndStateBenefitsSummaryData summary;
  summary.set_SeissNetPaid(1250.5);
  summary.set_JobSeekersEndDate(date_to_int(2, 6, 2020));
  summary.set_JobSeekersTax(12.5);
  summary.set_EmploymentSupportAllowanceStartDate(date_to_int(3, 7, 2020));
  write(summary);
  {
    const HmrcAnswers silent(true, false);
    year.run(prepare_pensions);
    EXPECT_TRUE(year.warnings().empty());
  }
  const HmrcAnswers hmrc(true, true);
  year.run(prepare_pensions);
  const std::string benefits = "Exception: HMRC have provided the following Taxable Social Security Benefits:\n";
  const std::vector<std::string> expected = {
      "Exception: HMRC have provided the following details for Pension Provider Harbour Fund (120/H1)\n"
      "Start Date: 01/05/2020\nPayroll ID: A7",
      "Exception: The HMRC have provided multiple Other pension records with the same Pension provider name and / or "
      "PAYE Reference.\nWe have amalgamated the values from all of these HMRC records and matched them to ORYX Other "
      "Pension record Mutual",
      "Exception: HMRC have provided a Net Income value from SEISS figure of £1250.50",
      benefits + "Jobseekers allowance\nEnd Date: 02/06/2020\nIncome tax deducted: £12.50",
      benefits + "Employment and support allowance\nStart Date: 03/07/2020"};
  EXPECT_EQ(year.warnings(), expected);
}

}  // namespace
}  // namespace quay
