#include <gtest/gtest.h>

#include "platform/text/text.h"
#include "tests/support/printed_return.h"

namespace quay {
namespace {

// Their countries are "<name>00.", "<name>01." and so on.
std::string sources(std::string_view word, std::string_view words, const char* name, int count) {
  std::string list;
  for (int i = 0; i < count; ++i)
    list += (i ? ", {" : "{") + std::string(words) + strprintf(R"(, "country": "%s%02d."})", name, i);
  return "\"" + std::string(word) + "\": [" + list + "]";
}

constexpr const char* kTaxedAbroad =
    R"("payer": "A", "gross": 100, "foreign_tax": 15, "claims_foreign_tax_relief": true)";

TEST(ForeignPages, DividendsHaveATableOfTheirOwnFrom2000) {
  const std::string words = R"("pensions": [{"payer": "A", "gross": 20000}],
      "foreign_interest": [{"payer": "A", "country": "France", "gross": 100, "foreign_tax": 15,
                            "claims_foreign_tax_relief": true}],
      "foreign_dividends": [{"payer": "B", "country": "Spain", "gross": 50, "foreign_tax": 5}])";
  const PrintedReturn printed(2003, words);
  EXPECT_EQ(printed.count(kForeignPages), 3) << printed.answer.messages;
  EXPECT_EQ(printed.filled(kForeignPages, 1),
            "Country=France Before tax=100.00 Foreign tax=15.00 Chargeable=100.00 Credit=X 6.1=100.00 "
            "Country=Spain Before tax=50.00 Foreign tax=5.00 Chargeable=45.00 6.2=45.00");
  EXPECT_EQ(printed.box(kForeignPages, "6.9"), "15.00");  // less than the 20.00 that the interest bears here

  const PrintedReturn earlier(1999, words);
  EXPECT_EQ(earlier.box(kForeignPages, "Country"), "Spain\nFrance");
  EXPECT_EQ(earlier.box(kForeignPages, "Credit"), "\nX");
  EXPECT_EQ(earlier.box(kForeignPages, "6.2"), "145.00");
}

TEST(ForeignPages, OneSourceTooManySendsAllToASchedule) {
  const PrintedReturn full(2003, sources("foreign_interest", kTaxedAbroad, "Land", 14));
  EXPECT_EQ(occurrences(full.box(kForeignPages, "Country"), "Land"), 14);
  EXPECT_EQ(occurrences(full.answer.printed, "F01A"), 0);

  const PrintedReturn printed(2003, sources("foreign_interest", kTaxedAbroad, "Land", 15));
  EXPECT_EQ(printed.filled(kForeignPages, 1),
            "Country=See attached sheet\nF01A Before tax=1,500.00 Foreign tax=225.00 Chargeable=1,500.00 6.1=1,500.00");
  const std::string sheet = CollapseSpaces(printed.answer.printed.substr(printed.answer.printed.find("F01A - ")));
  EXPECT_EQ(occurrences(sheet, "Land14. N 100.00 0.00 15.00 100.00 Y"), 1) << sheet;
  EXPECT_EQ(occurrences(sheet, "Totals : 1,500.00 0.00 225.00 1,500.00"), 1);
}

// The form of 2002 has no place for it either, but then it isn't credited.
TEST(ForeignPages, ASchedulesUkTaxIsWhatTheComputationCredits) {
  const std::string words =
      sources("foreign_dividends", R"("payer": "A", "gross": 100, "tax_deducted": 10)", "Land", 15);
  for (const auto& [year, totals] : {std::pair{2001, "Totals : 1,500.00 150.00 0.00 1,500.00"},
                                     {2002, "Totals : 1,500.00 0.00 1,500.00"},
                                     {2003, "Totals : 1,500.00 150.00 0.00 1,500.00"}}) {
    const PrintedReturn printed(year, words);
    EXPECT_EQ(occurrences(CollapseSpaces(printed.answer.printed), totals), 1) << year << printed.answer.printed;
  }
  EXPECT_EQ(PrintedReturn(2003, words).box(kForeignPages, "UK tax on these dividends"), "150.00");
}

TEST(ForeignPages, EachOfFortySourcesIsPrintedOnce) {
  const std::string relieved = R"("foreign_tax": 10, "claims_foreign_tax_relief": true)";
  const struct {
    const char* word;
    std::string words;
    const char* name;
    int count;
  } kKinds[] = {
      {"foreign_interest", R"("payer": "A", "gross": 100)", "Bank", 16},
      {"foreign_dividends", R"("payer": "A", "gross": 100, "remitted": true)", "Remitted", 3},
      {"foreign_pensions", R"("payer": "A", "gross": 100)", "Pension", 1},
      {"foreign_benefits", kTaxedAbroad, "State", 2},
      {"foreign_entity_income", R"("entity": "A", "gross": 100)", "Entity", 1},
      {"foreign_lease_premiums", R"("address": "A", "premium": 100, "lease_years": 1)", "Lease", 2},
      {"income_taxed_abroad", R"("source": "A", "amount": 100, )" + relieved, "Fee", 15},
  };
  std::string words = R"("pensions": [{"payer": "A", "gross": 20000}])";
  for (const auto& kind : kKinds) words += ", " + sources(kind.word, kind.words, kind.name, kind.count);
  for (const int year : {1997, 2000, 2007}) {
    const PrintedReturn printed(year, words);
    for (const auto& kind : kKinds) {
      for (int i = 0; i < kind.count; ++i) {
        EXPECT_EQ(occurrences(printed.answer.printed, strprintf("%s%02d.", kind.name, i)), 1)
            << year << kind.name << i << printed.answer.messages;
      }
    }
    if (year == 1997) continue;  // which averages some with the year before
    EXPECT_EQ(printed.box(kForeignPages, year == 2007 ? "6.2B" : "6.4"), "890.00")
        << year;  // a tenth of the pension is free
    EXPECT_EQ(printed.box(kForeignPages, "6.9"), "180.00") << year;
  }
}

TEST(ForeignPages, ALongCountryKeepsItsLineWithItsAmounts) {
  const PrintedReturn printed(2005, R"("foreign_interest": [
      {"payer": "A", "country": "Saint Vincent and the Grenadines", "gross": 100, "tax_deducted": 20},
      {"payer": "B", "country": "Malta", "gross": 200, "foreign_tax": 20}])");
  EXPECT_EQ(printed.box(kForeignPages, "Country"), "Saint Vincent and the\nGrenadines\nMalta");
  EXPECT_EQ(printed.box(kForeignPages, "Chargeable"), "100.00\n\n180.00");
  EXPECT_EQ(printed.box(kForeignPages, "6.1A"), "20.00");
}

