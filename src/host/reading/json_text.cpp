#include "host/reading/json_text.h"

#include <algorithm>
#include <cctype>
#include <iterator>

#include "host/reading/syntax_mistake.h"
#include "platform/text/text.h"

namespace quay {
namespace {

using nlohmann::json;

// Walks through the text and tells how far the parser has read.
class WatchedText {
 public:
  using iterator_category = std::input_iterator_tag;
  using value_type = char;
  using difference_type = std::ptrdiff_t;
  using pointer = const char*;
  using reference = const char&;

  WatchedText(const char* at, const char** reached) : at_(at), reached_(reached) {}
  reference operator*() const { return *at_; }
  WatchedText& operator++() {
    *reached_ = ++at_;
    return *this;
  }
  WatchedText operator++(int) {
    const WatchedText before = *this;
    ++*this;
    return before;
  }
  friend bool operator==(const WatchedText& a, const WatchedText& b) { return a.at_ == b.at_; }

 private:
  const char* at_;
  const char** reached_;
};

// What the parser says of a text's characters, in plain words. What isn't common stays as it is.
std::string_view plain_complaint(std::string_view complaint) {
  static constexpr struct {
    std::string_view sign, plain;
  } kCommon[] = {
      {"forbidden character after backslash", "a backslash is written twice: \\\\"},
      {"control character", "a text can't hold a tab or another sign that doesn't show"},
      {"ill-formed UTF-8", "save the file with the encoding UTF-8"},
  };
  for (const auto& [sign, plain] : kCommon) {
    if (complaint.find(sign) != std::string_view::npos) return plain;
  }
  return complaint;
}

constexpr std::string_view kFixedSpaces[] = {"\u00A0", "\u202F"};  // word processors and web pages paste them

// Nobody sees one at the end of a text, and a reference that has it would be another client's.
std::string without_fixed_spaces_around(const std::string& text) {
  std::string plain = text;
  for (const std::string_view space : kFixedSpaces) plain = replace_all(plain, space, std::string(space.size(), ' '));
  if (plain == text) return text;
  const std::string_view inner = trim(plain);
  return inner.empty() ? "" : text.substr(plain.find(inner), inner.size());
}

// A list or an entry may end in a comma, as one does after a line was copied to its beginning. Outside its texts a file
// may have fixed spaces.
std::string without_harmless_slips(std::string_view text) {
  std::string taken(text);
  bool is_in_text = false;
  char before = '[';
  std::size_t last_comma = std::string::npos;
  for (std::size_t at = 0; at < taken.size(); ++at) {
    const char sign = taken[at];
    if (is_in_text) {
      if (sign == '\\') ++at;
      is_in_text = sign != '"' && sign != '\n';
      continue;
    }
    for (const std::string_view space : kFixedSpaces) {
      if (text.substr(at).starts_with(space)) taken.replace(at, space.size(), space.size(), ' ');
    }
    if (std::isspace(static_cast<unsigned char>(taken[at])) != 0) continue;
    if (last_comma != std::string::npos && (sign == ']' || sign == '}')) taken[last_comma] = ' ';
    const bool is_after_value = std::string_view("[{,:").find(before) == std::string_view::npos;
    last_comma = sign == ',' && is_after_value ? at : std::string::npos;
    is_in_text = sign == '"';
    before = sign;
  }
  return taken;
}

class Reader : public nlohmann::json_sax<json> {
 public:
  explicit Reader(std::string_view text) : text_(text), counted_(text.data()), reached_(text.data()) {}

  const char** reached() { return &reached_; }
  JsonValue take() { return std::move(top_); }

  bool null() override { return single(nullptr); }
  bool boolean(bool value) override { return single(value); }
  bool number_integer(std::int64_t value) override { return single(value); }
  bool number_unsigned(std::uint64_t value) override { return single(value); }
  bool number_float(double value, const std::string& written) override {
    JsonValue& number = add(JsonValue::Kind::Single);
    number.value = value;
    number.in_thousands = without_points_between_thousands(written);
    return true;
  }
  bool string(std::string& value) override { return single(without_fixed_spaces_around(value)); }
  bool binary(binary_t&) override { return false; }

