#include <gtest/gtest.h>

#include <string>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// What an import warns of that comes from abroad, or went there.

namespace quay {
namespace {

// An empty warning stands for none at all.
void expect_import_to_warn(const std::string& of_client, const std::string& years, const std::string& warning) {
  const std::string file =
      R"({"client": {"reference": "A", "surname": "Ames")" + of_client + R"(}, "years": {)" + years + "}}";
  SCOPED_TRACE(file);
  const auto imported = ProgramInPractice().import({file});
  EXPECT_TRUE(imported.is_done) << imported.messages;
  EXPECT_EQ(imported.messages.find("Warning: ") != std::string::npos, !warning.empty()) << imported.messages;
  EXPECT_NE(imported.messages.find(warning), std::string::npos) << imported.messages;
}

TEST(WarningsAbroad, TaxAbroadIsToldFromUkTaxAndClaimed) {
  const auto income = [](const char* list, const char* words) {
    return '"' + std::string(list) + R"(": {"payer": "B", "country": "USA", "gross": 1000, )" + words + "}";
  };
  const auto letting = [](const char* words) {
    return R"("foreign_properties": {"address": "B", "country": "FRA", "rent": 9000, )" + std::string(words) + "}";
  };
  const auto sale = [](const char* words) {
    return R"("disposals": {"asset": "B", "kind": "land", "date": "2024-06-01", "proceeds": 9000, "cost": 10, )" +
           std::string(words) + "}";
  };
  const std::string partner = R"(, "partnerships": {"name": "B", "accounts": {"from": "2024-04-06",
      "until": "2025-04-05", "profit": 9000}})";
  const auto firms_dividend = [](int tax) {
    return R"("partnerships": {"name": "B", "taxed_abroad": {"country": "USA", "kind": "dividends", "income": 1000,
        "claims_foreign_tax_relief": true, "foreign_tax": )" +
           std::to_string(tax) + "}}";
  };
  const std::string unclaimed = "foreign_tax: only comes off the income", as_uk_tax = "tax_deducted: counts as paid",
                    above_treaty = "foreign_tax: is more than 15%",
                    unclaimed_by_underwriter = R"("claims_foreign_tax_relief" under "lloyds")";
  const struct {
    const char* year;
    std::string words, warning, of_client = "";
  } cases[] = {
      {"2025", income("foreign_dividends", R"("foreign_tax": 150)"), unclaimed},
      {"2025", income("foreign_dividends", R"("foreign_tax": 150, "claims_foreign_tax_relief": false)"), ""},
      {"2025", income("foreign_dividends", R"("foreign_tax": 150, "claims_foreign_tax_relief": true)"), ""},
      {"2026", income("foreign_interest", R"("foreign_tax": 90, "claims_foreign_income_relief": true)"), ""},
      {"2009", income("foreign_pensions", R"("foreign_tax": 150)"), unclaimed},
      {"2018", letting(R"("foreign_tax": 900)"), unclaimed},
      {"2026",
       letting(R"("foreign_tax": 900)") + R"(, "foreign_property_claims": {"claims_foreign_income_relief": true})", ""},
      {"2025", R"("employments": {"employer": "B", "pay": 9000, "foreign_tax": 900})", unclaimed},
      {"2025", R"("employments": {"employer": "B", "lump_sum": {"redundancy": 90000, "foreign_tax": 900}})", unclaimed},
      {"2025", income("foreign_dividends", R"("tax_deducted": 150)"), as_uk_tax},
      {"2025", income("foreign_dividends", R"("tax_deducted": 150, "foreign_tax": 0)"), ""},
      {"2012",
       income("foreign_interest", R"("tax_deducted": 50, "foreign_tax": 150, "claims_foreign_tax_relief": true)"), ""},
      {"2012", income("foreign_interest", R"("tax_deducted": 200)"), as_uk_tax},
      {"2025", R"("employments": {"employer": "B", "pay": 9000, "tax_deducted": 900})", ""},
      {"2025", income("foreign_dividends", R"("foreign_tax": 151.01, "claims_foreign_tax_relief": true)"),
       above_treaty},
      {"2025",
       income("foreign_dividends", R"("foreign_tax": 300, "claims_foreign_tax_relief": true)") +
           R"(, "foreign_pages": {"foreign_tax_credit": 0})",
       ""},
      {"2025", income("foreign_interest", R"("foreign_tax": 300, "claims_foreign_tax_relief": true)"), above_treaty},
      {"2025", income("foreign_interest", R"("foreign_tax": 150, "claims_foreign_tax_relief": true)"), ""},
      {"2026",
       replace_all(income("settlor_trust_investments_abroad",
                          R"("kind": "savings", "foreign_tax": 300, "claims_foreign_tax_relief": true)"),
                   "payer", "trust"),
       above_treaty},
      {"2025", firms_dividend(151), "", partner},
      {"2025", firms_dividend(152), above_treaty, partner},
      {"2025", R"("lloyds_foreign_interest": {"gross": 1000, "foreign_tax": 150})", unclaimed_by_underwriter},
      {"2025", R"("lloyds": {"united_states_tax": 150})", unclaimed_by_underwriter},
      {"2025", R"("lloyds": {"united_states_tax": 150, "claims_foreign_tax_relief": false})", ""},
      {"2025", sale(R"("foreign_tax": 900)"), "foreign_tax: only comes off the gain"},
      {"2025", sale(R"("foreign_tax": 900, "foreign_tax_credit": 0)"), ""},
  };
  for (const auto& test : cases) {
    expect_import_to_warn(test.of_client, '"' + std::string(test.year) + "\": {" + test.words + "}", test.warning);
  }
}

