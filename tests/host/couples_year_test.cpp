#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// The allowances that pass between partners follow what the two files say now, whatever was imported before.

namespace quay {
namespace {

const std::string kWifeByName = R"(, "marriage": {"spouse_surname": "Reed", "date": "2001-06-16"})";
const std::string kWifeAsClient = R"(, "marriage": {"spouse": "ANN", "date": "2001-06-16"})";
const std::string kDivorcedWife =
    R"(, "marriage": {"spouse_surname": "Reed", "date": "2001-06-16", "divorced": "2025-01-10"})";
const std::string kSecondWife = R"(, "marriage": {"spouse_surname": "Shaw", "date": "2025-09-06"})";
const std::string kReceivesAllowance = R"(, "marriage_allowance": "received")";
const std::string kGivesAllowance = R"(, "marriage_allowance": "given")";

// Each owes 20% of 10,000, before anything passes between them.
std::string partners_file(const char* name, const char* sex, const std::string& marriage, const std::string& words,
                          int tax_year) {
  return strprintf(R"({"client": {"reference": "%s", "surname": "Reed", "sex": "%s" %s},
                       "years": {"%d": {"pensions": {"payer": "Fund", "gross": 22570} %s}}})",
                   name, sex, marriage.c_str(), tax_year, words.c_str());
}
std::string toms_file(const std::string& marriage, const std::string& words = "", int tax_year = 2025) {
  return partners_file("TOM", "male", marriage, words, tax_year);
}
std::string anns_file(const std::string& words = "") {
  return partners_file("ANN", "female", "", words, 2025);
}

const std::string kOldWedding = R"(, "marriage": {"spouse_surname": "Reed", "date": "1960-06-16"})";
std::string old_grooms_file(const char* sex, const std::string& marriage = "", const std::string& words = "",
                            int tax_year = 2025) {
  return partners_file("TOM", sex, R"(, "date_of_birth": "1934-01-01")" + marriage, words, tax_year);
}

const std::string kFormerWife =
    R"(, "marriage": {"spouse_surname": "Reed", "date": "1985-05-01", "divorced": "1986-05-01"})";
std::string file_naming_tom(const char* name, const char* days, const std::string& words = "") {
  return partners_file(name, "female", strprintf(R"(, "marriage": {"spouse": "TOM", %s})", days), words, 2025);
}

