#include <gtest/gtest.h>

#include <string>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// What the files of a husband and a wife say, each soundly, and both together can't mean.

namespace quay {
namespace {

const std::string kWedding = R"(, "marriage": {"spouse": "ANN", "date": "2001-06-16"})";

std::string file_of(const char* name, const std::string& marriage, int tax_year, const std::string& words) {
  return strprintf(R"({"client": {"reference": "%s", "surname": "Reed"%s}, "years": {"%d": {%s}}})", name,
                   marriage.c_str(), tax_year, words.c_str());
}

// How often the computations of a year tell a couple so.
struct Told {
  std::size_t tom = 0, ann = 0;
  friend bool operator==(const Told&, const Told&) = default;
};
Told told_to(ProgramInPractice& program, int tax_year, const std::string& warning) {
  const auto count = [&](const char* name) {
    const auto answer =
        program.run({"report", "tax-computation", "--client", name, "--year", std::to_string(tax_year)});
    EXPECT_TRUE(answer.is_done) << answer.messages;
    return split(replace_all(CollapseSpaces(replace_all(answer.messages, "\n", " ")), warning, "\t"), '\t').size() - 1;
  };
  const std::size_t tom = count("TOM");
  return {tom, count("ANN")};
}

Told told_couple(const std::string& toms, const std::string& anns, const std::string& warning, int tax_year = 2025,
                 const std::string& marriage = kWedding) {
  ProgramInPractice program;
  const auto imported = program.import({file_of("TOM", marriage, tax_year, toms), file_of("ANN", "", tax_year, anns)});
  EXPECT_TRUE(imported.is_done) << imported.messages;
  return told_to(program, tax_year, warning);
}

std::string letting(const char* address, const char* words = "") {
  return strprintf(R"("uk_properties": {"address": "%s", "rent": 900%s})", address, words);
}
std::string account(const char* words) {
  return strprintf(R"("uk_interest": {"payer": "Quay Bank", %s})", words);
}
std::string sale(const char* words) {
  return strprintf(R"("disposals": {"asset": "Boat", "kind": "other", "gain": 9000, %s})", words);
}

std::string shares_sold(const char* kind, int gain) {
  return strprintf(R"("disposals": {"asset": "Reed", "kind": "%s_shares", "date": "2024-06-01", "gain": %d})", kind,
                   gain);
}

TEST(CouplesEntries, SharesOfOneThingAreNoMoreThanTheWhole) {
  const std::string lane = letting("7 Mill Lane"), half_of_lane = letting("7 Mill Lane", R"(, "share": 50)");
  const Told both{1, 1}, nobody;
  const struct {
    std::string toms, anns;
    Told told;
    int tax_year = 2025;
    std::string marriage = kWedding;
  } cases[] = {
      {lane, letting("7, MILL  lane"), both},
      {lane, half_of_lane, both, 2012},
      {letting("7 Mill Lane", R"(, "share": 60)"), half_of_lane, both},
      {half_of_lane, half_of_lane, nobody},
      {letting("7 Mill Lane", R"(, "share": 100)"), lane, nobody},
      {letting("7 Mill Lane", R"(, "share": 100)"), half_of_lane, both},
      {letting("7 Mill Lane", R"(, "share": 100)"), letting("7 Mill Lane", R"(, "share": 0)"), nobody},
      {lane, letting("9 Mill Lane"), nobody},
      {lane, letting("7 Mill Lane, York"), both},
      {letting("Flat 1"), letting("Flat 12"), nobody},
      {letting("Rose Cottage"), letting("Rose Cottage, 2 Mill Lane"), both},
      {lane, lane, nobody, 2025, R"(, "marriage": {"spouse": "ANN", "date": "2001-06-16", "divorced": "2020-01-10"})"},
      {lane, lane, nobody, 2025, R"(, "date_of_death": "2024-10-01")" + kWedding},
      {lane, lane, nobody, 2025, ""},
      {account(R"("gross": 500)"), account(R"("gross": 500.00)"), both},
      {account(R"("gross": 500)"), account(R"("gross": 400)"), nobody},
      {account(R"("gross": 500, "account": "1")"), account(R"("gross": 500, "account": "2")"), nobody},
      {sale(R"("date": "2024-06-01")"), sale(R"("date": "2024-06-01", "share": 50)"), both},
      {sale(R"("date": "2024-06-01")"), sale(R"("date": "2024-07-01")"), nobody},
      {shares_sold("listed", 500), shares_sold("listed", 500), both},
      {shares_sold("listed", 500), shares_sold("listed", 700), nobody},
      {shares_sold("unlisted", 500), shares_sold("unlisted", 500), nobody},
  };
  for (const auto& [toms, anns, told, tax_year, marriage] : cases) {
    EXPECT_EQ(told_couple(toms, anns, "more than 100%", tax_year, marriage), told) << toms << anns << marriage;
  }
}

TEST(CouplesEntries, TheOtherPartOfARentIsTaxedToo) {
  const auto lane = [](int rent, const char* words) {
    return strprintf(R"("uk_properties": {"address": "7 Mill Lane", "rent": %d%s})", rent, words);
  };
  const std::string half = lane(9000, R"(, "share": 50)"), third = lane(9000, R"(, "share": 33.33)");
  const std::string abroad =
      R"("foreign_properties": {"address": "Villa", "country": "FRA", "rent": 900, "share": 50})";
  const std::string missing = "doesn't have that letting", unequal = "Enter the whole rent and expenses with both";
  const Told both{1, 1}, nobody;
  const struct {
    std::string warning, toms, anns;
    Told told;
    int tax_year = 2025;
  } cases[] = {
      {missing, half, "", both},
      {missing, "", half, both, 2003},
      {missing, abroad, "", both},
      {missing, half, lane(0, R"(, "share": 0)"), nobody},
      {missing, lane(9000, R"(, "share": 100)"), "", nobody},
      {missing, lane(9000, ""), "", nobody},
      {missing, half, replace_all(half, "7 Mill Lane", "Mill Ln. 7"), nobody},
      {unequal, half, lane(4500, R"(, "share": 50)"), both},
      {unequal, half, lane(9001, R"(, "share": 50)"), nobody},
      {unequal, half, third, nobody},
      {unequal, half, lane(0, R"(, "share": 0)"), nobody},
  };
  for (const auto& [warning, toms, anns, told, tax_year] : cases) {
    EXPECT_EQ(told_couple(toms, anns, warning, tax_year), told) << toms << anns;
  }
}

TEST(CouplesEntries, TheOtherPartOfInterestIsTaxedToo) {
  const auto own = [](const char* payer, double gross, const char* words = "") {
    return strprintf(R"({"payer": "%s", "gross": %.2f%s})", payer, gross, words);
  };
  const auto half = [&](const char* payer, double gross) { return own(payer, gross, R"(, "share": 50)"); };
  const auto with = [](const std::string& accounts) {
    return R"("employments": {"employer": "B", "pay": 60000}, "uk_interest": [)" + accounts + "]";
  };
  const std::string barclays = half("Barclays", 3000) + ", " + half("Barclays 4471", 5000),
                    lloyds = half("Lloyds", 3000) + ", " + half("Lloyds Saver", 5000);
  const Told tom{1, 0}, nobody;
  const struct {
    std::string account, toms, anns;
    Told told;
  } cases[] = {
      {"Santander 123", half("Santander 123", 4000), own("Santander", 2500), tom},
      {"Barclays 4471", barclays, half("Barclays", 3100), tom},
      {"Barclays", barclays, half("Barclays", 3100), nobody},
      {"Barclays", barclays, half("Barclays 4471", 5000), tom},
      {"Barclays joint", half("Barclays joint", 2000.40), half("Barclays 4471", 2000), nobody},
      {"Barclays joint", half("Barclays joint", 2000.40), own("Barclays 4471", 1000), nobody},
      {"Barclays joint", half("Barclays joint", 2000), own("Barclays", 1500), nobody},
      {"Lloyds Saver", lloyds, half("Lloyds", 3000), tom},
      {"Lloyds", lloyds, own("Lloyds Saver", 2500), tom},
      {"Lloyds", half("Lloyds", 3000) + ", " + own("Saver", 4000, R"(, "share": 0)"), own("Lloyds Saver", 4000), tom},
  };
  for (const auto& [account, toms, anns, told] : cases) {
    EXPECT_EQ(told_couple(with(toms), with(anns), account + ": this client has 50% of the interest"), told)
        << account << toms << anns;
  }
}

TEST(CouplesEntries, MarriageAllowanceGoesToTheOneWithTax) {
  const auto job = [](int pay, const char* way = "") {
    const std::string passes = *way ? strprintf(R"(, "marriage_allowance": "%s")", way) : "";
    return strprintf(R"("employments": {"employer": "B", "pay": %d})", pay) + passes;
  };
  const std::string director = R"("employments": {"employer": "B", "pay": 9100}, "marriage_allowance": "given",
      "uk_dividends": {"payer": "B", "amount": 20000})";
  // 7,690 of the interest are taxable, but for the 5,000 of the starting rate and an allowance of 1,000.
  const std::string savings = job(5000) + R"(, "uk_interest": {"payer": "B", "gross": 14000})";
  const std::string blind = R"(, "blind_persons_allowance": {"registered_with": "Leeds"})";
  const Told both{1, 1}, nobody;
  const struct {
    std::string toms, anns, saved;
    Told told;
    int tax_year = 2025;
  } cases[] = {
      // Tom is charged 252 more, and could pay 252 less.
      {job(30000, "given"), job(5000), "would pay at least £504 less", both},
      {job(5000), job(30000, "given"), "would pay at least £504 less", both},
      {job(30000, "given"), job(5000), "would pay at least £424 less", both, 2016},
      // Of the 252 that it costs Tom, Ann has tax for 86, or for 7.
      {job(30000, "given"), job(13000), "costs this couple £166 more than it saves", both},
      {job(13105, "given"), job(12605), "costs this couple £245 more than it saves", both},
      {savings + R"(, "marriage_allowance": "given")", job(12605), "costs this couple £245 more", both},
      {job(12000, "given"), job(13300), "costs this couple", nobody},  // 138, and saves 146
      {job(13800, "given") + blind, job(13000), "costs this couple", nobody},
      // She must pay the 200 that the charity gets back.
      {job(12000, "given"), job(13300) + R"(, "gift_aid": {"charity": "C", "amount": 800})", "costs this couple £138",
       both},
      // She would pay 138 herself.
      {job(30000, "given"), job(12000), "would pay at least £366 less", both},
      // His interest bears 338 without the part that he gives, and 86 with it. Hers would bear nothing.
      {savings + R"(, "marriage_allowance": "given")", job(11000) + R"(, "uk_interest": {"payer": "B", "gross": 3100})",
       "would pay at least £338 less", both},
      {job(30000, "received"), job(5000), "couple would pay", nobody},
      {job(5000, "given"), job(30000), "couple would pay", nobody},
      {job(20000, "given"), job(20000), "couple would pay", nobody},
      {director, job(13500), "couple would pay", nobody},  // it costs him 8.75%, and saves her 186
  };
  for (const auto& [toms, anns, saved, told, tax_year] : cases) {
    EXPECT_EQ(told_couple(toms, anns, saved, tax_year), told) << toms << anns;
  }
}

TEST(CouplesEntries, AreComparedAsTheyStandNow) {
  ProgramInPractice program;
  const std::string lane = letting("7 Mill Lane");
  ASSERT_TRUE(program.import({file_of("ANN", "", 2025, lane)}).is_done);
  ASSERT_TRUE(program.import({file_of("TOM", kWedding, 2025, lane)}).is_done);
  EXPECT_EQ(told_to(program, 2025, "more than 100%"), (Told{1, 1}));
  ASSERT_TRUE(program.import({file_of("ANN", "", 2025, letting("7 Mill Lane", R"(, "share": 0)"))}).is_done);
  EXPECT_EQ(told_to(program, 2025, "more than 100%"), Told());
  ASSERT_TRUE(program.import({file_of("ANN", "", 2026, lane)}).is_done);
  EXPECT_EQ(told_to(program, 2025, "more than 100%"), Told());
}

TEST(CouplesEntries, ChildBenefitStandsWithTheHigherIncome) {
  const auto job = [](int pay) { return strprintf(R"("employments": {"employer": "B", "pay": %d})", pay); };
  const auto with_benefit = [&](int pay) { return job(pay) + R"(, "child_benefit": {"amount": 1331, "children": 1})"; };
  const Told both{1, 1}, nobody;
  const struct {
    std::string toms, anns;
    Told told;
    int tax_year = 2025;
  } cases[] = {
      {with_benefit(20000), job(90000), both},
      {with_benefit(70000), job(90000), both},
      {job(90000), with_benefit(70000), both},
      {with_benefit(20000), job(55000), both, 2024},  // whose limit is 50,000
      {with_benefit(20000), job(55000), nobody},
      {with_benefit(90000), job(70000), nobody},
      {with_benefit(90000), with_benefit(70000), {0, 1}},
      {with_benefit(90000), job(90000), nobody},
  };
  for (const auto& [toms, anns, told, tax_year] : cases) {
    EXPECT_EQ(told_couple(toms, anns, "The charge on Child Benefit belongs", tax_year), told) << toms << anns;
  }
  // A report for the husband doesn't ask for accounts of the wife.
  ProgramInPractice program;
  const std::string shop = R"(, "trades": {"name": "Shop", "started": "2020-05-01"})";
  ASSERT_TRUE(
      program.import({file_of("TOM", kWedding, 2025, with_benefit(70000)), file_of("ANN", shop, 2025, "")}).is_done);
  const auto answer = program.run({"report", "tax-computation", "--client", "TOM", "--year", "2025"});
  EXPECT_EQ(answer.messages.find("Shop"), std::string::npos) << answer.messages;
}

}  // namespace
}  // namespace quay
