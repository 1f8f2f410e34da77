#include "store/told_year.h"

namespace PersonalTax::Data {

namespace {

constexpr const char* kAsWords = "=";

quay::JsonValue read(const std::string& text) {
  return quay::without_places(nlohmann::json::parse(text));
}

YearAsTold year_from(const ToldYearData& told) {
  YearAsTold year{read(told.get_Words()), std::nullopt};
  const std::string& typed = told.get_Typed();
  if (!typed.empty()) year.typed = typed == kAsWords ? year.words : read(typed);
  return year;
}

}  // namespace

std::optional<quay::JsonValue> told_year(const PMCO_INT_REF& client, std::int32_t tax_year) {
  ToldYearData told;
  if (!read_record(told, {client, tax_year})) return std::nullopt;
  return read(told.get_Words());
}

std::optional<YearAsTold> year_as_told(const PMCO_INT_REF& client, std::int32_t tax_year) {
  ToldYearData told;
  if (!read_record(told, {client, tax_year})) return std::nullopt;
  return year_from(told);
}

ToldBefore replace_told_year(const PMCO_INT_REF& client, std::int32_t tax_year, const quay::JsonValue& words,
                             const quay::JsonValue& typed) {
  ToldYearData told, before;
  told.set_Words(quay::plain_json(words).dump());
  told.set_Typed(typed == words ? kAsWords : quay::plain_json(typed).dump());
  const bool is_known = read_record(before, {client, tax_year});
  if (is_known && before.get_Words() == told.get_Words() && before.get_Typed() == told.get_Typed()) return {true, {}};
  write_record(told, {client, tax_year});
  return {false, is_known ? std::optional(year_from(before)) : std::nullopt};
}

}  // namespace PersonalTax::Data
