#include <gtest/gtest.h>

#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "tests/support/clients.h"
#include "tests/support/page_sums.h"
#include "tests/support/program_run.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

// From a client file to the tax, which is worked out by hand. From 2022 the personal allowance is 12,570 and the basic
// rate band 37,700, so that a pay of 30,000 alone bears 3,486.
class Landlord : public testing::Test {
 protected:
  void import(const std::map<int, std::string>& years, int pay = 30000) {
    std::string text;
    for (const auto& [year, words] : years) {
      text += strprintf(R"(%s "%d": { "employments": { "employer": "A", "pay": %d } %s %s })", text.empty() ? "" : ",",
                        year, pay, words.empty() ? "" : ",", words.c_str());
    }
    const auto answer = program_.import(
        {R"({ "client": { "reference": "LET01", "surname": "Let", "date_of_birth": "1970-01-01" }, "years": {)" + text +
         "} }"});
    ASSERT_TRUE(answer.is_done) << answer.messages;
  }

  double result(int year, const char* number) {
    const auto answer = program_.run({"figures", "--client", "LET01", "--year", std::to_string(year)});
    EXPECT_TRUE(answer.is_done) << answer.messages;
    return nlohmann::json::parse(answer.printed)["results"][number];
  }
  double tax(int year) {
    const std::string page =
        program_.run({"report", "tax-computation", "--client", "LET01", "--year", std::to_string(year)}).printed;
    EXPECT_EQ(wrong_sums(page), std::vector<std::string>()) << page;
    return result(year, "9028");
  }

  bool warns(int year, const char* text) {
    return program_.run({"report", "tax-computation", "--client", "LET01", "--year", std::to_string(year)})
               .messages.find(text) != std::string::npos;
  }

  static std::string letting(int rent, int repairs, int finance_costs = 0, const char* kind = "letting") {
    return strprintf(R"("uk_properties": { "address": "4 Mill Lane", "kind": "%s", "rent": %d, "expenses": [
        { "kind": "repairs", "amount": %d }, { "kind": "residential_finance_costs", "amount": %d } ] })",
                     kind, rent, repairs, finance_costs);
  }
  static std::string claims(const std::string& words) { return R"(, "uk_property_claims": {)" + words + "}"; }

 private:
  ProgramInPractice program_;
};

TEST_F(Landlord, AtTheHigherRateGetsBasicRateReliefForFinanceCosts) {
  import({{2024, letting(18000, 2000, 6000)}, { 2025, letting(19000, 1000, 7000) }}, 60000);
  EXPECT_EQ(tax(2024), 7540 + 10292 - 1200);  // 25,730 at 40%
  EXPECT_EQ(tax(2025), 7540 + 11092 - 1400);  // 27,730
}

TEST_F(Landlord, DeductsAQuarterOfFinanceCostsIn2020) {
  import({{ 2020, letting(18000, 2000, 6000) + claims(R"("finance_costs_brought_forward": 300)") }}, 60000);
  EXPECT_EQ(result(2020, "9702"), 14500);
  EXPECT_EQ(tax(2020), 7500 + 9800 - 960);  // 62,000 taxable; 4,800 at 20%
}

// 59,430 is taxable: 7,540, and 21,730 at 40%.
TEST_F(Landlord, CanTakeBackFinanceCostsAbroad) {
  const std::string villa = R"("foreign_properties": { "address": "Villa", "country": "ESP", "rent": 12000 })";
  import({{ 2025, villa + R"(, "foreign_property_claims": { "finance_costs_brought_forward": 5000 })" }}, 60000);
  EXPECT_EQ(tax(2025), 7540 + 8692 - 1000);
  import({{ 2025, villa }}, 60000);
  EXPECT_EQ(tax(2025), 7540 + 8692);
}

TEST_F(Landlord, GetsFinanceCostsAboveTheProfitInTheNextYearOnce) {
  import({{2024, letting(8000, 3000, 7000)}, {2025, letting(12000, 0, 7000)}, { 2026, letting(12000, 0, 7000) }});
  EXPECT_EQ(tax(2025), 3486 + 2400 - 1800);
  EXPECT_EQ(tax(2024), 3486 + 1000 - 1000);
  EXPECT_EQ(tax(2026), 3486 + 2400 - 1400);
}

