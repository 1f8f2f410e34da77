#pragma once

#include <optional>
#include <string_view>

#include "platform/text/json_value.h"

namespace quay {

// What the client file said of the current client's year: store/told_year.h. And what it said there under a word, which
// may be 0; none when it left that out.
std::optional<JsonValue> told_of_year();
std::optional<JsonValue> told_of_year(std::string_view word);

}  // namespace quay
