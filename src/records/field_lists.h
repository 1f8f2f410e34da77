#pragma once

#include <algorithm>
#include <array>
#include <cstddef>

namespace quay {

// One list of fields after the other, so that a named list can say which others it is made of.
template <typename Field, std::size_t... kSizes>
constexpr auto joined(const std::array<Field, kSizes>&... lists) {
  std::array<Field, (kSizes + ...)> all;
  auto next = all.begin();
  ((next = std::copy(lists.begin(), lists.end(), next)), ...);
  return all;
}

}  // namespace quay
