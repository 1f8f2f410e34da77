#pragma once

#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/text/json_value.h"

namespace quay {

// The years that a client file tells of; none when it says nothing well formed.
std::span<const JsonValue> years_in_file(const JsonValue& file);
std::span<JsonValue> years_in_file(JsonValue& file);

// "line 4, years 2025, uk_interest 2, gross"
std::string line_and_place(const JsonValue& where);

// Why a client file is refused: its line and place, and what is wrong there.
class ClientFileError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
  ClientFileError(const JsonValue& where, std::string_view problem);
  int line() const { return line_; }
  const std::string& place() const { return place_; }

 private:
  int line_ = 0;
  std::string place_;
};

// A name that an object has twice is refused like any other fault of the text: one of the two would be lost. A comma
// before a closing bracket is none, nor is a fixed space outside the texts.
JsonValue read_json_text(std::string_view text);

}  // namespace quay
