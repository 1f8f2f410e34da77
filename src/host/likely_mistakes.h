#pragma once

#include <string>
#include <vector>

#include "host/json_text.h"

namespace quay {

// Warnings of what a client file may well say, but seldom means. For a file whose words are known to be sound.
std::vector<std::string> likely_mistakes(const JsonValue& file);

}  // namespace quay
