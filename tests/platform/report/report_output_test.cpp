#include <gtest/gtest.h>

#include <fstream>

#include "platform/screen/screen.h"
#include "platform/settings/settings.h"
#include "tests/support/almost_full_disk.h"
#include "tests/support/printed_reports.h"

namespace quay {
namespace {

constexpr RP_COLUMN kColumns[] = {{1000, 45, 2}, {1002, 15, 1, 10, 2, 4}, {1003, 15, 1, 10, 2, 4}};
constexpr const char* kPence = "cs:uk de:2 ro:do ne:br co:ye";

TEST(ReportOutput, CsvIsSafeToOpenInASpreadsheet) {
  const PrintedReports reports(ReportFormat::kCsv);
  reports.open();
  const ColumnsInUse columns(kColumns);
  rp_setheader([] { rp_print("%s\n", "Once"); });
  for (const char* text : {"=HYPERLINK(\"http://x\")", " +1+2", "@SUM(A1)", "-1+2", "-£1+2", "-12.50", "-£55,000.00",
                           "Smith, \"Jo\"\nLtd", "Zoë"})
    rp_print("@%s@%um@%um\n", 1000, text, 1002, -1234.5, kPence, 1003, 20000.0, "cs:uk de:0 co:ye");
  rp_gotocolumn(1002);
  rp_printIBM(1, 12);
  rp_print(" \n\n");
  rp_print("@%ulf%%\n", 1003, 8.75, "de:2");
  ASSERT_TRUE(rp_close());
  EXPECT_EQ(reports.contents(),
            "\xEF\xBB\xBF"
            "Once,,\r\n"
            "\"'=HYPERLINK(\"\"http://x\"\")\",-1234.50,20000\r\n"
            "'+1+2,-1234.50,20000\r\n"
            "'@SUM(A1),-1234.50,20000\r\n"
            "'-1+2,-1234.50,20000\r\n"
            "'-£1+2,-1234.50,20000\r\n"
            "-12.50,-1234.50,20000\r\n"
            "\"-£55,000.00\",-1234.50,20000\r\n"
            "\"Smith, \"\"Jo\"\"\nLtd\",-1234.50,20000\r\n"
            "Zoë,-1234.50,20000\r\n"
            ",,8.75%\r\n");
}

TEST(ReportOutput, FailsWithAMessageAndLeavesNoPart) {
  const TemporaryDirectory directory;
  std::ofstream(directory / "old") << "old report";
  RecordingScreen screen;
  for (const char* file : {"/dev/full", "missing/report", "."}) {
    rp_openVV({"Computation", false, {ReportFormat::kText, directory / file}});
    rp_print("A row\n");
    EXPECT_FALSE(rp_close()) << file;
    EXPECT_TRUE(screen.messages.back().starts_with("The report could not be written to ")) << screen.messages.back();
  }
  EXPECT_NE(screen.messages.front().find("No space left on device"), std::string::npos);

  const ReportBlock report{"Computation", false, {ReportFormat::kText, directory / "old"}};
  rp_openVV(report);
  rp_print("A row\n");
  {
    const AlmostFullDisk disk(4);
    EXPECT_FALSE(rp_close());
  }
  EXPECT_TRUE(screen.messages.back().ends_with("File too large")) << screen.messages.back();

  rp_openVV(report);
  rp_print("A row\n");
  rp_stopbyuser();
  EXPECT_FALSE(rp_close());
  rp_clearuserquit();
  EXPECT_EQ(screen.messages.size(), 4u) << "one for each failure, and none for the stop";
  EXPECT_EQ(file_contents(directory / "old"), "old report");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(directory.path()), {}), 1);
}

TEST(ReportOutput, LogsAFinalReportOnceItIsWritten) {
  const PrintedReports reports;
  const TemporaryDirectory practice;
  const FixedClock clock({date_to_int(26, 12, 2026), 9, 5});
  set_configuration(TK_CONF{practice.path(), practice.path()});
  for (const bool written : {false, true}) {
    reports.open();
    rp_log_report({0x58490002, 12, date_to_int(5, 4, 2025)});
    written ? void(rp_close()) : rp_abandon();
  }
  set_configuration(std::nullopt);
  EXPECT_EQ(file_contents(practice / "reports.log"),
            "26/12/2026 09:05  Computation (58490002)  client 12  year to 05/04/2025\n");
}

}  // namespace
}  // namespace quay
