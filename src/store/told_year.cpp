#include "store/told_year.h"

namespace PersonalTax::Data {

std::optional<quay::JsonValue> told_year(const PMCO_INT_REF& client, std::int32_t tax_year) {
  ToldYearData told;
  if (!read_record(told, {client, tax_year})) return std::nullopt;
  return quay::without_places(nlohmann::json::parse(told.get_Words()));
}

void store_told_year(const PMCO_INT_REF& client, std::int32_t tax_year, const quay::JsonValue& words) {
  ToldYearData told;
  told.set_Words(quay::plain_json(words).dump());
  write_record(told, {client, tax_year});
}

}  // namespace PersonalTax::Data
