#include "engine/output/form_year.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "platform/errors/errors.h"
#include "platform/screen/screen.h"

namespace quay {
namespace {

class FormYear : public testing::Test {
 protected:
  ~FormYear() override { reset_engine(); }
};

TEST_F(FormYear, FollowsTheFormsThatExist) {
  const struct {
    int section, tax_year, form_year, form_id;
  } cases[] = {
      {kMainReturn, 1997, 1997, 0},          {kWorkingSheetSA151, 2001, 2000, 54}, {kPensionPages, 2007, 2007, 165},
      {kCapitalGainsPages, 2003, 2003, 109}, {kLloydsPages, 2002, 2002, 91},       {kWorkingSheetSA154, 1999, 1999, 41},
  };
  for (const auto& c : cases) {
    const int row = SelectFormYear(c.section, c.tax_year, false);
    ASSERT_GE(row, 0);
    EXPECT_EQ(FORM_TABLE()[static_cast<std::size_t>(row)].form_id, c.form_id);
    EXPECT_EQ(GetFacsformYear(), c.form_year);
  }
  EXPECT_EQ(FORM_TABLE().size(), 152u);
  EXPECT_EQ(LatestFormYear(kMainReturn), 2007);
  EXPECT_EQ(LatestFormYear(kWorkingSheetSA151), 2000);
  EXPECT_EQ(LatestFormYear(17), 0);
  EXPECT_EQ(SelectFormYear(kMainReturn, 2024, false), 0);
  EXPECT_EQ(GetFacsformYear(), 2024);
}

TEST_F(FormYear, StaysWhenThereIsNoForm) {
  RecordingScreen screen;
  SetFacsformYear(2006);
  EXPECT_EQ(SelectFormYear(kPensionPages, 2006, true), -1);
  EXPECT_TRUE(screen.messages.empty());
  EXPECT_EQ(SelectFormYear(kPensionPages, 2006, false), -1);
  EXPECT_EQ(screen.messages, std::vector<std::string>{"Form not available for this tax year"});
  EXPECT_EQ(GetFacsformYear(), 2006);
}

TEST_F(FormYear, OutsideItsRangeIsReportedAndAnswered) {
  ReportedErrors errors;
  SetFacsformYear(2100);
  EXPECT_EQ(GetFacsformYear(), 2100);
  EXPECT_FALSE(errors.has(3203));
  SetFacsformYear(0);
  EXPECT_EQ(GetFacsformYear(), 0);
  ASSERT_TRUE(errors.has(3203));
  EXPECT_EQ(errors.all()[0].text, "facsform_year invalid (= 0)");
}

}  // namespace
}  // namespace quay
