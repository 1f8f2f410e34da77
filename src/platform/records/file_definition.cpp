#include "platform/records/file_definition.h"

#include <array>
#include <charconv>
#include <stdexcept>
#include <utility>

#include "platform/records/key.h"

namespace quay {
namespace {

struct NumberType {
  std::string_view name;
  SegmentType type;
  std::uint16_t width;
};
constexpr std::array<NumberType, 4> kNumberTypes = {{{"u8", SegmentType::U8, 1},
                                                     {"u16", SegmentType::U16, 2},
                                                     {"i16", SegmentType::I16, 2},
                                                     {"u32", SegmentType::U32, 4}}};

template <typename Number>
Number to_number(std::string_view text) {
  Number value = 0;
  const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
  if (result.ec != std::errc() || result.ptr != text.data() + text.size()) {
    throw std::logic_error("key: \"" + std::string(text) + "\" isn't a number");
  }
  return value;
}

// The text before the mark, which it takes off together with the mark.
std::string_view take_until(std::string_view& text, char mark) {
  const std::size_t end = text.find(mark);
  const std::string_view part = text.substr(0, end);
  text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
  return part;
}

KeySegment segment_from_text(std::string_view text) {
  const std::string_view type = take_until(text, '@');
  KeySegment segment{to_number<std::uint16_t>(take_until(text, '=')), SegmentType::Text};
  if (!text.empty()) segment.field = to_number<std::int32_t>(text);
  for (const NumberType& number : kNumberTypes) {
    if (type != number.name) continue;
    segment.type = number.type;
    segment.width = number.width;
    return segment;
  }
  if (!type.starts_with('t')) throw std::logic_error("key: unknown type \"" + std::string(type) + "\"");
  segment.width = to_number<std::uint16_t>(type.substr(1));
  return segment;
}

std::string segment_to_text(const KeySegment& segment) {
  std::string text = "t" + std::to_string(segment.width);
  for (const NumberType& number : kNumberTypes) {
    if (segment.type == number.type) text = number.name;
  }
  text += "@" + std::to_string(segment.offset);
  if (segment.field) text += "=" + std::to_string(segment.field);
  return text;
}

}  // namespace

std::vector<KeySegments> keys_from_text(std::string_view text) {
  std::vector<KeySegments> keys;
  while (!text.empty()) {
    std::string_view key = take_until(text, ';');
    KeySegments& segments = keys.emplace_back();
    while (!key.empty()) {
      const std::string_view segment = take_until(key, ' ');
      if (!segment.empty()) segments.push_back(segment_from_text(segment));
      if (segments.size() > Key::kMostParts) throw std::logic_error("key: more than six parts");
    }
  }
  return keys;
}

std::string keys_to_text(const std::vector<KeySegments>& keys) {
  std::string text;
  for (std::size_t number = 0; number < keys.size(); ++number) {
    if (number > 0) text += ';';
    for (std::size_t position = 0; position < keys[number].size(); ++position) {
      if (position > 0) text += ' ';
      text += segment_to_text(keys[number][position]);
    }
  }
  return text;
}

}  // namespace quay
