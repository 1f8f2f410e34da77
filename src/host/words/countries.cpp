#include "host/words/countries.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "host/words/word_names.h"
#include "platform/text/text.h"
#include "return/document_format.h"
#include "return/return_text.h"

namespace quay {
namespace {

struct Country {
  std::string code, name, plain_name;
};

std::string plain_name_of(const std::string& name) {
  return letters_and_digits(without_accents(name));
}

// Some have a second name, below the usual one.
const std::vector<Country>& countries() {
  static const std::vector<Country> all = [] {
    std::vector<Country> table;
    for (const std::string& line : lines_of_return_table("countries.txt")) {
      const std::size_t space = line.find(' ');
      const std::string name = line.substr(space + 1);
      table.push_back({line.substr(0, space), name, plain_name_of(name)});
    }
    return table;
  }();
  return all;
}

// "UAE" of "United Arab Emirates".
std::string initials(const std::string& name) {
  std::string letters;
  for (const std::string& word : split(name, ' ')) {
    if (!word.empty() && std::isupper(static_cast<unsigned char>(word.front()))) letters += word.front();
  }
  return lower_case(letters);
}

// By the initials or the last word of its name, by how the name begins, or by a slip of the pen.
const Country* likeliest_country(const std::string& unknown) {
  constexpr std::size_t kFewestLetters = 3;
  const std::string said = plain_name_of(unknown);
  const auto find = [&](const auto& fits) {
    const auto found = std::ranges::find_if(countries(), fits);
    return found == countries().end() ? nullptr : &*found;
  };
  const Country* likely = find([&](const Country& country) { return initials(country.name) == said; });
  if (likely || said.size() < kFewestLetters) return likely;
  likely = find([&](const Country& country) { return plain_name_of(split(country.name, ' ').back()) == said; });
  if (!likely) {
    likely = find([&](const Country& country) {
      return country.plain_name.starts_with(said) && country.name.find(' ') == std::string::npos;
    });
  }
  return likely ? likely : find([&](const Country& country) { return is_slip_for(said, country.plain_name); });
}

// Null when there is none.
const Country* find_country(const std::string& name_or_code) {
  const std::string code = upper_case(trim(name_or_code)), name = plain_name_of(name_or_code);
  const auto found = std::ranges::find_if(countries(), [&](const Country& country) {
    return country.code == code || (!name.empty() && country.plain_name == name);
  });
  return found == countries().end() ? nullptr : &*found;
}

}  // namespace

std::string country_code(const std::string& name_or_code) {
  constexpr std::string_view kSeveralCountries = "ZZZ";
  if (equal_ignoring_case(trim(name_or_code), kSeveralCountries)) return std::string(kSeveralCountries);
  const Country* country = find_country(name_or_code);
  return country ? country->code : "";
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
  const Country* country = find_country(topic);
  return country ? "The code of " + country->name + " is `" + country->code + "`. A client file takes either.\n" : "";
}

}  // namespace quay
