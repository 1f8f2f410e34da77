#include "host/reading/syntax_mistake.h"

#include <gtest/gtest.h>

#include "host/reading/json_text.h"
#include "platform/text/text.h"

namespace quay {
namespace {

constexpr const char* kFile = R"({
  "client": {
    "reference": "NASH01",
    "surname": "Nash"
  },
  "years": { "2025": {
    "employments": [ {
      "employer": "Harbour Tools",
      "pay": 58000,
      "director": true
    } ],
    "uk_dividends": { "amount": 5 }
  } }
})";

TEST(SyntaxMistake, IsToldInPlainWordsWithItsLine) {
  const struct {
    const char *right, *typed, *message;
  } cases[] = {
      {"58000,", "58000,,", "line 9: a comma too many"},
      {"58000,", "58000", "line 9: a comma is missing between 58000 and \"director\""},
      {"} ],", "} ]", "line 11: a comma is missing between ] and \"uk_dividends\""},
      {"58000", "58,000", "line 9: amounts have no commas: 58000"},
      {"58000", "1,058,000.50", "line 9: amounts have no commas: 1058000.50"},
      {"58000", "1234,50", "line 9: amounts have no commas: 1234.50"},
      {"58000", "1,23,456", "line 9: amounts have no commas: 123456"},
      {"58000", "58.000,5", "line 9: amounts have no commas: 58000.5"},
      {"58000", "58 000", "line 9: amounts have no spaces: 58000"},
      {"58000", "£58000", "line 9: amounts have no pound sign and no commas"},
      {"58000", "058000", "line 9: numbers that begin with 0 stand in quotation marks: \"058000\""},
      {"58000", "1.058.000", "line 9: amounts have no points between thousands: 1058000"},
      {"58000", "2024-05-01", "line 9: dates stand in quotation marks, the year first: \"2025-04-05\""},
      {"58000", "1/5/2024", "line 9: dates stand in quotation marks, the year first: \"2025-04-05\""},
      {"58000", "(58000)",
       "line 9: (58000) must be a number without brackets or a long dash: a loss is -5000, a cost or a tax 5000"},
      {"58000", "50%", "line 9: 50% must be a number alone, such as 1250.50"},
      {"58000", "", "line 9: \"pay\" has no value"},
      {": 58000", "", "line 9: \"pay\" has no value"},
      {": 58000", " 58000", "line 9: a colon is missing after \"pay\""},
      {"true", "Yes", "line 10: Yes must be true or false"},
      {"\"pay\"", "pay", "line 9: quotation marks are missing around pay"},
      {"\"2025\"", "2025", "line 6: quotation marks are missing around 2025"},
      {"\"Harbour Tools\"", "Harbour Tools", "line 8: quotation marks are missing around Harbour"},
      {"Tools\"", "Tools", "line 8: a closing quotation mark is missing"},
      {"\"surname\"", "\"surname", "line 4: a quotation mark is missing before or after \"surname: \""},
      {"\"Harbour Tools\"", "“Harbour Tools”", "line 8: quotation marks must be straight and double: \""},
      {"\"pay\"", "'pay'", "line 9: quotation marks must be straight and double: \""},
      {"Harbour Tools", "The \"Harbour\"", "line 8: a quotation mark inside a text needs a backslash before it: \\\""},
      {"\n  },\n  \"years\"", ",\n  \"years\"", "line 2: the bracket { isn't closed"},
      {"    } ],", "    ],", "line 7: the bracket { isn't closed"},
      {"    } ],", "    },", "line 7: the bracket [ isn't closed"},
      {"5 }", "5", "line 12: the bracket { isn't closed"},
      {"  } }\n", "  } } }\n",
       "line 13: this bracket closes the whole file, but more follows: a closing bracket is one too many"},
      {"\"2025\": {", "{", "line 6: a word must stand before this bracket, such as \"2025\":"},
      {"[ {", "[", "line 8: a curly bracket is missing before \"employer\""},
      {kFile, "", "line 1: the file is empty"},
      {kFile, "\"client\": {}", "line 1: the file must begin with a curly bracket"},
  };
  EXPECT_EQ(syntax_mistake(kFile), "");
  for (const auto& each : cases) {
    const std::string text = replace_all(kFile, each.right, each.typed);
    ASSERT_NE(text, kFile) << each.right;
    EXPECT_EQ(syntax_mistake(text), each.message) << each.typed;
  }
  EXPECT_EQ(syntax_mistake(std::string_view("{\0\n\0", 4)), "line 1: save the file with the encoding UTF-8");
}

TEST(SyntaxMistake, ACommaBeforeAClosingBracketIsNone) {
  const auto plain = [](const char* text) { return plain_json(read_json_text(text)).dump(); };
  EXPECT_EQ(plain("{\"a\": [1, 2,\n ], \"b\": \",]\\\",}\", }"), R"({"a":[1,2],"b":",]\",}"})");
  for (const char* wrong : {"[,]", "{,}", "[1,,]", "{\"a\":,}", "[1],"}) {
    EXPECT_THROW(read_json_text(wrong), ClientFileError) << wrong;
  }
}

TEST(SyntaxMistake, AFixedSpaceIsOneOutsideTheTexts) {
  const std::string pasted =
      replace_all(replace_all(kFile, "  ", "\u00A0\u202F"), "Harbour Tools", "\u00A0Harbour\u00A0Tools \u202F ");
  const JsonValue file = read_json_text(pasted);
  const JsonValue& job = entries_of(file.member("years")->members[0], "employments")[0];
  EXPECT_EQ(text_in(job, "employer"), "Harbour\u00A0Tools");
  EXPECT_EQ(job.member("pay")->line, 9);
  try {
    read_json_text(replace_all(pasted, "58000", "58\u00A0000"));
    ADD_FAILURE();
  } catch (const ClientFileError& refused) {
    EXPECT_STREQ(refused.what(), "line 9: amounts have no spaces: 58000");
  }
}

}  // namespace
}  // namespace quay
