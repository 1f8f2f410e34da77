#pragma once

#include <string_view>

#include "platform/money/money.h"

namespace quay {

// Writes the bands in which gains are taxed as tax_band records, numbered from 1.
class GainsBandWriter {
 public:
  void write(std::string_view name, double percent, const mm_buffer& gains, const mm_buffer& tax);

 private:
  int number_ = 0;
};

}  // namespace quay
