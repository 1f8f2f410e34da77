#pragma once

#include <optional>
#include <string>

#include "platform/text/text.h"

namespace quay {

// The figure at the end of the first line that begins with the caption, without its sign.
inline std::optional<double> figure_of_line(const std::string& page, const std::string& caption) {
  for (const std::string& line : split(lower_case(page), '\n')) {
    if (!line.starts_with(lower_case(caption))) continue;
    std::string figure = line.substr(line.rfind(' '));
    std::erase_if(figure, [](char letter) { return letter != '.' && (letter < '0' || letter > '9'); });
    return std::stod(figure);
  }
  return std::nullopt;
}

}  // namespace quay
