#include "prepare/employment/employments.h"

#include <gtest/gtest.h>

#include "engine/client/hmrc_service.h"
#include "engine/output/box_notes.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "store/hmrc_benefits.h"
#include "store/involvements.h"
#include "store/migration_results.h"
#include "taxdata/ceased_sources.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

constexpr PMCO_INT_REF kEmployee{PMCO_INT_REF::kClient, ClientYear::kClient};

InvolvementData employment_at(const char* employer, int kind = 1) {
  InvolvementData employment;
  employment.kind = kind;
  employment.business_reference.kind = PMCO_INT_REF::kNonClient;
  employment.business.name = employer;
  employment.started = date_to_int(1, 6, 1995);
  return employment;
}

std::int32_t put_employment(const InvolvementData& employment) {
  return InvolvementsDA(kEmployee).Write(employment).number;
}

std::int32_t put_employment(const char* employer) {
  return put_employment(employment_at(employer));
}

Record employment_record(ClientYear& year, std::int32_t employment) {
  return year.practice().get_return({ClientYear::kClient, 2, employment}, fac_layout_31005_356());
}

const Record& totals() {
  return tax_data().EmploymentRecordCopy;
}

TEST(Employments, GatherPayBenefitsAndExpenses) {
  ClientYear year(2024);
  const std::int32_t job = put_employment("Harbour Tools");
  year.put(1, job, 0, {{2, 42000.75}, {3, 5880.25}});
  year.put(3, job, 1, {{154, 16}, {155, 600.40}});
  year.put(3, job, 2, {{154, 1}, {171, "N"}, {162, 10000}, {163, 10000}});
  year.put(10000, job, 1, {{2654, 2}, {2655, 120.30}});
  year.run(PrepareEmploymentData);

  const FieldValues expected = {{31010, 42000}, {31025, 5881}, {31065, 225}, {31075, 600}, {31135, 121}};
  expect_fields(employment_record(year, job), expected);
  expect_fields(employment_record(year, job), {{31005, "N"}});
  expect_fields(totals(), expected);
  expect_fields(main_return_areas().main_return, {{30010, 1}});
  expect_fields(main_return_areas().planner, {{42038, 42826.15}, {42040, 5880.25}, {42042, 120.30}});
}

TEST(Employments, TellThatOnlyCompensationHasCreditForForeignTaxOnLumpSums) {
  for (const double taxed_in_full : {0, 5000}) {
    ClientYear year(2024);
    year.put(6, put_employment("Harbour Tools"), 0, {{304, 40000}, {307, taxed_in_full}, {306, 900}, {317, 'Y'}});
    year.run(PrepareEmploymentData);
    EXPECT_EQ(year.warnings().size(), taxed_in_full > 0 ? 1U : 0U);
  }
}

TEST(Employments, KnowDirectorsOfCloseCompanies) {
  const struct {
    int kind;
    bool is_close_company;
    const char* answer;
  } cases[] = {{2, true, "Y"}, {2, false, "N"}, {1, true, "N"}};
  for (const auto& expected : cases) {
    ClientYear year(2024);
    InvolvementData employment = employment_at("Harbour Tools", expected.kind);
    employment.business.is_close_company = expected.is_close_company;
    const std::int32_t job = put_employment(employment);
    year.put(1, job, 0, {{2, 1000}});
    year.run(PrepareEmploymentData);
    expect_fields(employment_record(year, job), {{31005, expected.answer}});
  }
}

TEST(Employments, TakeHmrcsPayWhereTheUserChoseIt) {
  ClientYear year(2025);
  const std::int32_t job = put_employment("Harbour Tools");
  year.put(1, job, 0, {{2, 1000}, {3, 200}, {32, "Y"}, {33, "N"}, {31, 50}, {44, 30}});
  year.run(PrepareEmploymentData);
  expect_fields(employment_record(year, job), {{31010, 0}, {31025, 200}, {31171, 30}});
}

TEST(Employments, CountOnlyWhileTheyLast) {
  struct Case {
    DayNumber started, ended;
    bool counts;
  };
  const Case cases[] = {{date_to_int(5, 4, 2024), kNoDate, true},
                        {date_to_int(6, 4, 2024), kNoDate, false},
                        {kNoDate, date_to_int(6, 4, 2023), true},
                        {kNoDate, date_to_int(5, 4, 2023), false}};
  for (const Case& expected : cases) {
    SCOPED_TRACE(short_date(expected.started) + " to " + short_date(expected.ended));
    ClientYear year(2024);
    InvolvementData employment = employment_at("Harbour Tools");
    employment.started = expected.started;
    employment.ended = expected.ended;
    year.put(1, put_employment(employment), 0, {{2, 1000}});
    year.run(PrepareEmploymentData);
    expect_fields(main_return_areas().main_return, {{30010, expected.counts ? 1 : 0}});
  }
}

