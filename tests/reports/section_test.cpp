#include "reports/section.h"

#include <gtest/gtest.h>

#include "reports/layouts.h"
#include "tests/support/practice.h"
#include "tests/support/printed_reports.h"
#include "tests/support/same_money.h"

namespace quay {
namespace {

TEST(Section, AddsUpWhatItCollected) {
  PrintedReports reports;
  reports.open();
  ComputationReport report(7, 2024, false);
  {
    const ColumnsInUse columns(kComputationColumns);
    Section deductions(report, "Deductions", Section::kNegates);
    deductions.AddLine("Nothing", 0, Section::kUnlessZero);
    deductions.PrintWithTotal(kSecondMoney);  // has no lines yet
    deductions.AddLine("First", 100);
    deductions.PrintWithTotal(kSecondMoney);
    deductions.AddLine("Second", 50);
    deductions.PrintWithTotal(kSecondMoney);
    deductions.PrintLines(kSecondMoney);
    EXPECT_EQ(deductions.GetTotal(), mm_buffer(-150));
  }
  EXPECT_TRUE(rp_close());
  EXPECT_EQ(reports.contents(), R"(Deductions
First                                                                    (100)
Deductions
First                                                     100
Second                                                     50
                                                  ------------
                                                                         (150)
Deductions
First                                                                     100
Second                                                                     50
)");
}

}  // namespace
}  // namespace quay