// The letting has costs of 5,000 and a profit of 1,000. HMRC's calculation leaves out what holiday lettings add.
TEST_F(Landlord, GetsNoReliefForFinanceCostsFromTheProfitOfHolidayLettings) {
  import({{2024, R"("uk_properties": [
             { "address": "A", "rent": 1000, "expenses": { "kind": "residential_finance_costs", "amount": 5000 } },
             { "address": "B", "kind": "holiday_letting", "rent": 9000 } ])"},
          { 2025,
            R"("foreign_properties": { "address": "A", "country": "USA", "rent": 1000,
                        "expenses": { "kind": "residential_finance_costs", "amount": 5000 } },
             "eea_holiday_lettings": { "address": "B", "country": "FRA", "rent": 9000 })" }});
  EXPECT_EQ(tax(2024), 3486 + 2000 - 200);
  EXPECT_EQ(tax(2025), 3486 + 2000 - 200);
}

// Of the 10,632 in 2025 a treaty relieves 9,546. Nothing was deducted from the rest, so half of it is due on account.
TEST_F(Landlord, AbroadPaysOnAccountWhatATreatyLeavesOfTheTax) {
  const auto abroad = [](int relief) {
    return strprintf(R"("pensions": { "payer": "P", "gross": 40000 }, "residence": { "uk_resident": false,
                        "claims_personal_allowance": true, "tax_relieved_by_treaty": %d }, )",
                     relief) +
           letting(18000, 0);
  };
  import({{2010, abroad(9500)}, { 2025, abroad(9546) }}, 0);
  EXPECT_EQ(tax(2025), 1086);
  EXPECT_EQ(result(2025, "9030"), 543);
  EXPECT_EQ(result(2010, "9030"), (13130 - 9500) / 2);
}

// What 2023 can't relieve without pay goes over 2024 to 2025. With pay it relieves them itself.
TEST_F(Landlord, GetsFinanceCostsOfTrustsAndCompaniesOnceWhenAnEarlierYearIsCorrected) {
  const char* const kOfTrust = R"("trust_finance_costs": { "source": "T", "amount": 1000 })";
  const char* const kOfCompany = R"("foreign_entity_income": { "entity": "C", "country": "USA", "gross": 1000,
                                                             "residential_finance_costs": 1000 })";
  for (const char* costs : {kOfTrust, kOfCompany}) {
    import({{2023, costs}, { 2024, "" }}, 0);
    import({{ 2025, "" }});
    EXPECT_EQ(tax(2025), 3486 - 200) << costs;
    import({{ 2023, costs }});
    EXPECT_EQ(tax(2025), 3486) << costs;
  }
}

// The limit on the tax leaves out the interest of 60,000. That fills the basic rate band all the same, so the gains
// bear 28%, and leaves 2,500 of income for relief in 2021.
TEST_F(Landlord, AbroadHasAllIncomeForWhatIsDueBesideALimitedTax) {
  const std::string abroad = R"(, "uk_interest": { "payer": "B", "gross": 60000 },
      "residence": { "uk_resident": false, "claims_personal_allowance": true },
      "disposals": { "asset": "A", "proceeds": 230000, "cost": 200000, "date": )";
  import({{2013, letting(15000, 0) + abroad + R"("2012-08-15", "kind": "other" })"},
          {2021, letting(15000, 0, 10000) + abroad + R"("2020-08-15", "kind": "residential_property" })"},
          { 2022,
            letting(40000, 0) }},
         0);
  EXPECT_EQ(tax(2013), 3000 + 5432);
  EXPECT_EQ(tax(2021), 3000 - 2000 + 4956);
  EXPECT_EQ(tax(2022), 5486 - 1500);
}

TEST_F(Landlord, KeepsFinanceCostsThroughAYearOfThePropertyAllowance) {
  import({{2024, letting(0, 0, 2000)},
          {2025, letting(3000, 0, 500) + claims(R"("property_allowance": 1000)")},
          { 2026,
            letting(5000, 0) }});
  EXPECT_EQ(tax(2025), 3486 + 400);
  EXPECT_EQ(tax(2026), 3486 + 1000 - 400);
}

