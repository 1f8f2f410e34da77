#include "return/supplementary/country_codes.h"

#include <algorithm>

#include "platform/text/text.h"
#include "return/document_format.h"
#include "return/return_text.h"

namespace quay {
namespace {

constexpr std::size_t kCodeLength = 3;

}  // namespace

std::string plain_name_of_country(const std::string& name) {
  constexpr std::string_view kArticle = "the ";
  const std::string plain = lower_case(without_accents(trim(name)));
  return letters_and_digits(plain.starts_with(kArticle) ? plain.substr(kArticle.size()) : plain);
}

const std::vector<Country>& countries() {
  static const std::vector<Country> all = [] {
    std::vector<Country> table;
    for (const std::string& line : lines_of_return_table("countries.txt")) {
      const std::string name = line.substr(kCodeLength + 1);
      table.push_back({line.substr(0, kCodeLength), name, plain_name_of_country(name)});
    }
    return table;
  }();
  return all;
}

bool IsCountryCode(const std::string& text) {
  return text.size() == kCodeLength;
}

std::string GetCountryCode(const std::string& name) {
  const std::string plain = plain_name_of_country(name);
  const auto found = std::ranges::find(countries(), plain, &Country::plain_name);
  return plain.empty() || found == countries().end() ? "" : found->code;
}

}  // namespace quay
