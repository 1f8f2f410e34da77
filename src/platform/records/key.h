#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

#include "platform/records/numbered.h"

namespace quay {

// A key, or the leading part of one: up to six numbers and at most one text among them, in the order of the file's
// key segments. Missing parts count as zero and empty. The file's definition says how each part is stored.
class Key {
 public:
  static constexpr std::size_t kMostParts = 6;

  class Part {
   public:
    Part(int value) : number(value) {}
    Part(unsigned value) : number(value) {}
    Part(long value) : number(value) {}
    template <typename Kind>
    Part(Numbered<Kind> type) : number(type.number) {}
    Part(std::string_view value) : text(value), is_text(true) {}
    Part(const std::string& value) : text(value), is_text(true) {}
    Part(const char* value) : text(value), is_text(true) {}
    std::int64_t number = 0;
    std::string_view text;
    bool is_text = false;
  };

  Key() = default;
  Key(std::initializer_list<Part> parts);

  // A 32-bit number as callers hold it; 0 for a text or a missing part.
  std::int32_t operator[](std::size_t part) const { return static_cast<std::int32_t>(numbers_[part]); }
  std::int64_t number(std::size_t part) const { return numbers_[part]; }
  void set(std::size_t part, std::int64_t value) { numbers_[part] = value; }
  const std::string& text() const { return text_; }
  void set_text(std::string_view text) { text_ = text; }

  // Whether the first `parts` numbers are the same.
  bool starts_like(const Key& other, std::size_t parts) const;
  friend bool operator==(const Key&, const Key&) = default;

 private:
  std::array<std::int64_t, kMostParts> numbers_{};
  std::string text_;
};

}  // namespace quay
