#include "prepare/reliefs/pension_contribution_checks.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "platform/dates/dates.h"
#include "records/main_return.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

constexpr std::int32_t kClient = ClientYear::kClient;

void be_aged(int age) {  // when the tax year begins
  current_client().client.date_of_birth = add_years(tax_year_start(current_client().tax_year), -age);
}

std::vector<std::string> only(const std::string& warning) {
  return warning.empty() ? std::vector<std::string>{} : std::vector{warning};
}

const std::string kAssumed =
    "  This is not a definitive test, this warning is based on assumed net relevant earnings of £";

TEST(RetirementAnnuityCheck, ComparesWithTheShareOfEarningsForTheClientsAge) {
  struct Case {
    int age;
    double earnings, premiums;
    std::string warning;
  };
  const auto exceeds = [](const char* percent, const char* earnings) {
    return std::string("The Retirement Annuity premiums exceed ") + percent +
           "% of net relevant earnings.  Please check the contributions." + kAssumed + earnings +
           " and takes no account of any unused relief that may be available.";
  };
  const Case cases[] = {
      {55, 40000, 9000, exceeds("20", "40000.00")},
      {55, 40000, 8000, ""},
      {50, 40000, 7001, exceeds("17.5", "40000.00")},
      {56, 40000, 9001, exceeds("22.5", "40000.00")},
      {61, 40000, 11001, exceeds("27.5", "40000.00")},
      {55, 40000, 45000, "The Retirement Annuity premiums of £45000.00 exceeds the net relevant earnings of £40000.00"},
      {55, -100, 9000, ""},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(expected.premiums);
    ClientYear year(2005);
    be_aged(expected.age);
    year.practice().put_return({kClient, 2, 1}, fac_layout_31005_356(), {{31010, expected.earnings}});
    main_return_areas().main_return.set_money(30506, expected.premiums);
    year.run(ValidateRetirementAnnuityPremiums);
    EXPECT_EQ(year.warnings(), only(expected.warning));
  }
}

TEST(PersonalPensionCheck, ComparesWithEarningsAndTheLeastLimit) {
  struct Case {
    int tax_year, age;
    double earnings, contributions;
    std::string percent, earnings_shown;  // empty: no warning
    std::string least = "";
  };
  const Case cases[] = {
      {2010, 30, 2000, 3000, "", ""},  // up to 3,600 without earnings
      {2010, 30, 2000, 3700, "100", "2000.00", "for personal pensions £3600, "},
      {2010, 30, 9000, 8900, "", ""},
      {2007, 36, 40000, 40000, "", ""},  // the limits by age have ended
      {2007, 36, 40000, 40001, "100", "40000.00"},
      {2007, 76, 40000, 8001, "", ""},
      {2005, 36, 40000, 8001, "20", "40000.00"},
      {2005, 35, 40000, 7001, "17.5", "40000.00"},
      {2005, 35, 40000, 7000, "", ""},
      {2001, 61, -500, 10, "40", "0.00"},
      {2001, 61, -500, 0, "", ""},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(std::to_string(expected.tax_year) + " " + std::to_string(expected.contributions));
    ClientYear year(expected.tax_year);
    be_aged(expected.age);
    year.practice().put_return({kClient, 2, 1}, fac_layout_31005_356(), {{31010, expected.earnings}});
    main_return_areas().main_return.set_money(expected.tax_year < 2002 ? 30518 : 30524, expected.contributions);
    year.run(ValidatePersonalPensionContributions);
    const std::string warning =
        "Pension contributions exceed " + expected.percent +
        "% of net relevant earnings.  Please check the contributions." + kAssumed + expected.earnings_shown +
        "\nAll of them have relief here. Enter \"contribution_limits\" to cut it to what is due, " + expected.least +
        "but under \"employers_scheme\" only what has relief.";
    EXPECT_EQ(year.warnings(), only(expected.percent.empty() ? "" : warning));
  }
}

TEST(PersonalPensionCheck, CountsAnnuitiesAndVoluntaryContributionsAgainstStipendAndShares) {
  for (const double voluntary : {2000, 2001}) {
    ClientYear year(2024);
    tax_data().MinistersRecordCopy.set_money(31510, 9000);
    tax_data().ShareSchemesRecordCopy.set_money(32165, 1000);
    main_return_areas().main_return.set_money(30506, 8000);
    main_return_areas().main_return.set_money(30520, voluntary);
    year.run(ValidatePersonalPensionContributions);
    EXPECT_EQ(year.warnings().size(), voluntary > 2000 ? 1U : 0U);
  }
}

TEST(PersonalPensionCheck, CountsEveryKindOfEarnings) {
  struct Case {
    int tax_year;
    const char* earnings;
  };
  // Powers of ten tell the kinds apart. Until 2006 losses lower them, as do expenses above a job's pay, and
  // compensation isn't among them.
  for (const Case& expected : {Case{2006, "1321107.00"}, Case{2007, "1828731.00"}, Case{2010, "3328731.00"},
                               Case{2012, "9328731.00"}, Case{2025, "9418731.00"}}) {
    SCOPED_TRACE(expected.tax_year);
    ClientYear year(expected.tax_year);
    be_aged(40);
    Practice& practice = year.practice();
    practice.put_return({kClient, 2, 1}, fac_layout_31005_356(), {{31010, 3}, {31025, 50}, {31085, 1}, {31140, 3}});
    practice.put_return({kClient, 2, 2}, fac_layout_31005_356(), {{31100, 10}, {31110, 20}});
    practice.put_return({kClient, 2, 3}, fac_layout_31005_356(), {{31010, 5}, {31140, 9}});
    practice.put_return({kClient, 4, 1}, fac_layout_33000_398(), {{33061, 300}, {33056, 200}, {33060, 400}});
    practice.put_return({kClient, 4, 2}, fac_layout_33000_398(), {{33061, -999}});
    practice.put_return({kClient, 5, 1}, fac_layout_33500_1102(), {{33525, 5000}, {33518, 4000}, {33522, 3000}});
    practice.put_return({kClient, 6}, fac_layout_34010_595(), {{34085, 1500000}, {34095, 500000}});
    TaxData& figures = tax_data();
    figures.PropertyRecordCopy1.set_money(34085, 3000000);
    figures.PropertyRecordCopy1.set_money(34090, 1000000);
    figures.PropertyRecordCopy1.set_money(34215, 4000000);
    figures.PropertyRecordCopy2.set_money(34215, 5000000);
    figures.PartnershipTotals.set_money(33608, 90000);
    main_return_areas().other_income_kind_1.set_money(43500, 320000);
    main_return_areas().main_return.set_money(30519, 9999999);
    year.put(30014, 1, 0, {{4712, 1}});
    year.run(ValidatePersonalPensionContributions);
    ASSERT_FALSE(year.warnings().empty());
    const std::string warning = year.warnings().back();
    EXPECT_NE(warning.find(std::string("£") + expected.earnings), std::string::npos) << warning;
  }
}

}  // namespace
}  // namespace quay
