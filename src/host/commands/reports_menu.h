#pragma once

#include <optional>
#include <span>
#include <string_view>

namespace quay {

// The Reports menu, through which a host sends its commands to the module.
struct MenuItem {
  int command;
  std::string_view text;  // with the letter behind & as its key
  std::string_view word;  // by which the command line calls it
};
std::span<const MenuItem> reports_menu();

// By its word or its number; null when there is none.
const MenuItem* find_menu_item(std::string_view word_or_number);

std::optional<char> status_named(std::string_view word);  // of a print, as ReportOptions has it

}  // namespace quay
