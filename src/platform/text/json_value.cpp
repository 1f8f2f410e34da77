#include "platform/text/json_value.h"

#include <algorithm>
#include <utility>

#include "platform/money/money.h"
#include "platform/text/text.h"

namespace quay {

using nlohmann::json;

const JsonValue* JsonValue::member(std::string_view word) const {
  const auto found = std::ranges::find(members, word, &JsonValue::name);
  return found == members.end() ? nullptr : &*found;
}

JsonValue* JsonValue::member(std::string_view word) {
  return const_cast<JsonValue*>(std::as_const(*this).member(word));
}

json plain_json(const JsonValue& said) {
  if (said.kind == JsonValue::Kind::Single) return said.value;
  json plain = said.kind == JsonValue::Kind::List ? json::array() : json::object();
  for (const JsonValue& member : said.members) {
    if (plain.is_array()) {
      plain.push_back(plain_json(member));
    } else {
      plain[member.name] = plain_json(member);
    }
  }
  return plain;
}

JsonValue without_places(const json& plain) {
  JsonValue said;
  if (!plain.is_structured()) {
    said.value = plain;
    return said;
  }
  said.kind = plain.is_array() ? JsonValue::Kind::List : JsonValue::Kind::Object;
  said.members.reserve(plain.size());
  for (const auto& [name, member] : plain.items()) {
    said.members.push_back(without_places(member));
    if (plain.is_object()) said.members.back().name = name;
  }
  return said;
}

std::span<const JsonValue> entries_of(const JsonValue& object, std::string_view list) {
  const JsonValue* said = object.member(list);
  if (!said || said->value == 0) return {};
  return said->kind == JsonValue::Kind::List ? std::span(said->members) : std::span(said, 1);
}

std::span<JsonValue> entries_of(JsonValue& object, std::string_view list) {
  const std::span<const JsonValue> entries = entries_of(std::as_const(object), list);
  return {const_cast<JsonValue*>(entries.data()), entries.size()};
}

double pounds_in(const JsonValue& object, std::string_view word) {
  const JsonValue* said = object.member(word);
  return said && said->value.is_number() ? said->value.get<double>() : 0;
}

double sum_in(const JsonValue& object, std::string_view part) {
  double sum = 0;
  if (const JsonValue* said = object.member(part)) {
    for (const JsonValue& amount : said->members) sum += amount.value.is_number() ? amount.value.get<double>() : 0;
  }
  return sum;
}

const JsonValue* amount_in(const JsonValue* object, std::string_view word) {
  return object && !is_zero(pounds_in(*object, word)) ? object->member(word) : nullptr;
}

std::string text_in(const JsonValue& object, std::string_view word) {
  const JsonValue* said = object.member(word);
  return said && said->value.is_string() ? std::string(trim(said->value.get_ref<const std::string&>())) : "";
}

std::string letters_in(const JsonValue& object, std::string_view word) {
  return letters_and_digits(text_in(object, word));
}

DayNumber day_in(const JsonValue& object, std::string_view word) {
  return read_iso_date(text_in(object, word)).value_or(kNoDate);
}

bool says(const JsonValue* object, std::string_view word, const json& value) {
  const JsonValue* said = object ? object->member(word) : nullptr;
  return said && said->value == value;
}

bool says_yes(const JsonValue* object, std::string_view word) {
  return says(object, word, true);
}

bool says_something(const JsonValue& said) {
  if (said.kind == JsonValue::Kind::Single) {
    return said.value != 0 && said.value != false && said.value != "none" && said.value != "";
  }
  return !said.members.empty() && (!said.member("amount") || amount_in(&said, "amount"));
}

bool is_of_kind(const JsonValue& entry, std::string_view kind) {
  return says(&entry, "kind", kind);
}

}  // namespace quay
