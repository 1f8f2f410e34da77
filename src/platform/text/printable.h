#pragma once

#include <string>
#include <string_view>

namespace quay {

// A text from outside as it can stand on a page or in a message: its letters and line breaks, with a space for whatever
// would steer a printer or a screen.
std::string printable(std::string_view text);

}  // namespace quay
