#include "prepare/savings/savings_interest.h"

#include <gtest/gtest.h>

#include "platform/dates/dates.h"
#include "prepare/main_return_step.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

TEST(SavingsInterest, OfBanksAndNationalSavings) {
  ClientYear year(2010);
  year.put(20, 1, 0, {{750, "Northern Savings"}});
  year.put(22, 1, 1, {{10526, "Y"}, {10528, 50}});
  year.put(67, 1, 1, {{902, 200}});
  year.put(67, 1, 2, {{902, 101.50}});
  year.put(32, 1, 0, {{1301, "Deposit"}});
  year.put(79, 1, 1, {{1302, 80}, {1306, 20}});
  year.put(19, 1, 0, {{851, 1}});
  year.put(66, 1, 1, {{4800, 100}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return,
                {{30101, 150}, {30102, 80}, {30103, 20}, {30104, 100}, {30108, 30}, {30100, "Y"}});
  expect_fields(main_return_areas().planner, {{42000, 100}, {42004, 150.75}, {42007, 1}});
}

TEST(SavingsInterest, OfAnAccountClosedBeforeTheYearIsLeftOutWithAWarning) {
  ClientYear year(2024);
  year.put(20, 1, 0, {{750, "Northern Savings"}});
  year.put(22, 1, 1, {{4853, date_to_int(5, 4, 2023)}});
  year.put(67, 1, 1, {{902, 200}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30101, 0}});
  EXPECT_EQ(year.warnings().size(), 1);
}

TEST(SavingsInterest, WithoutTaxIsPaidInFullFrom2017) {
  struct Case {
    int tax_year;
    double untaxed, net, tax;
  };
  for (const Case& expected : {Case{2016, 0, 80, 0}, Case{2017, 80, 0, 0}}) {
    SCOPED_TRACE(expected.tax_year);
    ClientYear year(expected.tax_year);
    year.put(33, 1, 0, {{1301, "Building society"}});
    year.put(80, 1, 1, {{1302, 80}, {1306, 0}});
    year.run(PrepareMainReturnData);
    expect_fields(main_return_areas().main_return,
                  {{30101, expected.untaxed}, {30102, expected.net}, {30103, expected.tax}, {30100, "Y"}});
  }
}

TEST(SavingsInterest, BelowAPoundIsDroppedWithItsTax) {
  ClientYear year(2008);
  year.put(32, 1, 0, {{1301, "Deposit"}});
  year.put(79, 1, 1, {{1302, 0.99}, {1306, 0.25}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30102, 0}, {30103, 0}, {30104, 0}, {30100, ""}});
}

TEST(SavingsInterest, OfAnOrdinaryAccountWasPartlyExemptUntil2011) {
  for (const auto& [tax_year, taxable] : {std::pair{2011, 0.0}, std::pair{2012, 60.0}}) {
    SCOPED_TRACE(tax_year);
    ClientYear year(tax_year);
    year.put(19, 1, 0, {{851, 1}});
    year.put(66, 1, 1, {{4800, 60}});
    year.run(PrepareMainReturnData);
    expect_fields(main_return_areas().main_return, {{30108, taxable}});
    expect_fields(main_return_areas().planner, {{42000, 60}});
  }
}

TEST(SavingsInterest, TaxAboveTheRateIsLoweredOrWarnedAboutUntil2000) {
  struct Case {
    double tax, kept;
    bool warned;
  };
  for (const Case& expected : {Case{20.40, 20, false}, Case{20.60, 20.60, true}}) {
    SCOPED_TRACE(expected.tax);
    ClientYear year(2000);
    year.put(32, 1, 0, {{1301, "Deposit"}});
    year.put(79, 1, 1, {{1302, 80}, {1306, expected.tax}});
    year.run(PrepareMainReturnData);
    expect_fields(main_return_areas().main_return, {{30103, expected.kept}});
    const std::vector<std::string> warnings = year.warnings();
    ASSERT_EQ(warnings.size(), expected.warned ? 1 : 0);
    if (expected.warned) {
      EXPECT_EQ(warnings[0],
                "Box 10.3 is not the expected tax due figure of £20.00. This will cause ELS rejections, so send this "
                "clients return by post.");
    }
  }
}

// Reliefs on accrued income reduce other savings, first those on government securities.
TEST(SavingsInterest, DeductionIsChargedToOneCategoryAfterTheOther) {
  ClientYear year(2010);
  year.put(42, 1, 0, {{1750, "Treasury stock"}});
  year.put(49, 1, 1, {{1801, 125}, {1802, 25}});
  year.put(49, 1, 2, {{1801, 80}});
  year.put(77, 1, 0, {{1750, "Loan stock"}});
  year.put(78, 1, 1, {{1801, 40}});
  year.put(10014, 1, 0, {{3252, 150}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30112, 70}, {30113, 25}, {30114, 95}});
  expect_fields(main_return_areas().savings_deduction, {{43103, 100}, {43104, 50}, {43109, 0}});
  expect_fields(main_return_areas().planner, {{42024, 25}, {42004, 70}});
}

// Charges on accrued income are savings too.
TEST(SavingsInterest, OfSecuritiesIncludesAccruedIncome) {
  ClientYear year(2024);
  year.put(64, 1, 0, {{3152, 30}, {3153, 12}});
  year.put(10014, 1, 0, {{3253, 2}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30114, 40}, {30100, "Y"}});
}

TEST(SavingsInterest, OfOtherSourcesJoinsTheBanksFrom2008) {
  for (const auto& [tax_year, field] : {std::pair{2007, 30114}, std::pair{2008, 30101}}) {
    SCOPED_TRACE(tax_year);
    ClientYear year(tax_year);
    year.put(24, 1, 0, {{950, "Loan to a friend"}});
    year.put(25, 1, 1, {{1000, 45}});
    year.run(PrepareMainReturnData);
    expect_fields(main_return_areas().main_return, {{field, 45}, {30100, "Y"}});
  }
}

}  // namespace
}  // namespace quay
