#pragma once

#include <nlohmann/json.hpp>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/dates/dates.h"

namespace quay {

// What a JSON text says and where it says it.
struct JsonValue {
  enum class Kind { Single, List, Object };
  Kind kind = Kind::Single;
  std::string name;                // of a member of an object
  std::string place;               // "years 2025, uk_interest 2, gross"
  int line = 1;                    // on which it begins
  nlohmann::json value;            // of a single one: a text, a number, true, false or null
  std::vector<JsonValue> members;  // as they were written, one after the other
  std::string in_thousands = {};   // "58000" for 58.000, which may mean that

  // Null when the object doesn't say that word.
  const JsonValue* member(std::string_view word) const;
  JsonValue* member(std::string_view word);

  bool operator==(const JsonValue&) const = default;  // with the places
};

// Without the places, and back.
nlohmann::json plain_json(const JsonValue& said);
JsonValue without_places(const nlohmann::json& plain);

// The readers. They take what isn't well formed for nothing said, and so does an object that is null.

// The entries of the list of that name. One entry may stand for a list of one, and 0 for none.
std::span<const JsonValue> entries_of(const JsonValue& object, std::string_view list);
std::span<JsonValue> entries_of(JsonValue& object, std::string_view list);

double pounds_in(const JsonValue& object, std::string_view word);
double sum_in(const JsonValue& object, std::string_view part);               // of all amounts in it
const JsonValue* amount_in(const JsonValue* object, std::string_view word);  // null for 0
std::string text_in(const JsonValue& object, std::string_view word);         // without spaces around it
std::string letters_in(const JsonValue& object, std::string_view word);      // as letters_and_digits() has them
DayNumber day_in(const JsonValue& object, std::string_view word);
bool says(const JsonValue* object, std::string_view word, const nlohmann::json& value);
bool says_yes(const JsonValue* object, std::string_view word);
bool says_something(const JsonValue& said);  // anything but 0, no, "none" and nothing at all
bool is_of_kind(const JsonValue& entry, std::string_view kind);

}  // namespace quay