TEST(CouplesYear, FollowsWhatTheFilesSayNow) {
  const std::string tom_receives = toms_file(kWifeAsClient, kReceivesAllowance);
  const std::string old_bride =
      R"(, "date_of_birth": "1934-01-01", "marriage": {"spouse": "TOM", "date": "1960-06-16"})";
  const struct {
    const char* what;
    std::vector<std::string> imports;
    const char *toms_tax, *anns_tax = nullptr;
  } cases[] = {
      {"taken out of the file", {toms_file(kWifeByName, kReceivesAllowance), toms_file(kWifeByName)}, "2,000.00"},
      {"taken back for both", {anns_file(), tom_receives, toms_file(kWifeAsClient)}, "2,000.00", "2,000.00"},
      {"the other file still says it",
       {anns_file(), tom_receives, anns_file(kGivesAllowance), anns_file()},
       "1,748.00",
       "2,252.00"},
      {"taken out of both files",
       {anns_file(), tom_receives, anns_file(kGivesAllowance), toms_file(kWifeAsClient), anns_file()},
       "2,000.00",
       "2,000.00"},
      {"the last of two that differ",
       {anns_file(), tom_receives, anns_file(kReceivesAllowance)},
       "2,252.00",
       "1,748.00"},
      {"each file tells of another allowance",
       {anns_file(), tom_receives,
        anns_file(
            R"(, "blind_persons_allowance": {"registered_with": "Kent"}, "surplus_blind_allowance_given": 1000)")},
       "1,548.00",
       "1,838.00"},
      {"the wife becomes a client in the next year",
       {toms_file(kWifeByName, kReceivesAllowance), anns_file(), toms_file(kWifeAsClient, "", 2026)},
       "1,748.00",
       "2,252.00"},
      {"another wife was named by mistake",
       {anns_file(), partners_file("EVE", "female", "", "", 2025), tom_receives,
        toms_file(R"(, "marriage": {"spouse": "EVE", "date": "2001-06-16"})", kReceivesAllowance), tom_receives},
       "1,748.00",
       "2,252.00"},
      {"another woman's file named him by mistake",
       {toms_file(kFormerWife, kReceivesAllowance), file_naming_tom("EVE", R"("date": "2001-06-16")"),
        partners_file("EVE", "female", R"(, "marriage": {"spouse_surname": "Shaw", "date": "2001-06-16"})", "", 2025),
        file_naming_tom("ANN", R"("date": "2001-06-16")")},
       "1,748.00",
       "2,252.00"},
      {"a later marriage leaves the earlier years alone",
       {toms_file(kDivorcedWife, kReceivesAllowance), toms_file(kSecondWife, "", 2026)},
       "1,748.00"},
      {"an earlier marriage leaves the later years alone",
       {toms_file(R"(, "marriage": {"spouse_surname": "Reed", "date": "2024-06-16"})", kReceivesAllowance),
        toms_file(R"(, "marriage": {"spouse_surname": "Reed", "spouse_date_of_death": "2023-05-01"})", "", 2024)},
       "1,748.00"},
      {"a corrected date",
       {toms_file(kWifeByName, kReceivesAllowance),
        toms_file(R"(, "marriage": {"spouse_surname": "Reed", "date": "2002-06-16"})", "", 2026)},
       "1,748.00"},
      {"a date after the year, and then the right one",
       {toms_file(kFormerWife), toms_file(kWifeByName, kReceivesAllowance),
        toms_file(R"(, "marriage": {"spouse_surname": "Reed", "date": "2025-06-16"})", "", 2026),
        toms_file(kWifeByName, "", 2026)},
       "1,748.00"},
      // Of his 11,080 at 10% he gave away 2,140, and the second wife has no part in that.
      {"a widower marries again in the same year",
       {old_grooms_file("male",
                        R"(, "marriage": {"spouse_surname": "Reed", "date": "1960-06-16", "widowed": "2024-11-01"})",
                        R"(, "married_couples_allowance_given": "half")"),
        old_grooms_file("male", R"(, "marriage": {"spouse_surname": "Shaw", "date": "2025-02-01"})", "", 2026)},
       "1,106.00"},
      {"the wife dies in the year in which she receives it",
       {partners_file("ANN", "female", R"(, "date_of_death": "2024-11-01")", "", 2025),
        toms_file(kWifeAsClient, kGivesAllowance)},
       "2,000.00",
       "1,748.00"},
      // The husband has the married couple's allowance: 10% of 11,080.
      {"he was taken for a woman",
       {old_grooms_file("female", kOldWedding), old_grooms_file("male", kOldWedding)},
       "892.00"},
      {"and the marriage isn't told again",
       {old_grooms_file("female", kOldWedding), old_grooms_file("male")},
       "892.00"},
      {"the wife was taken for a man",
       {toms_file(""), partners_file("ANN", "male", old_bride, "", 2025),
        partners_file("ANN", "female", old_bride, "", 2025)},
       "892.00",
       "2,000.00"},
  };
  for (const auto& couple : cases) {
    SCOPED_TRACE(couple.what);
    ProgramInPractice program;
    for (const std::string& file : couple.imports) ASSERT_TRUE(program.import({file}).is_done);
    for (const auto& [client, tax] : {std::pair("TOM", couple.toms_tax), std::pair("ANN", couple.anns_tax)}) {
      if (!tax) continue;
      const std::string page = program.run({"report", "tax-computation", "--client", client, "--year", "2025"}).printed;
      EXPECT_NE(page.find(std::string("£") + tax), std::string::npos) << page;
    }
  }
}

