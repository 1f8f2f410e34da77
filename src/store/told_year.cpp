#include "store/told_year.h"

namespace PersonalTax::Data {

std::optional<quay::JsonValue> told_year(const PMCO_INT_REF& client, std::int32_t tax_year) {
  ToldYearData told;
  if (!read_record(told, {client, tax_year})) return std::nullopt;
  return quay::without_places(nlohmann::json::parse(told.get_Words()));
}

std::optional<quay::JsonValue> typed_year(const PMCO_INT_REF& client, std::int32_t tax_year) {
  ToldYearData told;
  if (!read_record(told, {client, tax_year})) return std::nullopt;
  const std::string& typed = told.get_Typed();
  return quay::without_places(nlohmann::json::parse(typed.empty() ? told.get_Words() : typed));
}

void store_told_year(const PMCO_INT_REF& client, std::int32_t tax_year, const quay::JsonValue& words,
                     const quay::JsonValue& typed) {
  ToldYearData told;
  told.set_Words(quay::plain_json(words).dump());
  if (const std::string text = quay::plain_json(typed).dump(); text != told.get_Words()) told.set_Typed(text);
  write_record(told, {client, tax_year});
}

}  // namespace PersonalTax::Data
