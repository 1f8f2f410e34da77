#include "engine/output/warnings_report.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "platform/screen/screen.h"
#include "records/session_files.h"
#include "tests/support/clients.h"
#include "tests/support/practice.h"
#include "tests/support/printed_reports.h"

namespace quay {
namespace {

TEST(WarningsReport, HasEachWarningWithItsHeading) {
  Practice practice;
  TestClient().store();
  OpenClient("BAKER01", 2024, 1);
  const FixedClock clock{{date_to_int(1, 10, 2026)}};
  const PrintedReports reports;
  RecordingScreen screen;
  excep_save(kTaxReturnWarning, kNoKind, "Trade has ceased.\nPlease make a claim.");
  excep_save(kComputationWarning, kNoKind, "Prior year total is required");
  screen.answers = {'Y'};
  EXPECT_EQ(excep_offer_report(), 1);
  EXPECT_EQ(reports.contents(), R"(EXCEPTION REPORT                                                  1 October 2026

Tax Return exception

CLIENT: BAKER01 Baker   Mrs A
TAX YEAR: 2024
Trade has ceased.
Please make a claim.

Computation exception

CLIENT: BAKER01 Baker   Mrs A
TAX YEAR: 2024
Prior year total is required

Page 1
)");
  reset_engine();
}

}  // namespace
}  // namespace quay
