#include "prepare/pensions/state_benefits.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "platform/dates/dates.h"
#include "store/hmrc_pensions.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

using PersonalTax::Data::HmrcPensionsAndStateBenefitsSummaryDA;
using PersonalTax::Data::HmrcPensionsAndStateBenefitsSummaryData;

void prepare_benefits() {
  PreparePensionsAndBenefits(main_return_areas());
}

TEST(StateBenefits, FillTheBoxOfTheirKind) {
  ClientYear year(2010);
  year.put(68, 1, 0, {{5353, date_to_int(5, 4, 2010)}, {5356, 5000.9}, {5362, 900.5}, {5363, 180.1}});
  for (int kind = 1; kind <= 10; ++kind) year.put(12, kind, 0, {{504, kind}, {505, kind * 100 + 0.9}, {509, kind}});
  year.put(69, 1, 0, {{5403, 50.9}});
  year.run(prepare_benefits);
  const MainReturnAreas& areas = main_return_areas();
  expect_fields(areas.main_return, {{30200, "Y"},
                                    {30201, 5000},
                                    {30202, 200},
                                    {30203, 100},
                                    {30204, 300},
                                    {30205, 50},
                                    {30206, 500},
                                    {30207, 1201},
                                    {30208, 7},
                                    {30209, 700},
                                    {30214, ""},
                                    {30215, 600}});
  const UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  EXPECT_EQ(unrecorded.BenefitKind9Amount.amount, 900);
  EXPECT_EQ(unrecorded.BenefitKind9Tax.amount, 9);
  EXPECT_EQ(unrecorded.StatePensionLumpSum.amount, 900.5);
  EXPECT_EQ(unrecorded.StatePensionTax.amount, 180.1);
  expect_fields(areas.planner, {{42008, 5000.9 + 200.9 + 600.9}, {42009, 1}, {42010, 2800 + 6 * 0.9 + 50.9}});
}

TEST(StateBenefits, CountAFurtherStatePensionWithTheFirstUntil2009) {
  ClientYear year(2009);
  year.put(68, 1, 0, {{5353, date_to_int(6, 4, 2009)}, {5356, 5000}});
  year.put(12, 1, 0, {{504, 6}, {505, 600}});
  year.run(prepare_benefits);
  expect_fields(main_return_areas().main_return, {{30201, 5600}, {30214, "Y"}, {30215, 0}});
}

TEST(StateBenefits, LeaveTheQuestionOpenWithoutAny) {
  ClientYear year(2024);
  year.run(prepare_benefits);
  expect_fields(main_return_areas().main_return, {{30200, ""}, {30201, 0}});
}

TEST(StateBenefits, GiveWayToEachFigureOfHmrcThatTheUserChose) {
  ClientYear year(2024);
  year.put(68, 1, 0, {{5356, 3000}, {5362, 100}, {5363, 20}});
  year.put(68, 2, 0, {{5356, 4000}});
  year.put(12, 1, 0, {{504, 7}, {505, 500}, {509, 50}});
  year.put(12, 2, 0, {{504, 9}, {505, 600}, {509, 60}});
  year.put(69, 1, 0, {{5403, 700}});
  HmrcPensionsAndStateBenefitsSummaryData hmrc;
  hmrc.set_StatePension_Amount(9000);
  hmrc.set_StatePension_Tax(30);
  hmrc.set_StatePension_LumpSum(150);
  hmrc.set_IncapacityBenefit_Amount(1200);
  hmrc.set_IncapacityBenefit_Tax(120);
  hmrc.set_JobSeekersAllowance(800);
  HmrcPensionsAndStateBenefitsSummaryDA summary(current_client().int_ref(), 2024);
  summary.Write(hmrc);
  year.run(prepare_benefits);
  const Record& main_return = main_return_areas().main_return;
  expect_fields(main_return, {{30201, 7000}, {30205, 700}, {30208, 50}, {30209, 500}});

  hmrc.set_UseHmrc_StatePension_Amount(true);
  hmrc.set_UseHmrc_StatePension_LumpSum(true);
  hmrc.set_UseHmrc_IncapacityBenefit_Amount(true);
  hmrc.set_UseHmrc_JobSeekersAllowance(true);
  summary.Write(hmrc);
  AllocMainReturnAreas();
  year.run(prepare_benefits);
  const UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  expect_fields(main_return, {{30201, 9000}, {30205, 800}, {30208, 50}, {30209, 1200}});
  expect_fields(main_return_areas().planner, {{42008, 7000}, {42009, 2}});
  EXPECT_EQ(unrecorded.StatePensionLumpSum.amount, 150);
  EXPECT_EQ(unrecorded.StatePensionTax.amount, 20);
  EXPECT_EQ(unrecorded.BenefitKind9Amount.amount, 0);
  EXPECT_EQ(unrecorded.BenefitKind9Tax.amount, 60);

  hmrc.set_UseHmrc_StatePension_Tax(true);
  hmrc.set_UseHmrc_IncapacityBenefit_Tax(true);
  summary.Write(hmrc);
  AllocMainReturnAreas();
  year.run(prepare_benefits);
  expect_fields(main_return, {{30208, 120}});
  EXPECT_EQ(unrecorded.StatePensionTax.amount, 30);
  EXPECT_EQ(unrecorded.BenefitKind9Tax.amount, 0);
}

TEST(StateBenefits, WarnWhenAClientOfPensionAgeHasNoStatePension) {
  struct Case {
    int tax_year;
    bool woman;
    DayNumber born;
    double pension;
    std::string warning;
  };
  const std::string how_to_end_it = "\nEnter it as \"state_pension\", or 0 if the client has none or puts it off.";
  const std::string later = "Exception: Client is of state pension age, but no state pension has been entered";
  const Case cases[] = {
      {2010, true, date_to_int(20, 3, 1950), 0, "Exception: Client is over 60 but no state pension has been entered"},
      {2010, true, date_to_int(2, 4, 1950), 0, ""},
      {2010, false, date_to_int(20, 3, 1945), 0, "Exception: Client is over 65 but no state pension has been entered"},
      {2010, false, date_to_int(20, 3, 1950), 0, ""},
      {2011, false, date_to_int(5, 4, 1946), 0, later},
      {2011, false, date_to_int(6, 4, 1946), 0, ""},
      {2024, false, date_to_int(5, 4, 1958), 0, later},
      {2024, false, date_to_int(5, 4, 1958), 8000, ""},
      {2024, false, kNoDate, 0, ""},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(std::to_string(expected.tax_year) + " " + iso_date(expected.born));
    ClientYear year(expected.tax_year);
    year.put(68, 1, 0, {{5356, expected.pension}});
    current_client().client.date_of_birth = expected.born;
    current_client().client.gender = expected.woman ? ClientRecord::kFemale : ClientRecord::kMale;
    year.run(prepare_benefits);
    const auto warnings = year.warnings();
    EXPECT_EQ(warnings,
              expected.warning.empty() ? std::vector<std::string>{} : std::vector{expected.warning + how_to_end_it});
  }
}

}  // namespace
}  // namespace quay
