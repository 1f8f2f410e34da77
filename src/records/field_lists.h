#pragma once

#include <algorithm>
#include <array>
#include <cstddef>

#include "platform/records/numbered.h"

namespace quay {

// Three boxes of a page: an income after tax, the tax, and the income before it.
struct TaxedRow {
  MoneyField net, tax, gross;
};

// One list of fields after the other, so that a named list can say which others it is made of.
template <typename Field, std::size_t... kSizes>
constexpr auto joined(const std::array<Field, kSizes>&... lists) {
  std::array<Field, (kSizes + ...)> all;
  auto next = all.begin();
  ((next = std::copy(lists.begin(), lists.end(), next)), ...);
  return all;
}

}  // namespace quay
