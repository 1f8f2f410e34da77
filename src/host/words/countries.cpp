#include "host/words/countries.h"

#include <algorithm>
#include <cctype>
#include <utility>
#include <vector>

#include "host/words/word_names.h"
#include "platform/text/text.h"
#include "return/supplementary/country_codes.h"

namespace quay {
namespace {

// "UAE" of "United Arab Emirates".
std::string initials(const std::string& name) {
  std::string letters;
  for (const std::string& word : split(name, ' ')) {
    if (!word.empty() && std::isupper(static_cast<unsigned char>(word.front()))) letters += word.front();
  }
  return lower_case(letters);
}

// ISO's codes of two letters that are the initials of another country.
constexpr std::pair<std::string_view, std::string_view> kShortCodes[] = {
    {"bd", "BGD"}, {"bh", "BHR"}, {"bi", "BDI"}, {"ci", "CIV"}, {"eg", "EGY"},
    {"es", "ESP"}, {"fi", "FIN"}, {"mr", "MRT"}, {"ni", "NIC"}, {"sb", "SLB"},
    {"si", "SVN"}, {"sk", "SVK"}, {"sl", "SLE"}, {"sm", "SMR"}, {"ws", "WSM"}};

// By the initials or the last word of its name, by how the name begins, or by a slip of the pen.
const Country* likeliest_country(const std::string& unknown) {
  constexpr std::size_t kFewestLetters = 3;
  const std::string said = plain_name_of_country(unknown);
  const auto find = [&](const auto& fits) {
    const auto found = std::ranges::find_if(countries(), fits);
    return found == countries().end() ? nullptr : &*found;
  };
  const auto short_code = std::ranges::find(kShortCodes, said, &std::pair<std::string_view, std::string_view>::first);
  if (short_code != std::end(kShortCodes)) {
    return find([&](const Country& country) { return country.code == short_code->second; });
  }
  const Country* likely = find([&](const Country& country) { return initials(country.name) == said; });
  if (likely || said.size() < kFewestLetters) return likely;
  likely = find([&](const Country& country) { return plain_name_of_country(split(country.name, ' ').back()) == said; });
  if (!likely) {
    likely = find([&](const Country& country) {
      return country.plain_name.starts_with(said) && country.name.find(' ') == std::string::npos;
    });
  }
  return likely ? likely : find([&](const Country& country) { return is_slip_for(said, country.plain_name); });
}

}  // namespace

std::string country_code(const std::string& name_or_code) {
  constexpr const char* kSeveralCountries = "ZZZ";
  const std::string code = upper_case(trim(name_or_code));
  const bool is_code = code == kSeveralCountries || std::ranges::count(countries(), code, &Country::code) > 0;
  return is_code ? code : GetCountryCode(name_or_code);
}

std::string country_in(const JsonValue& object, std::string_view word) {
  return country_code(text_in(object, word));
}

std::string instead_of_country(const std::string& unknown) {
  const Country* likely = likeliest_country(unknown);
  return "must be a country, by its name or its code of three letters, such as \"France\" or \"FRA\"" +
         (likely ? "; perhaps \"" + likely->code + "\" (" + likely->name + ")?" : "");
}

std::string about_country(const std::string& topic) {
  auto country = std::ranges::find(countries(), plain_name_of_country(topic), &Country::plain_name);
  if (country == countries().end()) country = std::ranges::find(countries(), country_code(topic), &Country::code);
  if (country == countries().end()) return "";
  return "The code of " + country->name + " is `" + country->code + "`. A client file takes either.\n";
}

}  // namespace quay
