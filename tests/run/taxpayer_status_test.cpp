#include <gtest/gtest.h>

#include <algorithm>

#include "platform/suite/suite.h"
#include "tests/support/program_run.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

TEST(TaxpayerStatus, AYearThatOughtToSayItIsWarnedOf) {
  const struct {
    std::string postcode, earlier, year, warning;
  } cases[] = {
      {"YO21 1AA", "", "", ""},
      {"GU1 1AA", "", "", ""},
      {"G1 1AA", "", "", "has a Scottish postcode"},
      {"CF10 1AA", "", "", "has a Welsh postcode"},
      {"CF10 1AA", "", "welsh", ""},
      {"EH1 1AA", "", "other", ""},
      {"EH1 1AA", "", "scottish", ""},
      {"YO21 1AA", "scottish", "", "was a Scottish taxpayer in 2023"},
      {"YO21 1AA", "welsh", "", "was a Welsh taxpayer in 2023"},
      {"YO21 1AA", "scottish", "other", ""},
      {"YO21 1AA", "other", "", ""},
  };
  const auto year_with = [](const std::string& status) {
    return R"({"state_pension": {"amount": 30000})" +
           (status.empty() ? "" : R"(, "taxpayer_status": ")" + status + '"') + "}";
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.postcode + " " + test.earlier + " " + test.year);
    ProgramInPractice program;
    const auto imported = program.import(
        {R"({"client": {"reference": "A", "surname": "Ames", "address": {"postcode": ")" + test.postcode +
         R"("}}, "years": {"2023": )" + year_with(test.earlier) + R"(, "2025": )" + year_with(test.year) + "}}"});
    ASSERT_TRUE(imported.is_done) << imported.messages;
    const std::string told = program.run({"report", "tax-computation", "--client", "A", "--year", "2025"}).messages;
    EXPECT_EQ(told.find("taxpayer_status") != std::string::npos, !test.warning.empty()) << told;
    EXPECT_NE(told.find(test.warning), std::string::npos) << told;
  }
}

TEST(TaxpayerStatus, TheHostHearsOfOneThatTheSuiteStores) {
  for (const int year : {2016, 2017}) {
    TestHost host(year);
    suite().ensure_taxpayer_status = [](std::int32_t, std::int32_t) { return true; };
    host.in_session([&] { EXPECT_EQ(host.compute(), 1); });
    suite() = {};
    EXPECT_EQ(std::ranges::count(host.passed_on, RegisterWindowMessage("INITIALISE_WORKSPACE")), year == 2017);
  }
}

}  // namespace
}  // namespace quay
