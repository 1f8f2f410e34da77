#pragma once

#include <optional>
#include <string_view>
#include <vector>

namespace quay {

// A Code 128 symbol (ISO/IEC 15417) in code set A, which has capitals, digits, punctuation and the control characters:
// the widths of its bars and spaces from the start to the stop symbol, without the quiet zones. Nothing, with an error
// reported, for an empty text and for a character that the set lacks.
std::optional<std::vector<int>> EncodeCode128(std::string_view text);

}  // namespace quay