TEST_F(Landlord, UsesALossInTheNextYearOnce) {
  import({{2024, letting(5000, 9000, 1000)}, {2025, letting(10000, 0, 1000)}, { 2026, letting(10000, 0) }});
  EXPECT_EQ(tax(2024), 3486);
  EXPECT_EQ(tax(2025), 3486 + 1200 - 400);
  EXPECT_EQ(tax(2026), 3486 + 2000);
}

TEST_F(Landlord, CarriesAmountsThroughAYearWithoutLettingsUntilTheyAreTakenBack) {
  import({{2023, letting(5000, 9000, 1000)}, {2024, ""}, { 2025, letting(10000, 0) }});
  EXPECT_EQ(tax(2025), 3486 + 1200 - 200);
  import({{ 2023, "" }});
  EXPECT_EQ(tax(2025), 3486 + 2000);
}

TEST_F(Landlord, CarriesALossOverAMissingYear) {
  import({{2023, letting(5000, 9000)}, { 2025, letting(10000, 0) }});
  EXPECT_EQ(tax(2025), 3486 + 1200);
}

TEST_F(Landlord, MayEnterWhatIsBroughtForward) {
  import({{2024, letting(5000, 9000, 1000)},
          { 2025,
            letting(10000, 0) + claims(R"("loss_brought_forward": 0, "finance_costs_brought_forward": 0)") }});
  EXPECT_EQ(tax(2025), 3486 + 2000);
}

TEST_F(Landlord, KeepsHolidayLossesApartUntilSuchLettingsEnd) {
  import({{2024, letting(5000, 3000, 6000, "holiday_letting")},
          {2025, letting(10000, 0)},
          { 2026,
            letting(10000, 0) }});
  EXPECT_EQ(tax(2025), 3486 + 2000);
  EXPECT_EQ(tax(2026), 3486 + 1200);
}

TEST_F(Landlord, CountsTaxDeductedOnce) {
  import(
      {{ 2025,
         R"("uk_properties": [ { "address": "A", "rent": 5000, "tax_deducted": 1000 },
                        { "address": "B", "kind": "holiday_letting", "rent": 2000, "tax_deducted": 200 } ],
                    "eea_holiday_lettings": { "address": "C", "country": "FRA", "rent": 1000, "tax_deducted": 30 })"
      }});
  EXPECT_EQ(result(2025, "9045"), 1230);
  EXPECT_EQ(tax(2025), 3486 + 1600 - 1230);
}

TEST_F(Landlord, InEuropeCarriesALossAndGetsCreditForForeignTax) {
  import({{2024, R"("eea_holiday_lettings": { "address": "C", "country": "FRA", "rent": 1000,
                                              "expenses": { "kind": "repairs", "amount": 3000 } })"},
          { 2025,
            R"("eea_holiday_lettings": { "address": "C", "country": "FRA", "rent": 10000, "foreign_tax": 900,
                                              "claims_foreign_tax_relief": true })" }});
  EXPECT_EQ(tax(2025), 3486 + 1600 - 900);
}

// Both bore 10%. The loss comes off the bigger one, which has profit to spare.
TEST_F(Landlord, InEuropeKeepsTheCreditOfLettingsThatWereTaxedAlike) {
  const auto gite = [](int rent) {
    return strprintf(R"({ "address": "C", "country": "FRA", "rent": %d, "foreign_tax": %d,
                          "claims_foreign_tax_relief": true })",
                     rent, rent / 10);
  };
  import(
      {{ 2025,
         R"("eea_holiday_lettings": [)" + gite(1000) + "," + gite(5000) +
             R"(], "foreign_property_claims": { "holiday_loss_brought_forward": 2000 })" }});
  EXPECT_EQ(tax(2025), 3486 + 800 - 600);
}

