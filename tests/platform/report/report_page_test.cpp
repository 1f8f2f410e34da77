#include <gtest/gtest.h>

#include "tests/support/printed_reports.h"

namespace quay {
namespace {

constexpr RP_COLUMN kCaptionAndFigures[] = {{1000, 45, 2}, {1002, 15, 1, 10, 2, 4}, {1003, 15, 1, 10, 2, 4}};
constexpr RP_COLUMN kSpecifications[] = {{1000, 62, 1}, {1003, 15, 1, 10, 2, 4}};
constexpr RP_COLUMN kPoundSigns[] = {{1000, 45, 9}, {1002, 7, 9, 10, 4, 4}, {1003, 7, 1, 10, 4, 4}};
constexpr RP_COLUMN kBracketsInGap[] = {{1000, 40, 5}, {1001, 12, 5, 10, 2, 0}, {1002, 12, 0, 10, 2, 0}};
constexpr RP_COLUMN kRates[] = {
    {1000, 21, 1}, {1002, 15, 1, 10, 2, 4}, {1001, 1, 1, 10, 2, 4}, {1004, 5, 2, 10, 2, 1}, {1003, 15, 1, 10, 2, 4}};
constexpr RP_COLUMN kFooter[] = {{1000, 26}, {1001, 26, 0, 10, 4, 4}, {1002, 26, 0, 10, 2, 2}};

constexpr const char* kPenceOrNil = "cs:uk mm:nf mm:s1 mm:tl de:2 ro:do ze:ni ne:br co:ye cs:no";
constexpr const char* kPounds = "cs:uk mm:nf mm:s1 mm:tl de:0 ro:do ze:ni ne:br co:ye cs:no";
constexpr const char* kTotal = "cs:uk mm:nf mm:s1 mm:tl de:0 ro:do ze:ni ne:br co:ye";

void print_header() {
  rp_print("%s\n", "Header of every page");
  rp_printIBM(1, -1);
  rp_flushlb();
}

void print_footer() {
  rp_printIBM(2, -1);
  rp_flushlb();
  const ColumnsInUse columns(kFooter);
  rp_print("@%s@Page %d@%t\n", 1000, "left", 1001, rp_pageno(), 1002);
}

void rule(int column, int kind, int width) {
  rp_gotocolumn(column);
  rp_printIBM(kind, width);
}

void print_figures() {
  const struct {
    const char* specification;
    double value;
  } kFigures[] = {
      {kPenceOrNil, 1234.5},
      {kPenceOrNil, -1234567.899},
      {kPenceOrNil, -0.001},
      {"cs:uk mm:nf mm:s1 mm:tl de:2 ro:do ze:ni ne:br co:ye cs:no cs:uk", 0},
      {"de:2 ro:ne", -1234.5},
      {"cs:no co:no de:2 ro:no ze:ze ne:br", -1234.565},
      {nullptr, 0},
      {kPounds, 1234.99},
      {kTotal, -1234},
      {"cs:uk mm:nf mm:s1 mm:tl de:0 ze:ni ne:br co:ye cs:no", 1234.5},
      {"de:0 ne:br ro:ne co:ye ze:ni mm:s1", -1234.5},
      {"ne:no", 365},
      {nullptr, 0},
      {"cs:uk mm:nf mm:s1 mm:tl de:4 ro:do ze:ni ne:br co:ye cs:no", 0.125},
      {"de:1", 32.5},
      {kPounds, -300},
      {nullptr, 0},
  };
  const ColumnsInUse columns(kSpecifications);
  for (const auto& [specification, value] : kFigures) {
    if (specification) rp_print("@%s@%um", 1000, specification, 1003, mm_buffer(value, 'E'), specification);
    rp_flushlb();
  }
}

void print_columns() {
  {
    const ColumnsInUse columns(kPoundSigns);
    rp_columnheadingon();
    rp_print("@     £@     £\n", 1002, 1003);
    rp_columnheadingoff();
  }
  const ColumnsInUse columns(kCaptionAndFigures);
  rule(1002, 1, 12);
  rule(1003, 2, 8);
  rp_print(" \n");
  rp_print("@%lf@%m\n", 1003, 22.5, 1002, -10.0);
  rp_print("@%d", 1003, -7);
  rp_print("@%s%c%c\n", 1000, "Backwards to the caption", '!', '\0');
  rp_print("@%s@£0.00 @%um\n", 1000,
           "A long caption wraps within its column, and the figures stay beside its first line", 1002, 1003, 5.0,
           kPenceOrNil);
  rp_print("    %s@%um\n", "An indented caption keeps its indentation on its further lines", 1003, 5.0, kPenceOrNil);
  rp_print("First line\rsecond line@%um\n", 1002, 5.0, kPenceOrNil);
  rp_print("@%s@%um\n", 1000, "A\nB", 1002, 5.0, kPenceOrNil);
  rp_print("@%s\n", 1000, "100% @ 5%s\t\x1B[1m and \xFF");
  rp_print("@%s\n", 1002, "WordWiderThanItsColumn");
  rp_print("@%um@%um\n", 1002, 123456789012.5, kPenceOrNil, 1003, 123456789012.5, kPenceOrNil);
}

TEST(ReportPage, ShowsEveryFormatAndColumnRule) {
  const FixedClock clock({date_to_int(26, 12, 2026)});
  const PrintedReports reports;
  ReportBlock report{"Every format"};
  ASSERT_TRUE(rp_selectoutput_withdefaultfilenames(report));
  rp_openVV(report);
  rp_setheader(print_header);
  rp_setfooter(print_footer);

  rp_print("%a%s\n\n", 42, "Title");
  print_figures();
  print_columns();
  {
    const ColumnsInUse columns(kRates);
    rp_print("@%s@%um@%@@%ulf%%@%um\n", 1000, "Dividend allowance (basic rate)", 1002, 1500.0, kPounds, 1001, 1004,
             8.75, "de:2", 1003, 131.25, kPenceOrNil);
  }
  {
    const ColumnsInUse columns(kBracketsInGap);
    rp_print("@£@£\n", 1001, 1002);
    rp_print("%Tt to %Tt. Days used %uld/%uld@%um@%um\n", date_to_int(6, 4, 2023), "%d %m %y", "da:be mo:tf ye:4",
             date_to_int(5, 4, 2024), "%d/%m/%y", "da:be mo:be ye:4", 365, "ne:no", 1366, "ne:no", 1001, -20.0, kPounds,
             1002, 20.0, kPounds);
    rp_print("Year %Tt, no date '%Tt'\n", date_to_int(5, 4, 2004), "%y", "ye:2", kNoDate, "%d %m %y", "mo:tf ye:4");
  }
  rp_print("%um %@ %ulf%% %s", 27430.0, kPounds, 20.0, "de:0", "basic rate");
  EXPECT_TRUE(rp_close());
  EXPECT_EQ(reports.contents(), file_contents("tests/platform/report/every_format.txt"));
}

}  // namespace
}  // namespace quay
