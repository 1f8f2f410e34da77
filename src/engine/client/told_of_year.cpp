#include "engine/client/told_of_year.h"

#include "engine/client/current_client.h"
#include "store/told_year.h"

namespace quay {

std::optional<JsonValue> told_of_year() {
  return PersonalTax::Data::told_year(current_client().int_ref(), current_tax_year());
}

std::optional<JsonValue> told_of_year(std::string_view word) {
  const std::optional<JsonValue> year = told_of_year();
  const JsonValue* said = year ? year->member(word) : nullptr;
  return said ? std::optional(*said) : std::nullopt;
}

}  // namespace quay