// Each of them paid 2,000, and what Tom gets costs Ann 252.
TEST(CouplesYear, AFinalPrintNamesTheSpouseWhomItChanges) {
  const auto wife = [](const char* words) {
    return strprintf(R"(, "marriage": {"spouse": "ANN", "date": "2001-06-16"%s})", words);
  };
  const struct {
    std::string now;
    bool is_ann_named;
  } cases[] = {
      {toms_file(wife(""), kReceivesAllowance), true},
      {toms_file(wife(R"(, "divorced": "2024-05-01")"), kReceivesAllowance), true},
      {toms_file(wife(R"(, "divorced": "2024-04-05")"), kReceivesAllowance), false},
      {toms_file(wife(""), R"(, "state_pension": {"amount": 900})"), false},
  };
  for (const auto& [now, is_ann_named] : cases) {
    SCOPED_TRACE(now);
    ProgramInPractice program;
    const auto print = [&](const char* client) {
      const auto answer =
          program.run({"report", "tax-return", "--client", client, "--year", "2025", "--status", "final"});
      EXPECT_TRUE(answer.is_done) << answer.messages;
      return answer.messages;
    };
    ASSERT_TRUE(program.import({anns_file(), toms_file(wife(""))}).is_done);
    for (const char* client : {"TOM", "ANN", "TOM"}) EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "tax", print(client));
    ASSERT_TRUE(program.import({now}).is_done);
    const std::string told = print("TOM");
    EXPECT_EQ(told.find("ANN: Since 2025 was printed, its tax rose by £252.00. Say") != std::string::npos, is_ann_named)
        << told;
    EXPECT_EQ(print("ANN").find("The tax of 2025 rose by £252.00 since") != std::string::npos, is_ann_named);
    for (const char* client : {"TOM", "ANN"}) EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "rose", print(client));
  }
}

// Each of them names the other, so neither can come first.
TEST(CouplesYear, PartnersWhoNameEachOtherAreImportedTogether) {
  const std::string tom = toms_file(kWifeAsClient, kReceivesAllowance);
  const auto ann = [](const std::string& words, const char* sex = "female") {
    return partners_file("ANN", sex, R"(, "marriage": {"spouse": "TOM", "date": "2001-06-16"})", words, 2025);
  };
  const auto tax = [](ProgramInPractice& program, const char* client) {
    return program.run({"report", "tax-computation", "--client", client, "--year", "2025"}).printed;
  };
  for (const std::vector<std::string>& files : {std::vector{tom, ann(kGivesAllowance)}, {ann(kGivesAllowance), tom}}) {
    ProgramInPractice program;
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "import both files in one command", program.import({files[0]}).messages);
    const auto answer = program.import(files);
    EXPECT_TRUE(answer.is_done);
    EXPECT_EQ(answer.messages, "2 clients imported\n");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "£1,748.00", tax(program, "TOM"));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "£2,252.00", tax(program, "ANN"));
  }

  ProgramInPractice program;
  const std::string wrong_word = ann(kGivesAllowance, "neither"), one_comma_too_many = ann(kGivesAllowance) + ",";
  for (const std::vector<std::string>& files :
       {std::vector{tom, wrong_word}, {wrong_word, tom}, {tom, one_comma_too_many}, {one_comma_too_many, tom}}) {
    const std::string refused = program.import(files).messages;
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "0 clients imported, 2 files refused", refused);
    EXPECT_PRED_FORMAT2(testing::IsSubstring,
                        files[0] == wrong_word || files[1] == wrong_word ? "sex: must be" : "one too many", refused);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing is wrong in it", refused);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "marriage", refused);
    EXPECT_EQ(program.run({"clients"}).printed, "");
  }
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "both say that they received the marriage allowance in 2025",
                      program.import({tom, ann(kReceivesAllowance)}).messages);
  const std::string gives_half = R"(, "married_couples_allowance_given": "half")";
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "both say that they gave a share of the married couple's allowance",
                      program.import({toms_file(kWifeAsClient, gives_half), ann(gives_half)}).messages);

  const auto wrong_file = [](const char* name, const char* spouse) {
    return partners_file(name, "", strprintf(R"(, "marriage": {"spouse": "%s"})", spouse), "", 2025);
  };
  const std::string circle =
      program.import({wrong_file("CAT", "DEE"), wrong_file("DEE", "EVE"), wrong_file("EVE", "CAT")}).messages;
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "0 clients imported, 3 files refused", circle);
}

// Only her file tells of the marriage on which his claim rests.
TEST(CouplesYear, TheFileWithoutTheMarriageMayComeFirst) {
  const std::string tom = toms_file("", kReceivesAllowance),
                    ann = partners_file("ANN", "female", R"(, "marriage": {"spouse": "TOM", "date": "2001-06-16"})", "",
                                        2025);
  const auto refusal = [](const ProgramInPractice::Answer& answer) { return answer.is_done ? "" : answer.messages; };
  for (const std::vector<std::string>& known :
       {std::vector<std::string>{}, {toms_file("")}, {toms_file(""), anns_file()}}) {
    ProgramInPractice program;
    for (const std::string& file : known) ASSERT_TRUE(program.import({file}).is_done);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "needs a marriage in this year", refusal(program.import({tom})));
    EXPECT_EQ(program.import({tom, ann}).messages, "2 clients imported\n");
    const std::string page = program.run({"report", "tax-computation", "--client", "TOM", "--year", "2025"}).printed;
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "£1,748.00", page);
  }
  ProgramInPractice program;
  const std::string refused = program.import({tom, ann + ","}).messages;
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "needs a marriage in this year", refused);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "0 clients imported, 2 files refused", refused);
}

