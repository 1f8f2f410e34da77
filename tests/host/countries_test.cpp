#include <gtest/gtest.h>

#include <string>

#include "tests/support/printed_reports.h"
#include "tests/support/program_run.h"

// Wherever a client file names a country, HMRC's document gets its code.

namespace quay {
namespace {

std::string income_from(const std::string& country) {
  return R"("foreign_interest": {"payer": "B", "country": ")" + country +
         R"(", "gross": 5000, "foreign_tax": 5, "claims_foreign_tax_relief": true})";
}

std::string file_of(const char* year, const std::string& words) {
  return R"({"client": {"reference": "A", "surname": "Ames", "utr": "1234567895"}, "years": {")" + std::string(year) +
         R"(": {)" + words + "}}}";
}

TEST(Countries, AreSaidByNameOrCode) {
  const struct {
    std::string words, element;
  } cases[] = {
      {income_from("Germany"), "CountryCode>DEU<"},
      {income_from("deu"), "CountryCode>DEU<"},
      {income_from("cote d'ivoire"), "CountryCode>CIV<"},
      {income_from("ZZZ"), "CountryCode>ZZZ<"},
      {R"("employments": {"employer": "B", "paye_reference": "None", "pay": 50000, "foreign_tax": 50, "claims_foreign_tax_relief": true,
          "foreign_country": "france"})",
       "CountryCode>FRA<"},
      {R"("eea_holiday_lettings": {"address": "B", "country": "Spain", "rent": 9000}, "residence": {"nationality":
          "Holland", "uk_resident": false, "claims_personal_allowance": true})",
       "CodeForCountryOfNationalityOrResidence>NLD<"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.words);
    ProgramInPractice program;
    const auto imported = program.import({file_of("2025", test.words)});
    ASSERT_TRUE(imported.is_done) << imported.messages;
    const std::string document = (program.folder() / "return.xml").string();
    const auto filed =
        program.run({"report", "electronic-return", "--client", "A", "--year", "2025", "--to", document});
    EXPECT_TRUE(filed.is_done) << filed.messages;
    EXPECT_NE(file_contents(document).find(test.element), std::string::npos);
  }
}

TEST(Countries, ThatThereAreNotAreRefusedWithTheLikelyOne) {
  const struct {
    const char* year;
    std::string words, refusal;
  } cases[] = {
      {"2025", income_from("GER"), "perhaps \"DEU\" (Germany)?"},
      {"2008", income_from("IRE"), "perhaps \"IRL\" (Ireland)?"},
      {"2025", income_from("ES"), "perhaps \"ESP\" (Spain)?"},
      {"2025", income_from("HK"), "perhaps \"HKG\" (Hong Kong)?"},
      {"2016", income_from("UAE"), "perhaps \"ARE\" (United Arab Emirates)?"},
      {"2025", income_from("America"), "perhaps \"USA\" (United States of America)?"},
      {"2025", income_from("ZZQ"), "or its code of three letters, such as \"France\" or \"FRA\"\n"},
      {"2025", R"("employments": {"employer": "B", "pay": 500, "foreign_country": "Narnia"})", "foreign_country: must"},
      {"2025", R"("eea_holiday_lettings": {"address": "B", "country": "USA", "rent": 9000})", "Economic Area"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.words);
    const auto imported = ProgramInPractice().import({file_of(test.year, test.words)});
    EXPECT_FALSE(imported.is_done);
    EXPECT_NE(imported.messages.find(test.refusal), std::string::npos) << imported.messages;
  }
}

TEST(Countries, AreFoundByASearch) {
  EXPECT_EQ(
      ProgramInPractice().run({"import", "--words", "South", "Korea"}).printed.find("The code of South Korea is "), 0u);
}

}  // namespace
}  // namespace quay
