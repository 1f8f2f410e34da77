#include "engine/output/box_output.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "engine/output/text_output.h"
#include "platform/errors/errors.h"
#include "tests/support/practice.h"
#include "tests/support/printed_reports.h"
#include "tests/support/same_money.h"

namespace quay {
namespace {

constexpr int kText = 1, kNumber = 2, kDay = 4, kMoney = 8;

// A box with storage of its own.
struct TestBox {
  TestBox(int type, int capacity, int width = 0) : entry{7, type, capacity, width, &values} {}
  TestBox(const TestBox&) = delete;
  TestBox& operator=(const TestBox&) = delete;

  std::vector<std::string> lines() const {
    std::vector<std::string> found;
    for (const BoxValue& value : values) found.push_back(std::get<std::string>(value));
    return found;
  }

  std::vector<BoxValue> values;
  BOX_ENTRY entry;
};

using Lines = std::vector<std::string>;

TEST(BoxText, WrapsAtWordsAndHyphenatesLongOnes) {
  const struct {
    const char* text;
    int capacity, answer;
    Lines lines;
  } cases[] = {
      {"abc defghijklmnop", 3, 2, {"abc defgh-", "ijklmnop"}},
      {"one two thre four", 3, 2, {"one two", "thre four"}},
      {"exactlyten more", 3, 2, {"exactlyten", "more"}},
      {"   ", 3, 1, {""}},
      {"one two three four five", 2, -1, {"one two", "three four"}},
      {"é123456789é123456789", 3, 3, {"é1234567-", "89é12345-", "6789"}},
      {"any", 0, -1, {}},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.text);
    const TestBox box(kText, expected.capacity, 10);
    EXPECT_EQ(String2Box(expected.text, box.entry), expected.answer);
    EXPECT_EQ(box.lines(), expected.lines);
  }
}

TEST(BoxValues, GoOnlyWhereTheyBelong) {
  const ReportedErrors errors;
  const TestBox money(kMoney, 1), number(kNumber, 2), day(kDay, 2), text(kText, 1, 3);
  EXPECT_EQ(Mega2Box(12.5, money.entry), 1);
  EXPECT_EQ(Mega2Box(12.5, money.entry), -1);  // full
  EXPECT_EQ(Date2Box(739000, number.entry), 1);
  EXPECT_EQ(RawString2Box("abcd", text.entry), -1);
  EXPECT_EQ(RawString2Box("abc", BOX_ENTRY{}), -1);  // isn't on the form
  EXPECT_TRUE(errors.all().empty());

  EXPECT_EQ(Int2Box(3, day.entry), 1);  // reported, but of the same kind
  EXPECT_EQ(Mega2Box(3, day.entry), -1);
  EXPECT_EQ(String2Box("abc", money.entry), -1);
  EXPECT_TRUE(errors.has(491) && errors.has(490) && errors.has(489));
  EXPECT_EQ(day.values, std::vector<BoxValue>{std::int32_t{3}});
}

TEST(BoxValues, OfAnAddress) {
  const ADDRESS_BLOCK address{{"1 High Street", "exactlyten", "eleven char", "Leeds", "Yorkshire"}, "LS1 1AA"};
  const TestBox alone(kText, 6, 10);
  EXPECT_EQ(String2Vox_NoWrap(address, alone.entry, nullptr), 5);
  EXPECT_EQ(alone.lines(), (Lines{"1 High", "Street", "exactlyten", "eleven ch", "Leeds, LS"}));
  const TestBox box(kText, 6, 10), postcode(kText, 1, 8);
  EXPECT_EQ(String2Vox_NoWrap(address, box.entry, &postcode.entry), 6);
  EXPECT_EQ(box.lines().back(), "Leeds");
  EXPECT_EQ(postcode.lines(), Lines{"LS1 1AA"});
}

TEST(BoxTables, KeepTheirColumnsInLine) {
  const TestBox names(kText, 9, 10), amounts(kMoney, 9);
  std::vector<BOX_ENTRY> boxes = {names.entry, amounts.entry};
  const BoxPlace place{boxes, 0, {}, kToForm};
  OUTPUT_TABLE table;
  StartOutputTable(table, place);
  String2Output("a name of two lines", place);
  Mega2Output(5, place.at(1));
  NextOutputRow(table, place.at(1));
  Mega2Output(6, place.at(1));
  EXPECT_EQ(table.row, 2);
  EXPECT_EQ(std::get<mm_buffer>(amounts.values.at(2)), mm_buffer(6));
}

TEST(BoxTables, ASecondColumnOfRowsLeavesTheFirstAlone) {
  const TestBox counts(kNumber, 9), rates(3, 9), address(kText, 9, 20), postcode(kText, 1, 8);
  std::vector<BOX_ENTRY> boxes = {counts.entry, rates.entry, address.entry, postcode.entry};
  const BoxPlace place{boxes, 0, {}, kToForm};
  OUTPUT_TABLE table;
  StartOutputTable(table, place);
  Int2Output(4, place);
  NewOutputColumn(table, place.at(1));
  Number2Output(22.5, place.at(1));
  Address2Output({{"1 High Street", "", "", "Leeds"}, "LS1 1AA"}, place.at(2), 3);
  EXPECT_EQ(String2BoxIfSet("", address.entry), 0);
  NextOutputRow(table, place.at(2));
  StopOutputTable(table);
  EXPECT_EQ(counts.values, std::vector<BoxValue>{std::int32_t{4}});
  EXPECT_EQ(rates.values, (std::vector<BoxValue>{22.5, BoxValue()}));
  EXPECT_EQ(address.lines(), (Lines{"1 High Street", "Leeds"}));
  EXPECT_EQ(postcode.lines(), Lines{"LS1 1AA"});
}

// Writes down what it is given.
class RecordingBuilder : public LodgementBuilder {
 public:
  RecordingBuilder() { lodgement_builder = this; }
  ~RecordingBuilder() override { lodgement_builder = nullptr; }
  int add(const BoxValue& value, const ELSMAP& entry) override {
    entries.push_back(std::string(entry.label) + " " + std::get<std::string>(value));
    return 5;
  }
  int add(const ADDRESS_BLOCK&, const ELSMAP&) override { return 5; }
  void end_text() override { entries.push_back("end"); }
  void start_table(const OUTPUT_TABLE&, std::span<const ELSMAP>) override {}
  void next_column(const OUTPUT_TABLE&) override {}
  void next_row(int) override {}
  void stop_table(const OUTPUT_TABLE&) override {}

