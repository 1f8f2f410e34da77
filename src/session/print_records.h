#pragma once

#include <optional>

#include "platform/records/record_file.h"

namespace quay {

// What a print leaves in the practice's records while this lives: all of it once the report is written, else nothing.
class PrintRecords {
 public:
  explicit PrintRecords(char status);  // of the print; 'U' leaves nothing
  bool settle(bool written);           // whether the report was written and everything is kept

 private:
  std::optional<Transaction> changes_;
};

}  // namespace quay
