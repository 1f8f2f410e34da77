#include <gtest/gtest.h>

#include <cstdlib>
#include <map>
#include <pugixml.hpp>

#include "tests/support/printed_reports.h"

namespace quay {
namespace {

constexpr RP_COLUMN kPdfColumns[] = {{1000, 45, 2}, {1002, 15, 1, 10, 2, 4}, {1003, 15, 1, 10, 2, 4}};
constexpr const char* kPdfPence = "cs:uk de:2 ro:do ne:br co:ye";

struct Word {
  std::string text;
  int page = 0;
  double left = 0, top = 0, right = 0, bottom = 0;
};

std::vector<Word> words_of(const PrintedReports& reports) {
  const std::string boxes = reports.file().string() + ".html";
  EXPECT_EQ(std::system(("pdftotext -bbox " + reports.file().string() + " " + boxes).c_str()), 0);
  pugi::xml_document document;
  EXPECT_TRUE(document.load_file(boxes.c_str()));
  std::vector<Word> words;
  int page_number = 0;
  for (const auto& page : document.select_nodes("//page")) {
    ++page_number;
    for (const pugi::xml_node word : page.node().children("word"))
      words.push_back({word.child_value(), page_number, word.attribute("xMin").as_double(),
                       word.attribute("yMin").as_double(), word.attribute("xMax").as_double(),
                       word.attribute("yMax").as_double()});
  }
  return words;
}

bool overlap(const Word& a, const Word& b) {
  const double middle = (a.top + a.bottom) / 2;
  return &a != &b && a.page == b.page && a.left < b.right - 0.5 && b.left < a.right - 0.5 && b.top < middle &&
         middle < b.bottom;
}

TEST(ReportPdf, SetsFiguresInLineAndNothingOverlapsOrIsCut) {
  const PrintedReports reports(ReportFormat::kPdf);
  reports.open();
  {
    const ColumnsInUse columns(kPdfColumns);
    for (int i = 0; i < 40; ++i) {
      rp_print("@%s@%um@%um\n", 1000, "Łukasiewicz-O'Brien & Σωκράτης, with a caption that needs a second line", 1002,
               -1234567.89, kPdfPence, 1003, 12.5, kPdfPence);
      rp_print("@%s@%um@%um\n", 1000, "Short", 1002, 5.25, kPdfPence, 1003, 1234.0, "de:0 co:ye");
    }
  }
  std::vector<RP_COLUMN> wider_than_the_page{{1000, 26, 1}};
  for (int id = 1001; id <= 1007; ++id) wider_than_the_page.push_back({id, 14, 1, 10, 2, 4});
  const ColumnsInUse columns(wider_than_the_page);
  rp_print("Wide");
  for (int id = 1001; id <= 1007; ++id) rp_print("@%um", id, -1234567.0, "de:0 ne:br co:ye");
  ASSERT_TRUE(rp_close());

  const std::vector<Word> words = words_of(reports);
  std::map<std::string, int> seen;
  std::map<std::string, double> ends;
  for (const Word& word : words) {
    ++seen[word.text];
    ends.try_emplace(word.text, word.right);
    EXPECT_GT(word.left, 30);
    EXPECT_LT(word.right, 565);
    EXPECT_LT(word.bottom, 820);
    for (const Word& other : words) EXPECT_FALSE(overlap(word, other)) << word.text << " and " << other.text;
  }
  EXPECT_EQ(seen["Łukasiewicz-O'Brien"], 40);
  EXPECT_EQ(seen["Σωκράτης,"], 40);
  EXPECT_EQ(seen["(£1,234,567.89)"], 40);
  EXPECT_EQ(seen["(1,234,567)"], 7);
  EXPECT_EQ(seen["Page"], words.back().page);
  EXPECT_GT(ends["£12.50"] - ends["1,234"], 9);  // the width of ".50"
}

TEST(ReportPdf, ACaptionTakesTheSpaceThatAFigureLeaves) {
  const PrintedReports reports(ReportFormat::kPdf);
  reports.open();
  {
    constexpr RP_COLUMN kNarrow[] = {{1000, 21, 2}, {1002, 15, 1, 10, 2, 4}};
    const ColumnsInUse columns(kNarrow);
    rp_print("@Dividend allowance (Additional rate)@%um\n", 1000, 1002, 500.0, "de:0 co:ye");
    rp_print("@Dividend allowance (Additional limit)@%um\n", 1000, 1002, -12345678901.0, "de:2 co:ye ne:br");
  }
  ASSERT_TRUE(rp_close());
  std::map<std::string, double> tops;
  for (const Word& word : words_of(reports)) tops[word.text] = word.top;
  EXPECT_NEAR(tops["rate)"], tops["500"], 1);
  EXPECT_GT(tops["limit)"], tops["(12,345,678,901.00)"] + 5);
}

}  // namespace
}  // namespace quay