std::string two_lettings(std::string_view more_of_second) {
  return R"("foreign_properties": [
      {"address": "1 Rue Haute", "town": "Lyon", "country": "France", "rent": 5000,
       "expenses": [{"kind": "repairs", "amount": 1000}]},
      {"address": "2 Via Alta", "country": "Italy", "rent": 2000)" +
         std::string(more_of_second) + "}]";
}

TEST(ForeignPages, EachPropertyHasItsPageUntil1999) {
  const PrintedReturn printed(1999, two_lettings(""));
  EXPECT_EQ(printed.count(kForeignPages), 5) << printed.answer.messages;
  EXPECT_EQ(printed.filled(kForeignPages, 4),
            "6.101=1 Rue Haute, Lyon Country=France 6.11=5,000.00 6.13=1,000.00 6.18=1,000.00 6.19=4,000.00 "
            "6.26=4,000.00 6.29=4,000.00");
  EXPECT_EQ(printed.box(kForeignPages, "6.11", 1), "2,000.00");
  EXPECT_EQ(printed.box(kForeignPages, "6.4"), "6,000.00");
}

// Lyon makes 4,000, Italy loses 3,000.
TEST(ForeignPages, ALossIsSetOffOrCarriedForwardButNotBoth) {
  const std::string words = two_lettings(R"(, "expenses": [{"kind": "repairs", "amount": 5000}])");
  for (const auto& [year, taxed, carried] : {std::tuple{1998, "4,000.00", "3,000.00"}, {1999, "1,000.00", "0.00"}}) {
    const PrintedReturn printed(year, words);
    EXPECT_EQ(printed.box(kForeignPages, "6.29"), taxed) << year;
    EXPECT_EQ(printed.box(kForeignPages, "6.4"), taxed) << year;
    EXPECT_EQ(printed.box(kForeignPages, "6.31", 1), carried) << year;
  }
}

TEST(ForeignPages, LettingsShareAPageAndAPremiumCountsOnce) {
  const PrintedReturn printed(2006, two_lettings("") + R"(, "foreign_property_claims": {"loss_brought_forward": 500},
      "foreign_lease_premiums": [{"address": "A", "country": "Spain", "premium": 1000, "lease_years": 1}],
      "foreign_pages": {"notes": "Let from May"})");
  EXPECT_EQ(printed.count(kForeignPages), 5) << printed.answer.messages;
  EXPECT_EQ(printed.filled(kForeignPages, 2),
            "Country=Many countries Before tax=5,500.00 Chargeable=5,500.00 "
            "Country=Spain Before tax=1,000.00 Chargeable=1,000.00 6.4=6,500.00");
  EXPECT_EQ(printed.box(kForeignPages, "6.11A"), "X");
  EXPECT_EQ(
      printed.filled(kForeignPages, 5),
      "6.28=7,000.00 6.29=500.00 6.30=6,500.00 6.39=Additional Property Information\n1 Rue Haute\nLyon\nFrance\n\n"
      "2 Via Alta\nItaly\n\nLet from May");
}

