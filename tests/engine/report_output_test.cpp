#include "engine/output/report_output.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "platform/screen/screen.h"
#include "records/file_manager.h"
#include "tests/support/clients.h"
#include "tests/support/practice.h"
#include "tests/support/printed_reports.h"

namespace quay {
namespace {

class ReportOutput : public testing::Test {
 protected:
  ReportOutput() {
    TestClient().store();
    CreateFileOpenClose(practice_.directory(), true, "");
    OpenClient("BAKER01", 2024, 1);
  }
  ~ReportOutput() override {
    FreeFileOpenClose();
    reset_engine();
  }

  Practice practice_;
  PrintedReports reports_;
  RecordingScreen screen_;
  FixedClock clock_{{date_to_int(27, 1, 2025), 9, 5}};
};

TEST_F(ReportOutput, NamesTheClientOnEveryPage) {
  practice_.put("kelp2000.ttl", {19, 0}, fac_layout_154_14(), {{154, "Y"}});
  ReportBlock report{"Computation"};
  ASSERT_TRUE(OpenReport(report));
  SetClientHeaderCallback([](bool first_page) { rp_print("%s\n", first_page ? "Title" : "Title (cont.)"); });
  rp_print("First\n");
  rp_throwpage();
  rp_print("Second\n");
  EXPECT_TRUE(CloseReport());
  const std::string rule = std::string(80, '-') + "\n";
  const std::string head = R"(CLIENT:    Mrs Ann Baker                  TAX REF  :     1234567895
YEAR  :    5 April 2024                   NI NUMBER:     AB123456C
)" + rule;
  const std::string foot =
      "\n" + rule + "BAKER01                                                            27/1/25 09:05\n";
  EXPECT_EQ(reports_.contents(), head + "Title\nFirst\n" + foot + "\f" + head + "Title (cont.)\nSecond\n" + foot);
}

TEST_F(ReportOutput, FootersHaveNoTimeUnlessThePracticeWantsIt) {
  ReportBlock report{"Computation"};
  ASSERT_TRUE(OpenReport(report));
  EXPECT_TRUE(CloseReport());
  EXPECT_TRUE(reports_.contents().ends_with("-\nBAKER01\n"));
}

TEST_F(ReportOutput, TheSettingsFileCanAskForTheTime) {
  std::ofstream(practice_.directory() / "TT.INI") << "[PTAX]\nFooterTime = yes\n";
  ReportBlock report{"Computation"};
  ASSERT_TRUE(OpenReport(report));
  EXPECT_TRUE(CloseReport());
  EXPECT_TRUE(reports_.contents().ends_with("27/1/25 09:05\n"));
}

TEST_F(ReportOutput, AReportThatBreaksOffLeavesNothingToTheNext) {
  ReportBlock report{"Computation"};
  {
    const UnfinishedReport guard;
    ASSERT_TRUE(OpenReport(report));
    SetClientHeaderCallback([](bool) { rp_print("Title of the first\n"); });
    rp_print("A line of the first\n");
  }
  EXPECT_EQ(reports_.contents(), "");
  ASSERT_TRUE(OpenReport(report));
  EXPECT_TRUE(CloseReport());
  EXPECT_EQ(reports_.contents().find("the first"), std::string::npos);
}

TEST_F(ReportOutput, OffersTheWarningsOfTheClient) {
  excep_save(kTaxReturnWarning, kComputationReport, "Two lines\nof one warning");
  excep_save(12, kComputationReport, "Of an unknown code");
  excep_save(kTaxReturnWarning, kFacsimilePrint, "Of another print");
  excep_clear(kFacsimilePrint);
  screen_.answers = {'Y'};
  ReportBlock report{"Computation"};
  ASSERT_TRUE(OpenReport(report));
  bool settled = false;
  EXPECT_TRUE(CloseReport([&](bool written) { settled = written && screen_.questions.empty(); }));
  EXPECT_TRUE(settled);
  EXPECT_EQ(screen_.questions, std::vector<std::string>{"2 exceptions encountered. View exception report (Y/N)? "});
  EXPECT_EQ(reports_.contents(), R"(EXCEPTION REPORT                                                 27 January 2025

Tax Return exception

CLIENT: BAKER01 Baker   Mrs A
TAX YEAR: 2024
Two lines
of one warning


CLIENT: BAKER01 Baker   Mrs A
TAX YEAR: 2024
Of an unknown code

Page 1
)");
}

}  // namespace
}  // namespace quay
