#pragma once

#include <optional>
#include <string_view>
#include <vector>

namespace quay {

// A has capitals, digits, punctuation and the control characters; B small letters in place of those; C pairs of digits.
enum class CodeSet { kA, kB, kC };

// A Code 128 symbol (ISO/IEC 15417): the widths of its bars and spaces from the start to the stop symbol, without the
// quiet zones. The items stand apart by blanks. A character names itself, and the others have the standard's names:
// "SP", "CR", "FNC1", and "CODEC" for a change of the set. Nothing, with an error reported, without items and for an
// item that its set lacks.
std::optional<std::vector<int>> EncodeCode128(std::string_view items, CodeSet set);

}  // namespace quay
