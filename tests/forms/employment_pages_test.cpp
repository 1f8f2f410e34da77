#include <gtest/gtest.h>

#include "tests/support/printed_return.h"

namespace quay {
namespace {

TEST(EmploymentPages, EachEmploymentHasItsTwoPages) {
  const PrintedReturn printed(2002, R"("employments": [
      {"employer": "Harbour  Tools", "paye_reference": "123/H", "started": "2001-05-01", "director": true,
       "close_company": true, "pay": 20000, "tax_deducted": 3000, "address": "1 Quay", "town": "Bath", "postcode": "BA1 1AA",
       "expenses": [{"kind": "travel", "amount": 120}], "additional_information": "Seconded"},
      {"employer": "Mill", "started": "1990-01-01", "ended": "2002-04-06", "pay": 500}])");
  ASSERT_EQ(printed.pages.size(), 14U) << printed.answer.messages;
  EXPECT_EQ(printed.pages[10].subtitle, "Harbour Tools, 1/5/01");
  EXPECT_EQ(printed.filled(kEmploymentPages, 1),
            "1.1=123/H 1.2=Harbour Tools 1.5=1 Quay, Bath. Postcode=BA1 1AA 1.3=01/05/2001 1.6=X 1.7=X 1.8=20,000.00 "
            "1.11=3,000.00");
  EXPECT_EQ(printed.filled(kEmploymentPages, 2), "1.32=120.00 1.40=Seconded");
  EXPECT_EQ(printed.filled(kEmploymentPages, 1, 1), "1.2=Mill 1.8=500.00");
  EXPECT_EQ(printed.filled(kEmploymentPages, 2, 1), "");
  EXPECT_EQ(printed.box(kMainReturn, "Employment", 1), "2");
}

TEST(EmploymentPages, LongInformationGoesToASheetOfItsOwn) {
  std::string text;
  for (int word = 0; word < 400; ++word) text += "word" + std::to_string(word) + " ";
  const std::string job = R"({"employer": "A", "pay": 1, "additional_information": ")" + text + "\"}";
  const PrintedReturn printed(2007, R"("employments": [)" + job + "," + job + "]");
  EXPECT_EQ(printed.box(kEmploymentPages, "1.40", 1), "See attached sheet E02A");
  const std::size_t sheet = printed.answer.printed.find("E02A - Tax Return (employment pages) Additional Information");
  EXPECT_NE(printed.answer.printed.find("word399", sheet), std::string::npos);
}

}  // namespace
}  // namespace quay
