#include <gtest/gtest.h>

#include "platform/records/record_file.h"
#include "platform/text/text.h"
#include "store/migration_results.h"
#include "tests/support/printed_reports.h"
#include "tests/support/program_run.h"

namespace quay {
namespace {

class MigrationRecordsOfATrader : public testing::Test {
 protected:
  void import_accounts(const char* of_2022) {
    const auto answer = program_.import({strprintf(R"({
        "client": { "reference": "ANN01", "surname": "Baker", "trades": [ { "name": "Roofing", "started": "2020-04-06",
          "accounts": [ { "from": "2020-04-06", "until": "2021-04-05", "profit": 20000 }, %s ] } ] },
        "years": { "2021": {}, "2022": {} } })",
                                                   of_2022)});
    ASSERT_TRUE(answer.is_done) << answer.messages;
  }
  void report() {
    const auto answer = program_.run({"report", "tax-computation", "--client", "ANN01", "--year", "2022"});
    ASSERT_TRUE(answer.is_done) << answer.messages;
  }
  static std::size_t records_of_2022() {
    return PersonalTax::Data::data_of<PersonalTax::Data::MigrationBasisPeriodCalcDA>({PMCO_INT_REF::kClient, 1}, 2022)
        .size();
  }

  static constexpr char kOnePeriod[] = R"({ "from": "2021-04-06", "until": "2022-04-05", "profit": 30000 })";
  ProgramInPractice program_;
};

TEST_F(MigrationRecordsOfATrader, AreThoseOfTheLastRun) {
  import_accounts(R"({ "from": "2021-04-06", "until": "2021-10-05", "profit": 14000 },
                     { "from": "2021-10-06", "until": "2022-04-05", "profit": 16000 })");
  report();
  EXPECT_EQ(records_of_2022(), 2u);
  import_accounts(kOnePeriod);
  report();
  EXPECT_EQ(records_of_2022(), 1u);
}

TEST_F(MigrationRecordsOfATrader, AreNotWrittenAgainByARunThatFindsTheSame) {
  const std::filesystem::path practice = program_.folder() / "practice" / kPracticeFileName;
  import_accounts(kOnePeriod);
  report();
  const std::string before = file_contents(practice);
  report();
  EXPECT_TRUE(file_contents(practice) == before);
}

// One has averaged profits, whose earlier years are also computed as they would be without, and one is a partner with
// finance costs.
TEST(SecondReport, LeavesThePracticeAsItIs) {
  for (const auto& [file, client] : {std::pair("yeoman", "YEOMAN1"), std::pair("pryce", "PRYCE01")}) {
    ProgramInPractice program;
    ASSERT_TRUE(program.run({"import", "data/sample-practice/" + std::string(file) + ".json"}).is_done);
    std::string before;
    for (const char* year : {"2024", "2025", "2024", "2025"}) {
      ASSERT_TRUE(program.run({"report", "tax-computation", "--client", client, "--year", year}).is_done);
      const std::string practice = file_contents(program.folder() / "practice" / kPracticeFileName);
      EXPECT_TRUE(before.empty() || practice == before) << client << " " << year;
      if (std::string_view(year) == "2025") before = practice;
    }
  }
}

}  // namespace
}  // namespace quay
