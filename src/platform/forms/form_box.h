#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "platform/money/money.h"

namespace quay {

// What a box of a printed form holds: nothing yet, a line of text, money, a number, or a whole number or day.
using BoxValue = std::variant<std::monostate, std::string, mm_buffer, double, std::int32_t>;

// A box of a loaded form. The form owns the values, and prints them by the box's type.
struct BOX_ENTRY {
  int box_id = 0;
  int type = 0;
  int capacity = 0;  // lines or values
  int width = 0;     // bytes of a line
  std::vector<BoxValue>* values = nullptr;

  int used() const { return values ? static_cast<int>(values->size()) : 0; }
  int room() const { return values ? capacity - used() : 0; }
};

}  // namespace quay