TEST(ForeignPages, LettingsWithForeignTaxAreListedByCountry) {
  const PrintedReturn printed(2002, two_lettings(R"(, "foreign_tax": 300, "claims_foreign_tax_relief": true)"));
  EXPECT_EQ(printed.count(kForeignPages), 6) << printed.answer.messages;
  EXPECT_EQ(printed.filled(kForeignPages, 5),
            "Country=France\nItaly Profit or loss=4,000.00\n2,000.00 Foreign tax=0.00\n300.00 "
            "Chargeable=4,000.00\n2,000.00 6.33=6,000.00 6.35=6,000.00 6.36=300.00 6.37=6,000.00");
}

TEST(ForeignPages, UkTaxWithoutABoxIsLeftOutWithAWarning) {
  const PrintedReturn printed(2002, R"("foreign_interest": {"payer": "A", "gross": 400, "tax_deducted": 80})");
  EXPECT_EQ(printed.box(kMainReturn, "18.3"), "0.00");
  EXPECT_EQ(occurrences(printed.answer.messages, "UK tax of £80.00 has been left out"), 1) << printed.answer.messages;
}

TEST(ForeignPages, RemittedDividendsStandApartIn2007) {
  const PrintedReturn printed(2007, R"("foreign_interest": {"payer": "A", "gross": 400, "remitted": true},
      "foreign_dividends": {"payer": "B", "gross": 900, "remitted": true})");
  EXPECT_TRUE(printed.filled(kForeignPages, 2).ends_with("6.2B=1,300.00 6.2C=900.00 6.4=400.00"))
      << printed.filled(kForeignPages, 2);
}

// 10,000 less the allowance of 4,895: 209.00 on 2,090 and 663.30 on the other 3,015, less the 150 withheld.
TEST(ForeignPages, TaxWithheldFromRemittedInterestIsCreditedFrom2006) {
  const PrintedReturn printed(
      2006, R"("foreign_interest": {"payer": "A", "gross": 10000, "tax_deducted": 150, "remitted": true})");
  EXPECT_EQ(printed.box(kForeignPages, "6.3"), "150.00");
  EXPECT_EQ(printed.box(kMainReturn, "18.3"), "722.30");
}

// Both a claim to credit and non-residence make the run go through its steps several times.
TEST(ForeignPages, WarningsOutlastThePassesOfARun) {
  const std::string doubtful = R"("foreign_benefits": {"payer": "A", "gross": 400, "tax_deducted": 4},
      "minister": {"post": "Vicar", "stipend": 100, "expenses": {"travel": 900}},
      "lloyds": {"syndicate_losses": 100, "loss_against_income": 500}, )";
  for (const std::string& reason :
       {sources("foreign_interest", kTaxedAbroad, "Land", 1), std::string(R"("residence": {"uk_resident": false})")}) {
    const PrintedReturn printed(2003, doubtful + reason);
    for (const char* text :
         {"UK tax of £4.00 has been left out", "minister's deductions", "Lloyd's: relief is claimed"})
      EXPECT_EQ(occurrences(printed.answer.messages, text), 1) << text << "\n" << printed.answer.messages;
    EXPECT_EQ(occurrences(printed.answer.messages, "isn't resident"), reason.starts_with("\"residence") ? 1 : 0);
  }
}

TEST(ForeignPages, TreatyReliefThatTheOldSheetsLackIsToldOf) {
  for (const int year : {1999, 2000}) {
    const PrintedReturn printed(year, R"("residence": {"uk_resident": false, "tax_relieved_by_treaty": 100})");
    EXPECT_EQ(occurrences(printed.answer.messages, "isn't taken off the tax"), year < 2000 ? 1 : 0) << year;
  }
}

TEST(ForeignPages, NotesAndAnEnteredCreditArePrintedInEveryDesign) {
  for (const int year : {1998, 2000, 2004}) {
    const PrintedReturn printed(year, R"("foreign_pages": {"notes": "By treaty", "foreign_tax_credit": 77},
        "foreign_policy_gains": [{"company": "Alpha Life", "gain": 100, "years": 2},
                                 {"company": "Beta Life", "gain": 200, "years": 3}])");
    EXPECT_EQ(printed.box(kForeignPages, "6.8"), "300.00") << printed.answer.messages;
    EXPECT_EQ(printed.box(kForeignPages, "6.9"), "77.00");
    for (const char* text : {"By treaty", "NOTES FOR BOX 6.8", "Beta Life"})
      EXPECT_EQ(occurrences(printed.answer.printed, text), 1) << year << text;
  }
}

}  // namespace
}  // namespace quay
