#pragma once

#include <string_view>

namespace quay {

// A Unique Taxpayer Reference has ten digits, of which the first checks the others.
bool ValidUTR(std::string_view reference);

}  // namespace quay