// His claim is against the wife of the year, whoever's file tells of her, and whoever was married to him before.
TEST(CouplesYear, AFormerWifesFileMayComeAtAnyTime) {
  const std::string former =
                        file_naming_tom("EVE", R"("date": "2010-05-01", "divorced": "2024-04-06")", kReceivesAllowance),
                    wife = file_naming_tom("ANN", R"("date": "2024-06-16")"),
                    names_wife = R"({"client": {"reference": "TOM", "surname": "Reed",
                                                "marriage": {"spouse": "ANN", "date": "2024-06-16"}}, "years": {
        "2017": {"pensions": {"payer": "Fund", "gross": 22570}, "marriage_allowance": "received"},
        "2025": {"pensions": {"payer": "Fund", "gross": 22570}, "marriage_allowance": "received"}}})";
  for (std::vector<std::string> files :
       {std::vector{toms_file("", kReceivesAllowance), former, wife}, {names_wife, former, anns_file()}}) {
    std::ranges::sort(files);
    do {
      SCOPED_TRACE(files[0] + files[1]);
      ProgramInPractice program;
      EXPECT_EQ(program.import(files).messages, "3 clients imported\n");
      for (const std::string& again : {former, files[0]}) {
        for (const auto& [client, tax] : {std::pair("TOM", "£1,748.00"), {"ANN", "£2,252.00"}, {"EVE", "£2,000.00"}}) {
          const auto page = program.run({"report", "tax-computation", "--client", client, "--year", "2025"}).printed;
          EXPECT_PRED_FORMAT2(testing::IsSubstring, tax, page);
        }
        ASSERT_TRUE(program.import({again}).is_done);
      }
    } while (std::ranges::next_permutation(files).found);
  }
}

// Tom's file can't be stored, so neither can those of his wives, whichever brings the others along.
TEST(CouplesYear, WhatIsUndoneWithASpouseIsRefusedByName) {
  const std::string gift = R"(, "gift_aid": {"charity": "Lifeboats", "amount": 50})",
                    toms_mistake = toms_file("", R"(, "state_pension": {"amount": "many"})");
  std::vector<std::string> files = {toms_mistake,
                                    file_naming_tom("ANN", R"("date": "1999-06-01", "divorced": "2010-03-01")"),
                                    file_naming_tom("EVE", R"("date": "2015-06-01")")};
  std::ranges::sort(files);
  do {
    SCOPED_TRACE(files[0] + files[1]);
    ProgramInPractice program;
    ASSERT_TRUE(program.import({anns_file(gift)}).is_done);
    const std::string messages = program.import(files).messages;
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "0 clients imported, 3 files refused", messages);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Warning", messages);
    for (const char* file : {"client-1.json: ", "client-2.json: ", "client-3.json: "}) {
      const std::size_t told = messages.find(file);
      EXPECT_NE(told, std::string::npos) << messages;
      EXPECT_EQ(messages.find(file, told + 1), std::string::npos) << messages;
    }
  } while (std::ranges::next_permutation(files).found);
}

