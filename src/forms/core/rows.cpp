#include "forms/core/rows.h"

#include <algorithm>
#include <charconv>

namespace quay::forms {

std::optional<std::string_view> label_in(const BoxRow& row, int form_year) {
  std::string_view label, rest = row.label;
  while (!rest.empty()) {
    const std::string_view word = rest.substr(0, rest.find(' '));
    rest.remove_prefix(std::min(word.size() + 1, rest.size()));
    const std::size_t colon = word.find(':');
    int from = 0;
    if (colon != word.npos) std::from_chars(&word[0], &word[colon], from);
    if (from <= form_year) label = colon == word.npos ? word : word.substr(colon + 1);
  }
  if (label == "-") return std::nullopt;
  return label;
}

}  // namespace quay::forms
