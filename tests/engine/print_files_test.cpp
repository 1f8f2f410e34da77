#include "engine/output/print_files.h"

#include <gtest/gtest.h>

#include <fstream>

#include "records/file_manager.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

TEST(PrintFilesTest, StayOpenUntilTheLastUserIsDone) {
  Practice practice;
  CreateFileOpenClose(practice.directory(), true, "history.htm");
  {
    PrintFiles report;
    { PrintFiles computation; }
    EXPECT_NE(go_file_open_close->file("kelp0502.ttl"), nullptr);
  }
  EXPECT_EQ(go_file_open_close->file("kelp0502.ttl"), nullptr);
  FreeFileOpenClose();
}

TEST(PrintFiles, ThePracticeChoosesTheTitleOfItsReturns) {
  Practice practice;
  EXPECT_EQ(TitleSelect(), 2);
  std::ofstream(practice.directory() / "TT.INI") << "[PTAX]\nTitleSelect=3\n";
  EXPECT_EQ(TitleSelect(), 3);
}

}  // namespace
}  // namespace quay