TEST(Employments, APartnershipThatEndedIsNoEmployment) {
  ClientYear year(2024);
  InvolvementData partner = employment_at("Baker & Co", 2);
  partner.business_reference.kind = PMCO_INT_REF::kBusiness;
  partner.business.kind = BusinessData::kPartnership;
  partner.ended = date_to_int(5, 4, 2024);
  year.put(1, put_employment(partner), 0, {{2, 1000}});
  year.run(PrepareEmploymentData);
  EXPECT_TRUE(source_has_ceased());
  expect_fields(main_return_areas().main_return, {{30010, 0}});
}

TEST(Employments, LumpSumsAreFreeUpToTheExemption) {
  struct Case {
    double compensation;
    mm_buffer exemption;
    double used, taxable;
  };
  const Case cases[] = {
      {20000, {}, 20000, 0}, {50000, {}, 30000, 19000}, {20000, {0, 'N'}, 0, 19000}, {50000, 10000, 10000, 39000}};
  for (const Case& expected : cases) {
    ClientYear year(2024);
    const std::int32_t job = put_employment("Harbour Tools");
    year.put(6, job, 0,
             {{304, expected.compensation},
              {305, 800.10},
              {307, 500},
              {308, 100},
              {309, 300},
              {310, 400},
              {311, 600},
              {314, expected.exemption}});
    year.run(PrepareEmploymentData);
    expect_fields(
        employment_record(year, job),
        {{31090, expected.used}, {31093, 1000}, {31100, 500}, {31105, 0}, {31110, expected.taxable}, {31115, 801}});
    expect_fields(main_return_areas().planner, {{42044, 500 + expected.taxable}});
  }
}

TEST(Employments, DeductionsMoveWithTheYears) {
  struct Case {
    int tax_year;
    double seafarers, student_loan;
  };
  for (const Case& expected : {Case{2007, 100, 0}, Case{2021, 100, 70}, Case{2022, 51, 70}}) {
    SCOPED_TRACE(expected.tax_year);
    ClientYear year(expected.tax_year);
    const std::int32_t job = put_employment("Harbour Tools");
    year.put(1, job, 0, {{2, 1000}, {22, "Y"}});
    year.put(7, job, 0, {{350, 100}, {352, 40}});
    year.put(175, job, 1, {{364, 20}});
    year.put(175, job, 2, {{364, 30.50}});
    year.put(10000, job, 1, {{2654, 10}, {2655, 70}});
    year.run(PrepareEmploymentData);
    expect_fields(employment_record(year, job),
                  {{31120, 40}, {31150, expected.seafarers}, {31160, expected.student_loan}});
    expect_fields(main_return_areas().planner, {{42042, 70}});
  }
}

TEST(Employments, DeductionsCountUpToTheIncome) {
  ClientYear year(2024);
  const std::int32_t first = put_employment("Harbour Tools"), second = put_employment("Corner Shop");
  year.put(1, first, 0, {{2, 3000}, {17, 1500}});
  year.put(10000, first, 1, {{2654, 1}, {2655, 3000}});
  year.put(10000, first, 2, {{2654, 3}, {2655, 500}});
  year.put(1, second, 0, {{2, 5000}});
  year.put(10000, second, 1, {{2654, 3}, {2655, 100}});
  year.run(PrepareEmploymentData);
  expect_fields(employment_record(year, first), {{31155, 1500}, {31140, 3000}, {31125, 500}});
  expect_fields(totals(), {{31010, 8000}, {31155, 0}, {31140, 2500}, {31125, 600}});
}

TEST(Employments, CompanyCarsReplaceEnteredAmounts) {
  ClientYear year(2024);
  const std::int32_t job = put_employment("Harbour Tools");
  year.put(3, job, 1, {{154, 29}, {155, 900}});
  year.put(3, job, 2, {{154, 30}, {155, 300}});
  year.put(4, job, 1,
           {{200, "Saloon"}, {202, date_to_int(1, 6, 2019)}, {204, 100}, {206, "Y"}, {212, 19000}, {214, 1000}});
  year.put(4, job, 2, {{200, "Estate"}, {202, date_to_int(1, 6, 2019)}, {205, 4}, {212, 40000}});
  year.put(4, job, 3, {{200, "Payrolled"}, {202, date_to_int(1, 6, 2019)}, {205, 4}, {212, 50000}, {232, "Y"}});
  year.run(PrepareEmploymentData);
  expect_fields(employment_record(year, job), {{31050, 5800}, {31055, 6950}});
  expect_fields(main_return_areas().planner, {{42038, 12750}});
  EXPECT_EQ(year.warnings().size(), 2u) << "one for each amount that is left out";

  MigrationCarBenefitCalcDA kept(kEmployee, 2024, job);
  EXPECT_TRUE(kept.Read());
  EXPECT_EQ(kept.get_Data().GetFuelBenefit().amount, 6950);
}

