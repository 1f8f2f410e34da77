#include "store/told_year.h"

namespace PersonalTax::Data {

static constexpr const char* kAsWords = "=";

std::optional<quay::JsonValue> told_year(const PMCO_INT_REF& client, std::int32_t tax_year) {
  ToldYearData told;
  if (!read_record(told, {client, tax_year})) return std::nullopt;
  return quay::without_places(nlohmann::json::parse(told.get_Words()));
}

std::optional<YearAsTold> year_as_told(const PMCO_INT_REF& client, std::int32_t tax_year) {
  ToldYearData told;
  if (!read_record(told, {client, tax_year})) return std::nullopt;
  const auto read = [](const std::string& text) { return quay::without_places(nlohmann::json::parse(text)); };
  YearAsTold year{read(told.get_Words()), std::nullopt};
  const std::string& typed = told.get_Typed();
  if (!typed.empty()) year.typed = typed == kAsWords ? year.words : read(typed);
  return year;
}

void store_told_year(const PMCO_INT_REF& client, std::int32_t tax_year, const quay::JsonValue& words,
                     const quay::JsonValue& typed) {
  ToldYearData told;
  told.set_Words(quay::plain_json(words).dump());
  const std::string text = quay::plain_json(typed).dump();
  told.set_Typed(text == told.get_Words() ? kAsWords : text);
  write_record(told, {client, tax_year});
}

}  // namespace PersonalTax::Data
