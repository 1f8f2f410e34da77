#include "platform/text/text.h"

#include <algorithm>
#include <cctype>
#include <cstdio>

namespace quay {
namespace {

char upper(char c) {
  return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
}
char lower(char c) {
  return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}
bool continues_character(char c) {
  return (static_cast<unsigned char>(c) & 0xC0) == 0x80;
}

}  // namespace

std::string strprintf(const char* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  std::string text = vstrprintf(format, arguments);
  va_end(arguments);
  return text;
}

std::string vstrprintf(const char* format, std::va_list arguments) {
  std::va_list again;
  va_copy(again, arguments);
  char line[256];
  const auto length = static_cast<std::size_t>(std::max(std::vsnprintf(line, sizeof line, format, arguments), 0));
  const bool fits = length < sizeof line;
  std::string text = fits ? std::string(line, length) : std::string(length, '\0');
  if (!fits) std::vsnprintf(text.data(), length + 1, format, again);
  va_end(again);
  return text;
}

std::string_view cut_text(std::string_view text, std::size_t most_bytes) {
  if (text.size() <= most_bytes) return text;
  std::size_t end = most_bytes;
  while (end > 0 && continues_character(text[end])) --end;
  return text.substr(0, end);
}

std::size_t character_count(std::string_view text) {
  return static_cast<std::size_t>(
      std::count_if(text.begin(), text.end(), [](char c) { return !continues_character(c); }));
}

std::string first_characters(std::string_view text, std::size_t count) {
  std::size_t end = 0;
  while (end < text.size() && (continues_character(text[end]) || count-- > 0)) ++end;
  return std::string(text.substr(0, end));
}

std::string_view strip_tail(std::string_view text) {
  const auto last = text.find_last_not_of(' ');
  return last == std::string_view::npos ? std::string_view() : text.substr(0, last + 1);
}

std::string_view trim(std::string_view text) {
  constexpr std::string_view kSpace = " \t\r\n\f\v";
  const auto first = text.find_first_not_of(kSpace);
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(kSpace) - first + 1);
}

bool IsBlank(std::string_view text) {
  return text.find_first_not_of(' ') == std::string_view::npos;
}

std::string CollapseSpaces(std::string_view text) {
  std::string result(text);
  const auto end = std::unique(result.begin(), result.end(), [](char a, char b) { return a == ' ' && b == ' '; });
  result.erase(end, result.end());
  return result;
}

std::string StripSpacesAndHyphens(std::string_view text) {
  std::string result(text);
  std::erase_if(result, [](char c) { return c == ' ' || c == '-'; });
  return result;
}

std::string letters_and_digits(std::string_view text) {
  const auto is_other_ascii = [](unsigned char c) { return c < 0x80 && std::isalnum(c) == 0; };
  std::string result = lower_case(text);
  std::erase_if(result, is_other_ascii);
  return result;
}

std::string upper_case(std::string_view text) {
  std::string result(text);
  std::transform(result.begin(), result.end(), result.begin(), upper);
  return result;
}

std::string lower_case(std::string_view text) {
  std::string result(text);
  std::transform(result.begin(), result.end(), result.begin(), lower);
  return result;
}

bool equal_ignoring_case(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return lower(x) == lower(y); });
}

std::vector<std::string> split(std::string_view text, char separator) {
  std::vector<std::string> parts(1);
  for (const char c : text) {
    if (c == separator) {
      parts.emplace_back();
    } else {
      parts.back() += c;
    }
  }
  return parts;
}

std::string replace_all(std::string text, std::string_view from, std::string_view to) {
  if (from.empty()) return text;
  for (std::size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size())) {
    text.replace(at, from.size(), to);
  }
  return text;
}

}  // namespace quay