// The van's own is beside it.
TEST(Employments, CarsWithoutPrivateFuelLeaveTheEnteredFuel) {
  ClientYear year(2024);
  const std::int32_t job = put_employment("Harbour Tools");
  year.put(3, job, 1, {{154, 30}, {155, 8062}});
  year.put(4, job, 1, {{200, "Saloon"}, {202, date_to_int(1, 6, 2019)}, {204, 100}, {212, 20000}});
  year.put(4, job, 2, {{200, "Van"}, {202, date_to_int(1, 6, 2019)}, {206, "Y"}, {227, "Y"}});
  year.run(PrepareEmploymentData);
  expect_fields(employment_record(year, job), {{31055, 8062 + 757}});
}

TEST(Employments, ACarWithoutAPriceIsWarnedAbout) {
  ClientYear year(2024);
  year.put(4, put_employment("Harbour Tools"), 1, {{200, "Saloon"}, {204, 100}});
  year.run(PrepareEmploymentData);
  ASSERT_EQ(year.warnings().size(), 1);
  EXPECT_EQ(year.warnings()[0], "Company car Saloon: the list price is missing, so the benefit may be wrong.\n");
}

TEST(Employments, BenefitsThatMayBeDeductedCountTwice) {
  ClientYear year(2024);
  const std::int32_t job = put_employment("Harbour Tools");
  year.put(3, job, 1, {{154, 18}, {155, 150.20}, {157, "Y"}});
  year.put(3, job, 2, {{154, 19}, {155, 90}, {158, 10}, {157, "Y"}});
  year.put(3, job, 3, {{154, 7}, {155, 1000}, {185, "Y"}});
  year.put(3, job, 4, {{154, 5}, {155, 200}, {168, 20}});
  year.run(PrepareEmploymentData);
  expect_fields(employment_record(year, job), {{31080, 371}, {31135, 151}, {31085, 80}, {31125, 80}, {31040, 0}});
}

TEST(Employments, HmrcsBenefitsReplaceItemsOfTheirCategoryOnly) {
  ClientYear year(2024);
  const std::int32_t job = put_employment("Harbour Tools");
  year.put(3, job, 1, {{154, 29}, {155, 900}, {157, "Y"}});
  year.put(3, job, 2, {{154, 16}, {155, 300}, {157, "Y"}});
  year.put(3, job, 3, {{154, 18}, {155, 40}, {157, "Y"}});
  HMRCBenefitsSummaryData summary;
  summary.set_UseHMRC_CompanyCarsAndVans(true);
  summary.set_CompanyCarsAndVans(1200);
  summary.set_UseHMRC_Accomodation(true);
  summary.set_Accomodation(70);
  summary.set_Fuel(999);
  HMRCBenefitsSummaryDA(kEmployee, 2024, job).Write(summary);
  year.run(PrepareEmploymentData);
  expect_fields(employment_record(year, job),
                {{31050, 1200}, {31055, 0}, {31040, 70}, {31075, 300}, {31140, 300}, {31080, 40}, {31135, 40}});
  expect_fields(main_return_areas().planner, {{42042, 1240}});
}

TEST(Employments, ForeignTaxIsRelievedOrDeducted) {
  ClientYear year(2024);
  const std::int32_t first = put_employment("Harbour Tools"), second = put_employment("Corner Shop");
  year.put(1, first, 0, {{2, 10000}, {3, 100}, {17, 1500}, {18, "Y"}, {23, "FRA"}});
  year.put(6, first, 0, {{304, 40000}, {306, 1000}, {310, 2000}, {317, 'Y'}, {320, "DEU"}});
  year.put(1, second, 0, {{2, 1000}, {17, 99.10}});
  year.run(PrepareEmploymentData);
  const Layout& source = fac_layout_35100_204();
  expect_fields(year.practice().get_return({ClientYear::kClient, 35, 150000, 100001, 1}, source), {{35100, "FRA"},
                                                                                                   {35105, 10000},
                                                                                                   {35110, 100},
                                                                                                   {35115, 1500},
                                                                                                   {35120, 10000},
                                                                                                   {35140, "E1"},
                                                                                                   {35185, "1.0"},
                                                                                                   {35190, 4}});
  expect_fields(year.practice().get_return({ClientYear::kClient, 35, 125000, 100001, 2}, source),
                {{35100, "DEU"}, {35105, 8000}, {35115, 1000}, {35140, "E2"}, {35185, "1.29"}, {35190, 16}});
  expect_fields(main_return_areas().main_return, {{30010, 2}, {30060, "Y"}, {30061, "Y"}});
  expect_fields(employment_record(year, second), {{31155, 100}});

  foreign_tax_relief().AddPassTax(5000);
  foreign_tax_relief().ClosePass();  // leaves out the pay, and then the lump sum of the same employment
  foreign_tax_relief().ClosePass();
  year.run(PrepareEmploymentData);
  expect_fields(main_return_areas().main_return, {{30010, 1}});
  expect_fields(totals(), {{31010, 1000}});
}

