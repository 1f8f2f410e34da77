#pragma once

#include <string>

#include "platform/text/json_value.h"

namespace quay {

// A client file may say a country by its name or by its code, in any case; the records hold the code. "ZZZ" stands for
// several countries.

// Empty when there is no such country.
std::string country_code(const std::string& name_or_code);
std::string country_in(const JsonValue& object, std::string_view word);

// What must be said in place of a country that there isn't, with the one that was probably meant.
std::string instead_of_country(const std::string& unknown);

// Answers somebody who looks for a country; empty when there is none of that name.
std::string about_country(const std::string& topic);

}  // namespace quay