TEST(CouplesYear, AWarningWaitsForTheSpousesFileOfTheSameCommand) {
  const std::string tom = toms_file(kWifeAsClient, kReceivesAllowance), anns_correction = anns_file(kGivesAllowance),
                    of_2026 = partners_file("ANN", "female", "", "", 2026);
  // Her file is undone with that of a former husband's wife, and then refused.
  const auto wife_of_sam = [](const char* name, const char* days) {
    return partners_file(name, "female", strprintf(R"(, "marriage": {"spouse": "SAM", %s})", days), kGivesAllowance,
                         2025);
  };
  const std::vector<std::string> undone = {tom, wife_of_sam("EVE", R"("date": "2015-06-01")"),
                                           partners_file("SAM", "male", "", R"(, "state_pension": "many")", 2025),
                                           wife_of_sam("ANN", R"("date": "1990-06-01", "divorced": "1995-06-01")")};
  const char* const both = "both say that they received the marriage allowance in 2025";
  const struct {
    std::vector<std::string> files;
    bool is_told;
  } cases[] = {{{tom, anns_correction}, false},
               {{anns_correction, tom}, false},
               {{tom, anns_file(kReceivesAllowance)}, true},
               {{tom, of_2026}, true},
               {{tom, anns_correction + ","}, true},
               {undone, true},
               {{tom}, true}};
  for (const auto& [files, is_told] : cases) {
    SCOPED_TRACE(files.back());
    ProgramInPractice program;
    ASSERT_TRUE(program.import({anns_file(), toms_file(kWifeAsClient)}).is_done);
    ASSERT_TRUE(program.import({anns_file(kReceivesAllowance)}).is_done);
    const std::string messages = program.import(files).messages;
    const std::size_t told = messages.find(both);
    EXPECT_EQ(told != std::string::npos, is_told) << messages;
    EXPECT_EQ(messages.find(both, told + 1), std::string::npos) << messages;
  }
}

TEST(CouplesYear, ALostClaimIsToldThoughOnlyOneHasTheYearBefore) {
  ProgramInPractice program;
  const std::string ann = anns_file(R"(, "marriage_allowance": "none")"),
                    tom = toms_file(kWifeAsClient, kReceivesAllowance);
  ASSERT_TRUE(program.import({ann, toms_file(kWifeAsClient, "", 2024)}).is_done);
  for (const auto& files : {std::vector{tom, ann}, {ann, tom}}) {
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "no marriage allowance passes in 2025", program.import(files).messages);
  }
}

TEST(CouplesYear, ASpouseWhoBarsMarriageAllowanceIsToldOf) {
  // Ann pays the higher rate, or has died and costs Tom nothing.
  const char *rich = R"(, "state_pension": {"amount": 40000})", *dead = R"(, "date_of_death": "2024-11-01")";
  const struct {
    const char *ann, *income, *warning;
  } cases[] = {{"", rich, "the spouse can't receive it"},
               {dead, rich, "the spouse can't receive it"},
               {dead, "", "claim it for the spouse by"}};
  for (const auto& [ann, income, warning] : cases) {
    ProgramInPractice program;
    ASSERT_TRUE(
        program.import({partners_file("ANN", "female", ann, income, 2025), toms_file(kWifeAsClient, kGivesAllowance)})
            .is_done);
    const auto messages = program.run({"report", "tax-computation", "--client", "TOM", "--year", "2025"}).messages;
    EXPECT_PRED_FORMAT2(testing::IsSubstring, warning, messages);
  }
}

TEST(CouplesYear, MissingAccountsOfASpouseAreSaidToBeTheSpouses) {
  ProgramInPractice program;
  const char* ann = R"(, "forenames": "Ann", "marriage": {"spouse": "TOM", "date": "2001-06-16"},
      "trades": {"name": "Shop", "accounts": {"from": "2023-04-06", "until": "2024-04-05", "profit": 9000}})";
  ASSERT_TRUE(program
                  .import({partners_file("ANN", "female", ann, kReceivesAllowance, 2025),
                           toms_file(kWifeAsClient, kGivesAllowance)})
                  .is_done);
  const auto messages = program.run({"report", "tax-computation", "--client", "TOM", "--year", "2025"}).messages;
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "There are no figures of Ann Reed for 2025", messages);
}

TEST(CouplesYear, AMarriageThatLeftTheFileIsToldOf) {
  ProgramInPractice program;
  const char* warning = "that of an earlier import stays";
  EXPECT_PRED_FORMAT2(testing::IsNotSubstring, warning, program.import({toms_file(kWifeByName)}).messages);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, warning, program.import({toms_file("")}).messages);
  ASSERT_TRUE(program.import({toms_file(kDivorcedWife)}).is_done);
  EXPECT_PRED_FORMAT2(testing::IsNotSubstring, warning, program.import({toms_file("", "", 2026)}).messages);
}