TEST(Employments, PayStaysWhileALumpSumTaxedAbroadIsLeftOut) {
  ClientYear year(2023);
  const std::int32_t job = put_employment("Harbour Tools");
  year.put(1, job, 0, {{2, 10000}, {3, 700}});
  year.put(6, job, 0, {{304, 40000}, {305, 800}, {306, 1000}, {317, 'Y'}});
  year.run(PrepareEmploymentData);
  expect_fields(totals(), {{31010, 10000}, {31110, 10000}, {31115, 800}});

  foreign_tax_relief().ClosePass();
  year.run(PrepareEmploymentData);
  expect_fields(totals(), {{31010, 10000}, {31025, 700}, {31110, 0}, {31115, 0}});
}

TEST(Employments, ANonResidentDirectorWithoutPayIsNoted) {
  for (const int kind : {1, 2}) {
    ClientYear year(2024);
    year.put(40000, 0, 0, {{7600, "N"}});
    put_employment(employment_at("Harbour Tools", kind));
    year.run(PrepareEmploymentData);
    std::vector<std::string> notes;
    read_box_notes(kMainReturnNotes, 0, 0, [&](const BoxNoteLine& line) {
      notes.push_back(line.text);
      return true;
    });
    const bool is_director = kind == 2;
    expect_fields(main_return_areas().main_return, {{30010, 0}, {30098, is_director ? "Y" : ""}});
    ASSERT_EQ(notes.size(), is_director ? 1 : 0);
    if (is_director) {
      EXPECT_EQ(notes[0], "Non-resident director of Harbour Tools but received no remuneration.");
    }
  }
}

TEST(Employments, DifferencesFromHmrcAreWarnedAbout) {
  ClientYear year(2024);
  InvolvementData employment = employment_at("Harbour Tools");
  employment.business.paye_reference = "123/AB456";
  employment.payroll_number = "w17";
  const std::int32_t job = put_employment(employment);
  year.put(
      1, job, 0,
      {{2, 1000}, {35, 1234.5}, {36, employment.started}, {37, date_to_int(31, 12, 2023)}, {38, "W17"}, {39, "Y"}});
  year.run(PrepareEmploymentData);
  EXPECT_TRUE(year.warnings().empty());

  hmrc_service().reports_differences = [](const PMCO_INT_REF& client) { return client == kEmployee; };
  year.run(PrepareEmploymentData);
  hmrc_service() = {};
  const std::vector<std::string> warnings = year.warnings();
  ASSERT_EQ(warnings.size(), 3);
  EXPECT_TRUE(warnings[0].ends_with("matched them to ORYX employment record Harbour Tools (123/AB456)"));
  EXPECT_EQ(warnings[1],
            "Exception: HMRC have provided a Student Loan Repayment Deducted figure of £1234.50 for Employment Company "
            "Harbour Tools (123/AB456)");
  EXPECT_EQ(warnings[2],
            "Exception: HMRC have provided the following details for Employment Company Harbour Tools (123/AB456)\nEnd "
            "Date: 31/12/2023");
}

TEST(Employments, GiveTheSameFiguresWhenTheStepRunsAgain) {
  ClientYear year(2024);
  const std::int32_t job = put_employment("Harbour Tools");
  year.put(1, job, 0, {{2, 10000}, {17, 1500}, {18, "Y"}});
  for (int run = 0; run < 2; ++run) {
    year.run(PrepareEmploymentData);
    expect_fields(totals(), {{31010, 10000}});
    expect_fields(main_return_areas().planner, {{42038, 10000}});
    int sources = 0;
    walk_return_records(fac_layout_35100_204(), ClientYear::kClient, 35, [&](const Key&, Record&) {
      ++sources;
      return true;
    });
    EXPECT_EQ(sources, 1);
  }
}

}  // namespace
}  // namespace quay