  Lines entries;
};

TEST(BoxOutput, IsFiledUnderTheLabelOfTheFormYear) {
  constexpr ELSMAP kMap[] = {{16, "6.1", kText, 0, 1997}, {16, "6.2", kText, 1998}};
  const ReportedErrors errors;
  RecordingBuilder builder;
  for (const int year : {1997, 1998}) {
    SetFacsformYear(year);
    EXPECT_EQ(String2Output("Text", {{}, 16, kMap, kToLodgement}), 5);
    EXPECT_EQ(String2Output("Text", {{}, 16, kMap, kNoOutput}), 0);
  }
  Lines2Output({"", "Second"}, {{}, 16, kMap, kToLodgement});
  EXPECT_EQ(builder.entries, (Lines{"6.1 Text", "6.2 Text", "6.2 ", "6.2 Second", "end"}));
  EXPECT_EQ(ELSMAPLabel(kWholePageBox, kMap), "");
  EXPECT_EQ(ELSMAPLabel(17, kMap), "Unknown");
  EXPECT_TRUE(errors.has(3057));
  reset_engine();
}

TEST(TextOutput, OnTheReport) {
  PrintedReports reports;
  reports.open();
  EXPECT_EQ(Text2Output("a\nb", {}), 1);
  Text2Output("%WCB Profit\t100\n%age split agreed", {});
  for (int page = 0; page < 2; ++page) PrintHeaderText("Header", {});
  ResetHeaderText();
  PrintHeaderText("Header", {});
  EXPECT_EQ(Lines2Output({"", "", "Third"}, {}), 0);
  EXPECT_EQ(Lines2Output({}, {}), 0);
  rp_print("End\n");
  EXPECT_TRUE(rp_close());
  EXPECT_EQ(reports.contents(), R"(a

b
Profit                                          100

%age split agreed
Header
Header


Third

End
)");
  reset_engine();
}

TEST(TextOutput, InABoxColumnsAreNarrowerAndGoOnBelow) {
  const struct {
    const char* what;
    int width;
    const char* text;
    Lines lines;
  } cases[] = {
      {"half as wide",
       26,
       "%WCB A profit that needs some room\t12",
       {"A profit that needs 12", "some room           "}},
      {"accents and pounds", 26, "%WCB Zoë's Café £5\t£12", {"Zoë's Café £5       £12"}},
      {"cut between accents",
       26,
       "%WCB ééééééééééééééééééééééé é\t12",
       {"éééééééééééééééééééé12", "ééé é               "}},
      {"an empty first column", 52, "%WCB \t12", {"." + std::string(40, ' ') + "12"}},
      {"columns without any width", 3, "%TRC a\tb\tc\td\te", {"ae", ".", "bc", "d"}},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    const TestBox box(kText, 9, expected.width);
    std::vector<BOX_ENTRY> boxes = {box.entry};
    const ReportedErrors errors;
    Text2Output(expected.text, {boxes, 0, {}, kToForm});
    EXPECT_EQ(box.lines(), expected.lines);
  }
}

}  // namespace
}  // namespace quay
