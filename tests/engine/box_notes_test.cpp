#include "engine/output/box_notes.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/client/current_client.h"
#include "records/session_files.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

class BoxNotes : public testing::Test {
 protected:
  BoxNotes() { current_client().client_id = 7; }
  ~BoxNotes() override { reset_engine(); }

  static std::vector<std::string> lines(int type, int source = 0) {
    std::vector<std::string> result;
    read_box_notes(type, source, 0, [&](const BoxNoteLine& line) {
      const std::string heading = std::to_string(static_cast<int>(line.page)) + "/" + std::to_string(line.box_index);
      result.push_back((line.first_of_box ? heading + " " : "") + line.text);
      return true;
    });
    return result;
  }

  Practice practice_;
};

TEST_F(BoxNotes, ComeBackInTheOrderOfPagesAndBoxes) {
  WriteBoxNote("form", kMainReturnNotes, 0, 0, kWholePage, ReturnPage::ReliefsQuestion15);
  WriteBoxNote("first\rone\nsecond", kMainReturnNotes, 0, 0, 23, ReturnPage::ReliefsQuestion15);
  WriteBoxNote("box 4", kMainReturnNotes, 0, 0, 4, ReturnPage::ReliefsQuestion15);
  WriteBoxNote("", kMainReturnNotes, 0, 0, 23, ReturnPage::ReliefsQuestion15);
  WriteBoxNote("third", kMainReturnNotes, 0, 0, 23, ReturnPage::ReliefsQuestion15);
  WriteBoxNote("another employment", kMainReturnNotes, 2, 0, 4, ReturnPage::ReliefsQuestion15);
  EXPECT_EQ(lines(kMainReturnNotes),
            (std::vector<std::string>{"5/4 box 4", "5/23 first one", "second", "", "third", "5/249 form"}));
  EXPECT_EQ(lines(kMainReturnNotes, 2), std::vector<std::string>{"5/4 another employment"});
  EXPECT_TRUE(lines(kTrustNotes).empty());
}

TEST_F(BoxNotes, KeepLongTexts) {
  const std::string long_line(3000, 'x');
  std::vector<std::string> expected{"0/1 " + long_line};
  WriteBoxNote(long_line, kMainReturnNotes, 0, 0, 1, ReturnPage::MainReturn2);
  for (int i = 0; i < 100; ++i) {
    expected.push_back("£ line " + std::string(50, 'y') + std::to_string(i));
    WriteBoxNote(expected.back(), kMainReturnNotes, 0, 0, 1, ReturnPage::MainReturn2);
  }
  EXPECT_EQ(lines(kMainReturnNotes), expected);
}

TEST_F(BoxNotes, OfAPrintGoWithTheNext) {
  WriteBoxNote("computed", kForeignNotes, 0, 0, 1, ReturnPage::Foreign1);
  WriteBoxNote("printed", kForeignNotes + kPrintedNotes, 0, 0, 1, ReturnPage::Foreign1);
  delete_printed_notes();
  EXPECT_EQ(lines(kForeignNotes).size(), 1u);
  EXPECT_TRUE(lines(kForeignNotes + kPrintedNotes).empty());
}

}  // namespace
}  // namespace quay
