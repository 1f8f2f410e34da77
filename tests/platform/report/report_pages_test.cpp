#include <gtest/gtest.h>

#include <sstream>

#include "tests/support/printed_reports.h"

namespace quay {
namespace {

constexpr RP_COLUMN kPagedColumns[] = {{1000, 45, 2}, {1002, 15, 1, 10, 2, 4}, {1003, 15, 1, 10, 2, 4}};

std::vector<std::string> split(const std::string& text, char separator) {
  std::vector<std::string> parts;
  std::istringstream in(text);
  for (std::string part; std::getline(in, part, separator);) parts.push_back(part);
  return parts;
}

void print_rows(const char* name, int count) {
  for (int i = 1; i <= count; ++i) rp_print("%s %d\n", name, i);
}

// The rows of each page, as "first .. last".
std::vector<std::string> page_ranges(const std::string& report) {
  std::vector<std::string> ranges;
  for (const std::string& page : split(report, '\f')) {
    const std::vector<std::string> lines = split(page, '\n');
    EXPECT_LE(lines.size(), 62u);
    EXPECT_EQ(lines[0], "Header " + std::to_string(ranges.size() + 1));
    EXPECT_EQ(lines.back(), "Footer");
    ranges.push_back(lines[1] + " .. " + lines[lines.size() - 3]);
  }
  return ranges;
}

TEST(ReportPages, KeepTogetherWhatBelongsTogether) {
  const struct {
    std::function<void()> print;
    std::vector<std::string> pages;
  } kCases[] = {
      {[] { print_rows("row", 61); }, {"row 1 .. row 59", "row 60 .. row 61"}},
      {[] {
         print_rows("row", 50);
         rp_bufferon();
         print_rows("block", 10);
         rp_bufferon();
         print_rows("more", 10);
         rp_bufferoff();
         print_rows("after", 1);
       },
       {"row 1 .. row 50", "block 1 .. after 1"}},
      {[] {
         rp_bufferon();
         print_rows("long block", 100);
         rp_bufferoff();
       },
       {"long block 1 .. long block 59", "long block 60 .. long block 100"}},
      {[] {
         print_rows("row", 50);
         rp_bufferon();
         print_rows("thrown away", 20);
         rp_bufferoff(true);
       },
       {"row 1 .. row 50"}},
      {[] {
         print_rows("row", 58);
         rp_print("%aTitle\n\n", 41);
         print_rows("below", 1);
       },
       {"row 1 .. row 58", "Title .. below 1"}},
      {[] {
         print_rows("row", 59);
         rp_printIBM(1, 12);
         rp_print(" \n");
         print_rows("total", 1);
       },
       {"row 1 .. row 58", "row 59 .. total 1"}},
      {[] {
         print_rows("row", 57);
         EXPECT_EQ(rp_linesleft(), 2);
         rp_throwpage();
         rp_throwpage();
         print_rows("next", 1);
         EXPECT_EQ(rp_pageno(), 2);
         rp_print("\n\n");
       },
       {"row 1 .. row 57", "next 1 .. next 1"}},
  };
  for (const auto& [print, pages] : kCases) {
    const PrintedReports reports;
    reports.open();
    rp_setheader([] {
      rp_selectset(0);
      rp_print("Header %d\n", rp_pageno());
    });
    rp_setfooter([] { rp_print("Footer\n"); });
    const ColumnsInUse columns(kPagedColumns);
    print();
    EXPECT_NE(rp_currentset(), 0) << "the header's layout is still selected";
    EXPECT_TRUE(rp_close());
    EXPECT_EQ(page_ranges(reports.contents()), pages);
  }
}

}  // namespace
}  // namespace quay
