#include "engine/output/print_files.h"

#include <gtest/gtest.h>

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

}  // namespace
}  // namespace quay
