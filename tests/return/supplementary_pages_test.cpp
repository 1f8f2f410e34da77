#include <gtest/gtest.h>

#include <fstream>
#include <regex>
#include <sstream>
#include <string>
#include <vector>

#include "platform/text/text.h"
#include "tests/return/filed_return.h"
#include "tests/return/hmrc_checks.h"

namespace quay {
namespace {

struct PageCase {
  int tax_year = 0;
  std::string name, year, client;
  std::vector<std::string> expectations;
};

std::string with_years(std::string words, int tax_year) {
  words = std::regex_replace(words, std::regex(R"(\$Y)"), std::to_string(tax_year));
  return std::regex_replace(words, std::regex(R"(\$P)"), std::to_string(tax_year - 1));
}

std::vector<PageCase> read_cases() {
  std::vector<PageCase> cases;
  std::size_t first = 0;  // of the years of the case that is being read
  std::ifstream file("tests/return/supplementary_cases.txt");
  for (std::string line; std::getline(file, line);) {
    if (line.empty() || line.starts_with('#')) continue;
    if (line.starts_with("20")) {
      first = cases.size();
      std::istringstream years(line);
      for (int year = 0; years >> year;) cases.push_back({year, line, "", "", {}});
      continue;
    }
    for (std::size_t i = first; i < cases.size(); ++i) {
      const std::string rest = with_years(line.substr(line.find(' ')), cases[i].tax_year);
      if (line.starts_with("year ")) {
        cases[i].year += rest;
      } else if (line.starts_with("client ")) {
        cases[i].client += rest;
      } else {
        cases[i].expectations.push_back(line);
      }
    }
  }
  return cases;
}

void expect(const FiledReturn& filed, const std::string& expectation) {
  const std::string word = expectation.substr(0, expectation.find(' ')), rest = expectation.substr(word.size() + 1);
  if (word == "says" || word == "refused") {
    EXPECT_NE(filed.messages.find(rest), std::string::npos) << filed.messages;
  } else if (word == "holds") {
    EXPECT_NE(filed.xml.find(rest), std::string::npos) << rest;
  } else {
    EXPECT_EQ(values_at(filed.xml, word), trim(std::string_view(rest).substr(1))) << word;
  }
}

TEST(SupplementaryPages, GoFromClientFilesToReturnsThatHmrcTakes) {
  const std::vector<PageCase> cases = read_cases();
  ASSERT_FALSE(cases.empty());
  FilingPractice practice;
  for (const PageCase& page : cases) {
    SCOPED_TRACE(std::to_string(page.tax_year) + " of " + page.name);
    const FiledReturn filed = practice.file_year(page.tax_year, page.year, page.client);
    const bool is_refused = page.expectations.front().starts_with("refused ");
    EXPECT_EQ(filed.is_done, !is_refused) << filed.messages;
    if (filed.is_done == is_refused) continue;
    for (const std::string& expectation : page.expectations) expect(filed, expectation);
    if (filed.is_done && std::filesystem::exists(hmrc_file("README.md"))) {
      EXPECT_EQ(hmrc_objections(filed.xml, page.tax_year), "");
    }
  }
}

}  // namespace
}  // namespace quay
