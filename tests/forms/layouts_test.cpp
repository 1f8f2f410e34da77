#include <gtest/gtest.h>

#include "forms/core/form.h"
#include "forms/sections.h"
#include "platform/report/report_writer.h"
#include "tests/support/printed_reports.h"

namespace quay::forms {
namespace {

using Texts = std::vector<std::string>;

TEST(Layouts, EveryFormIsSound) {
  ContinuationSheets sheets;
  for (const FormRow& row : FORM_TABLE()) {
    const ReturnSection& section = find_section(row.section);
    EXPECT_EQ(section.number, row.section);
    EXPECT_EQ(Form(section, row.form_year, sheets).faults(), Texts())
        << SectionTitle(row.section) << " " << row.form_year;
  }
}

constexpr BoxRow kWrongRows[] = {
    {0, "1.1", "First", kMoney},
    {0, "- 2001:1.2", "Second", kMoney},
    {1, "1.3", "", kTick},
    {2, "1.4", "Wide", sized(kText, 1, 120)},
    {3, "1.5", "Flat", sized(kText, 0, 20)},
};

TEST(Layouts, MistakesInTheRowsAreFound) {
  constexpr PagePart kParts[] = {{1, ReturnPage::Trusts, kWrongRows}};
  ContinuationSheets sheets;
  EXPECT_EQ(
      Form({kTrustPages, kParts, nullptr}, 2001, sheets).faults(),
      (Texts{"'First' and 'Second' have one entry", "page 1: box 1.3 () has no caption",
             "page 1: box 1.4 (Wide) is wider than the page", "page 1: box 1.5 (Flat) has no room for anything"}));
}

TEST(Layouts, ABoxHasItsNumberOfTheYear) {
  constexpr BoxRow row{0, "- 1999:1.2 2001: 2003:-", "A box"};
  EXPECT_EQ(label_in(row, 1998), std::nullopt);
  EXPECT_EQ(label_in(row, 2000), "1.2");
  EXPECT_EQ(label_in(row, 2001), "");
  EXPECT_EQ(label_in(row, 2003), std::nullopt);
}

}  // namespace
}  // namespace quay::forms
