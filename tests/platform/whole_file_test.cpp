#include "platform/files/whole_file.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "tests/support/printed_reports.h"
#include "tests/support/temporary_directory.h"

namespace quay {
namespace {

namespace fs = std::filesystem;

constexpr uid_t kSomebodyElse = 65534;

TEST(WholeFile, FollowsTheUsersLinksAndNobodyElses) {
  const TemporaryDirectory directory;
  const fs::path letter = directory / "letter", link = directory / "link", folder = directory / "folder";
  const auto is_written = [](const fs::path& file) { return write_whole_file(file, "new").empty(); };
  ASSERT_TRUE(is_written(letter));
  fs::create_symlink("letter", link);
  fs::create_directory_symlink(".", folder);
  EXPECT_EQ(write_whole_file(folder / "link", "mine"), "");
  EXPECT_TRUE(fs::is_symlink(link));
  EXPECT_EQ(file_contents(letter), "mine");

  if (getuid() != 0) GTEST_SKIP() << "Only root can make somebody else's link.";
  for (const fs::path& each : {link, folder}) ASSERT_EQ(lchown(each.c_str(), kSomebodyElse, kSomebodyElse), 0);
  EXPECT_FALSE(remove_whole_file(link));
  const std::string objection = write_whole_file(folder / "letter", "new");
  EXPECT_NE(objection.find(folder.string() + " is a link that "), std::string::npos) << objection;
  EXPECT_TRUE(is_written(link));
  EXPECT_FALSE(fs::is_symlink(link));
  EXPECT_EQ(file_contents(letter), "mine");
}

}  // namespace
}  // namespace quay