// A file that doesn't know it takes it away, which is told once.
TEST(CouplesYear, AnEndThatLeftTheFileIsToldOf) {
  const auto married_to = [](const char* spouse, const char* more = "") {
    return strprintf(R"(, "marriage": {%s, "date": "2001-06-16"%s})", spouse, more);
  };
  const auto tom = [&](const char* more) { return toms_file(married_to(R"("spouse": "ANN")", more)); };
  const auto ann = [&](const char* more) {
    return partners_file("ANN", "female", married_to(R"("spouse": "TOM")", more), "", 2025);
  };
  const auto by_name = [&](const char* more) { return toms_file(married_to(R"("spouse_surname": "Reed")", more)); };
  const char *const divorced = R"(, "divorced": "2023-05-01")", *const separated = R"(, "separated": "2022-05-01")",
                    *const widowed = R"(, "widowed": "2023-06-01")",
                    *const died = R"(, "spouse_date_of_death": "2023-06-01")",
                    *const born = R"(, "spouse_date_of_birth": "1934-05-01")",
                    *const both = R"(, "separated": "2022-05-01", "divorced": "2023-05-01")";
  const std::vector<std::string> once_divorced{tom(divorced), ann(divorced)};
  const struct {
    std::vector<std::string> known, now;
    const char* told = "";
  } cases[] = {
      {{by_name(divorced)}, {by_name("")}, R"("divorced": "2023-05-01")"},
      {{by_name(died)}, {by_name("")}, R"("widowed": "2023-06-01")"},
      {{by_name(died)}, {by_name(widowed)}},
      {{by_name(born)}, {by_name(divorced)}, R"("spouse_date_of_birth": "1934-05-01")"},
      {{by_name(divorced)}, {toms_file("")}},
      {{by_name(divorced)}, {ann("")}, R"("divorced": "2023-05-01")"},
      {{by_name(divorced)}, {ann(""), tom(divorced)}},
      {once_divorced, {ann("")}, R"("divorced": "2023-05-01")"},
      {once_divorced, {tom(""), ann("")}, R"("divorced": "2023-05-01")"},
      {once_divorced, {tom(""), anns_file()}, R"("divorced": "2023-05-01")"},
      {once_divorced, {tom(divorced), ann("")}, R"("divorced": "2023-05-01")"},
      {once_divorced, {tom(""), ann(widowed)}},
      {once_divorced, {tom(separated)}},
      {{tom(both), anns_file()}, {tom(separated)}, R"("divorced": "2023-05-01")"},
  };
  for (const auto& [known, now, told] : cases) {
    SCOPED_TRACE(known.front() + now.front() + now.back());
    ProgramInPractice program;
    ASSERT_TRUE(program.import(known).is_done);
    const std::string messages = program.import(now).messages;
    const std::size_t warning = messages.find("leaves out what the practice knew");
    EXPECT_EQ(warning != std::string::npos, *told != '\0') << messages;
    EXPECT_PRED_FORMAT2(testing::IsSubstring, told, messages);
    EXPECT_EQ(messages.find("leaves out", warning + 1), std::string::npos) << messages;
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "leaves out", program.import({now.back()}).messages);
  }
}

TEST(CouplesYear, AClientWhoIsNoLongerTheSpouseIsToldOf) {
  ProgramInPractice program;
  const char* warning = "replaces that to the client";
  ASSERT_TRUE(program.import({toms_file(kWifeByName), anns_file()}).is_done);
  EXPECT_PRED_FORMAT2(testing::IsNotSubstring, warning, program.import({toms_file(kWifeAsClient)}).messages);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, warning, program.import({toms_file(kWifeByName)}).messages);
}

TEST(CouplesYear, TwoMarriagesAtOnceAreRefused) {
  const std::vector<std::string> cases[] = {
      {toms_file(kWifeByName), toms_file(kSecondWife, "", 2026)},
      // The allowance would be received under the one marriage and given under the other.
      {toms_file(kWifeByName), anns_file(), toms_file(R"(, "marriage": {"spouse": "ANN"})", kReceivesAllowance)},
      {anns_file(), toms_file(kWifeAsClient), partners_file("BOB", "male", kWifeAsClient, "", 2025)},
  };
  for (const auto& imports : cases) {
    SCOPED_TRACE(imports.back());
    ProgramInPractice program;
    for (std::size_t i = 0; i + 1 < imports.size(); ++i) ASSERT_TRUE(program.import({imports[i]}).is_done);
    const auto answer = program.import({imports.back()});
    EXPECT_FALSE(answer.is_done);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "overlaps the marriage of", answer.messages);
  }
}

}  // namespace
}  // namespace quay