// The credit is no more than the UK tax on what the loss leaves of the profit.
TEST_F(Landlord, InEuropeGetsNoCreditAgainstTheTaxOnOtherIncome) {
  import(
      {{ 2025,
         R"("eea_holiday_lettings": { "address": "C", "country": "FRA", "rent": 10000, "foreign_tax": 900,
                                              "claims_foreign_tax_relief": true },
                    "foreign_property_claims": { "holiday_loss_brought_forward": 8000 })" }});
  EXPECT_EQ(tax(2025), 3486 + 400 - 400);
}

TEST_F(Landlord, SetsALossAgainstIncomeInEveryEra) {
  const std::string loss = letting(1000, 3000) + claims(R"("loss_against_income": 500)");
  import({{2010, loss}, { 2025, loss }});
  EXPECT_EQ(tax(2010), 4605);  // 29,500 less 6,475, at 20%
  EXPECT_EQ(tax(2025), 3486 - 100);
}

TEST_F(Landlord, IsWarnedOfALossThatTheIncomeCannotTake) {
  import({{2024, letting(0, 40000) + claims(R"("loss_against_income": 30000)")},
          { 2025,
            letting(0, 40000) + claims(R"("loss_against_income": 30001)") }});
  EXPECT_FALSE(warns(2024, "an income of only"));
  EXPECT_TRUE(warns(2025, "an income of only"));
}

TEST_F(Landlord, SetsOtherLossesAgainstHolidayLettingsAsFarAsTheirProfitGoes) {
  const std::string both = R"("uk_properties": [ { "address": "A", "expenses": { "kind": "repairs", "amount": 5000 } },
                                                 { "address": "B", "kind": "holiday_letting", "rent": 4000 } ])";
  import({{2024, both}, { 2025, letting(10000, 0) }});
  EXPECT_TRUE(warns(2024, "£4000 can be set against the profit of holiday lettings"));
  import({{ 2024, both + claims(R"("loss_against_holiday_lettings": 4500, "holiday_loss_brought_forward": 1000)") }});
  EXPECT_EQ(tax(2024), 3486);
  EXPECT_EQ(tax(2025), 3486 + 1600);  // 2,000 of the loss were left
}

TEST_F(Landlord, HasHalfTheLimitForAShareOfARoom) {
  import({{ 2025, R"("uk_properties": { "address": "Home", "kind": "rent_a_room", "rent": 12000, "share": 50 })" }});
  EXPECT_EQ(tax(2025), 3486 + 450);  // 6,000 less 3,750
}

// Finance costs count as far as the other expenses leave rent. In 2020 a quarter of them is such an expense.
TEST_F(Landlord, GetsNoReliefForFinanceCostsAboveARentThatIsNotCommercial) {
  const auto lettings = [](int repairs) {
    return strprintf(R"("uk_properties": [ { "address": "A", "rent": 10000, "lease_years": 10 },
      { "address": "B", "kind": "not_commercial", "rent": 3000, "expenses": [ { "kind": "repairs", "amount": %d },
        { "kind": "residential_finance_costs", "amount": 6000 } ] } ])",
                     repairs);
  };
  import({{2020, lettings(500)}, {2023, lettings(0)}, {2024, lettings(2500)}, { 2025, lettings(3100) }});
  EXPECT_EQ(tax(2020), 3500 + 2200 - 200);
  EXPECT_EQ(tax(2023), 3486 + 2600 - 600);
  EXPECT_EQ(tax(2024), 3486 + 2100 - 100);
  EXPECT_EQ(tax(2025), 3486 + 2000);
  EXPECT_TRUE(warns(2024, "£5500.00 has been left out"));
  EXPECT_TRUE(warns(2025, "\"lease_years\" has no effect"));
}

// The expenses count up to the rent of 1,000 and the private use of 4,000, and the finance costs up to what they leave.
TEST_F(Landlord, HasNoProfitOnAPrivateUseThatTheExpensesCover) {
  const auto family = [](int repairs, int finance_costs) {
    return strprintf(R"("uk_properties": { "address": "B", "kind": "not_commercial", "rent": 1000.60,
        "private_use": 4000.60, "expenses": [ { "kind": "repairs", "amount": %d },
        { "kind": "residential_finance_costs", "amount": %d } ] })",
                     repairs, finance_costs);
  };
  import({{2023, family(6000, 0)}, {2024, family(3000, 0)}, { 2025, family(3500, 6000) }});
  EXPECT_EQ(tax(2023), 3486);
  EXPECT_EQ(tax(2024), 3486 + 400);
  EXPECT_EQ(tax(2025), 3486 + 300 - 300);
}