TEST(WarningsAbroad, WhoLivesAbroadIsAskedForResidence) {
  const auto in = [](const char* country) { return R"(, "address": {"country": ")" + std::string(country) + R"("})"; };
  const std::string spain = in("Spain"), nowhere,
                    moved_in_2026 = R"(, "address": {"country": "Spain", "moved_in": "2025-04-06"})";
  const auto resident = [](const char* words) { return R"("residence": {)" + std::string(words) + "}"; };
  const std::string untold = "is taxed as a resident of the United Kingdom in ", unclaimed = "but only by a claim";
  const struct {
    std::string of_client, years, warning;
  } cases[] = {
      {spain, R"("2009": {}, "2024": {}, "2025": {)" + resident(R"("uk_resident": true)") + "}",
       untold + "2009, 2024."},
      {spain, R"("2025": {)" + resident(R"("days_in_uk": 9)") + "}", untold + "2025."},
      {spain, R"("2025": {)" + resident(R"("uk_resident": false)") + "}",
       "uk_resident: leaves a client without the personal allowance"},
      {spain, R"("2025": {)" + resident(R"("uk_resident": false, "claims_personal_allowance": true)") + "}", ""},
      {moved_in_2026, R"("2024": {}, "2025": {})", ""},
      {moved_in_2026, R"("2025": {}, "2026": {})", untold + "2026."},
      {in("The United Kingdom"), R"("2025": {})", ""},
      {in("England, U.K."), R"("2025": {})", ""},
      {in(""), R"("2025": {})", ""},
      {nowhere, R"("2025": {)" + resident(R"("uk_resident": false, "nationality": "GBR")") + "}",
       "nationality: gives a non-resident the personal allowance, " + unclaimed},
      {nowhere,
       R"("2012": {)" + resident(R"("uk_resident": false, "nationality": "USA", "second_nationality": "IRL")") + "}",
       "second_nationality: "},
      {nowhere, R"("2025": {)" + resident(R"("uk_resident": false, "nationality": "USA")") + "}", ""},
      {nowhere, R"("2025": {)" + resident(R"("nationality": "GBR")") + "}", ""},
      {nowhere, R"("2025": {)" + resident(R"("uk_resident": false, "split_year": true)") + "}",
       "uk_resident: doesn't go with \"split_year\""},
      {nowhere, R"("2026": {)" + resident(R"("left_uk": "2025-09-15")") + "}", "left_uk: alone doesn't change the tax"},
      {nowhere, R"("2026": {)" + resident(R"("left_uk": "2025-09-15", "uk_resident": true)") + "}", ""},
      {nowhere, R"("2014": {)" + resident(R"("left_uk": "2013-09-15")") + "}", ""},
      {nowhere,
       R"("2025": {)" + resident(R"("uk_resident": false, "nationality": "GBR", "claims_personal_allowance": false)") +
           "}",
       ""},
  };
  for (const auto& test : cases) expect_import_to_warn(test.of_client, test.years, test.warning);
}

}  // namespace
}  // namespace quay
