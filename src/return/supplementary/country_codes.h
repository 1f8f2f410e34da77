#pragma once

#include <string>
#include <vector>

namespace quay {

struct Country {
  std::string code, name;
  std::string plain_name;  // small letters without accents, blanks and "the"
};
// Some stand there with several names: the first is the one that is printed.
const std::vector<Country>& countries();
std::string plain_name_of_country(const std::string& name);

bool IsCountryCode(const std::string& text);          // by its length alone
std::string GetCountryCode(const std::string& name);  // in any spelling of those names; empty for an unknown one

}  // namespace quay