// The relief for it is for other lettings, but the cash basis deducts the cost.
TEST_F(Landlord, DeductsTheFurnitureOfAHolidayLettingOnTheCashBasis) {
  const auto cottage = [](const char* kind, const char* more = "") {
    return strprintf(R"("uk_properties": { "address": "B", "kind": "holiday_letting", "rent": 9000, "expenses":
        { "kind": "%s", "amount": 2000 } %s })",
                     kind, more);
  };
  const char *const furniture = "replacing_domestic_items", *const traditional = R"(, "traditional_accounting": true)";
  import({{2009, cottage(furniture)},
          {2017, cottage(furniture)},
          {2018, cottage(furniture)},
          {2024, cottage(furniture, traditional)},
          { 2025,
            cottage("annual_investment", traditional) }});
  EXPECT_TRUE(warns(2009, "Enter its allowance, before any \"share\", as \"annual_investment\""));
  EXPECT_TRUE(warns(2017, "Enter its allowance, before any \"share\", as \"annual_investment\""));
  EXPECT_EQ(tax(2018), 3700 + 1400);
  EXPECT_FALSE(warns(2018, "has been left out"));
  EXPECT_TRUE(warns(2024, "Enter its allowance, before any \"share\", as \"annual_investment\""));
  EXPECT_EQ(tax(2025), 3486 + 1400);
  import({{ 2008, cottage(furniture) }});
  EXPECT_TRUE(warns(2008, "Enter its allowance, before any \"share\", as \"capital_allowances\""));
}

// The pay alone bears 4,705 in 2011.
TEST_F(Landlord, InEuropeUntil2011DeductsForeignTaxOrGetsCreditOnWhatUkLossesLeave) {
  const std::string gite =
      R"("eea_holiday_lettings": { "address": "C", "country": "FRA", "rent": 5000, "foreign_tax": 900)";
  import({{ 2011, gite + "}" }});
  EXPECT_EQ(tax(2011), 4705 + 820);
  import({{ 2011, gite + R"(, "claims_foreign_tax_relief": true }, )" + letting(0, 4000) }});
  EXPECT_EQ(tax(2011), 4705 + 200 - 200);
}

// The firm's rents of 1,000 leave 500 of 1,500 for the next year, where 700 are allowed.
TEST(LandlordInAPartnership, HasRowsOfTheFirmInTheReportOfFinanceCosts) {
  ProgramInPractice program;
  const auto imported = program.import({R"({ "client": { "reference": "LET01", "surname": "Let", "partnerships":
      { "name": "Mill", "started": "2024-04-06", "accounts": [
        { "from": "2024-04-06", "until": "2025-04-05", "profit": 30000, "uk_property": 1000 },
        { "from": "2025-04-06", "until": "2026-04-05", "profit": 30000, "uk_property": 5000 } ] } }, "years": {
      "2025": { "partnerships": { "name": "Mill", "uk_property": { "residential_finance_costs": 1500 } } },
      "2026": { "partnerships": { "name": "Mill", "uk_property": { "residential_finance_costs": 200 } } } } })"});
  ASSERT_TRUE(imported.is_done) << imported.messages;
  for (const auto& [year, row] : {std::pair{"2025", "Mill UK Property,1500,1000,1000,500"},
                                  {"2025", "Mill UK Property,,500,0,500"},
                                  {"2026", "Mill UK Property,700,5000,700,0"}}) {
    const std::string page =
        program.run({"report", "finance-costs", "--client", "LET01", "--year", year, "--output", "csv"}).printed;
    EXPECT_NE(page.find(row), std::string::npos) << page;
  }
}

TEST(LandlordWithAMissingYear, IsWarned) {
  TestHost host(2025);
  import_client_text(R"({ "client": { "reference": "LET01", "surname": "Let" }, "years": {
      "2023": { "uk_properties": { "address": "A", "expenses": { "kind": "repairs", "amount": 500 } } }, "2025": {} } })");
  host.in_session([&] {
    ASSERT_EQ(host.compute("LET01"), 1);
    const std::vector<Warning> warnings = read_warnings();
    ASSERT_EQ(warnings.size(), 1u);
    EXPECT_NE(warnings[0].text.find("no year between 2023 and 2025"), std::string::npos);
  });
}

}  // namespace
}  // namespace quay