  bool start_object(std::size_t) override { return open(JsonValue::Kind::Object); }
  bool key(std::string& name) override {
    name_ = name;
    if (!open_.back()->member(name)) return true;
    JsonValue where = *open_.back();
    where.line = line();
    throw ClientFileError(where, "\"" + name + "\" stands here twice");
  }
  bool end_object() override { return close(); }
  bool start_array(std::size_t) override { return open(JsonValue::Kind::List); }
  bool end_array() override { return close(); }

  bool parse_error(std::size_t, const std::string&, const json::exception& error) override {
    if (const std::string mistake = syntax_mistake(text_); !mistake.empty()) throw ClientFileError(mistake);
    const std::string_view problem = error.what();
    constexpr std::string_view kBeforePlace = "parse error at ";
    const auto place = problem.find(kBeforePlace);
    if (place != std::string_view::npos) {
      const std::string_view placed = problem.substr(place + kBeforePlace.size());
      const std::size_t complaint = placed.find(": ") + 2;
      throw ClientFileError(std::string(placed.substr(0, complaint)).append(plain_complaint(placed.substr(complaint))));
    }
    throw ClientFileError("line " + std::to_string(line()) + ": " + std::string(problem.substr(problem.find(']') + 2)));
  }

 private:
  // The parser has read one character more when a number ends.
  int line() {
    const char* const end = std::max(counted_, reached_ - 1);
    line_ += static_cast<int>(std::count(counted_, end, '\n'));
    counted_ = end;
    return line_;
  }

  JsonValue& add(JsonValue::Kind kind) {
    JsonValue value;
    value.kind = kind;
    value.line = line();
    if (open_.empty()) return top_ = std::move(value);
    JsonValue& parent = *open_.back();
    if (parent.kind == JsonValue::Kind::Object) {
      value.name = name_;
      value.place = parent.place + (parent.place.empty() ? "" : parent.place == "years" ? " " : ", ") + name_;
    } else {
      value.place = parent.place + " " + std::to_string(parent.members.size() + 1);
    }
    parent.members.push_back(std::move(value));
    return parent.members.back();
  }
  bool single(json value) {
    add(JsonValue::Kind::Single).value = std::move(value);
    return true;
  }
  bool open(JsonValue::Kind kind) {
    constexpr std::size_t kDeepest = 16;
    JsonValue& value = add(kind);
    if (open_.size() == kDeepest) throw ClientFileError(value, "is nested too deeply");
    open_.push_back(&value);
    return true;
  }
  bool close() {
    open_.pop_back();
    return true;
  }

  std::string_view text_;
  JsonValue top_;
  std::vector<JsonValue*> open_;  // only the last one's members grow, so these stay where they are
  std::string name_;
  int line_ = 1;
  const char* counted_;
  const char* reached_;
};

}  // namespace

std::span<JsonValue> years_in_file(JsonValue& file) {
  JsonValue* years = file.member("years");
  return years ? std::span(years->members) : std::span<JsonValue>();
}

std::span<const JsonValue> years_in_file(const JsonValue& file) {
  return years_in_file(const_cast<JsonValue&>(file));
}

std::string line_and_place(const JsonValue& where) {
  return "line " + std::to_string(where.line) + (where.place.empty() ? "" : ", " + where.place);
}

ClientFileError::ClientFileError(const JsonValue& where, std::string_view problem)
    : std::runtime_error(replace_all(line_and_place(where) + ": " + std::string(problem), "\n", " ")),
      line_(where.line),
      place_(where.place) {}

JsonValue read_json_text(std::string_view said) {
  const std::string text = without_harmless_slips(said);
  Reader reader(text);
  const char* const first = text.data();
  const WatchedText begin(first, reader.reached()), end(first + text.size(), reader.reached());
  json::sax_parse(begin, end, &reader);
  return reader.take();
}

}  // namespace quay
