#include "host/words/record_names.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "records/year_links.h"

namespace quay {

std::optional<std::int32_t> number_in(const std::string& text) {
  std::int32_t number = 0;
  const char* const end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

std::optional<YearRecordName> year_record_named(const std::string& name) {
  const auto mark = name.find('#');
  const auto type = number_in(name.substr(0, mark));
  if (!type) return std::nullopt;
  return YearRecordName{*type, mark == std::string::npos ? 0 : number_in(name.substr(mark + 1)).value()};
}

const ListedRecord* listed_record_named(const std::string& name) {
  const auto& listed = word_table().listed_records;
  const auto row = std::ranges::find(listed, name, &ListedRecord::name);
  return row == listed.end() ? nullptr : &*row;
}

const Layout& layout_named(const std::string& name) {
  const auto layouts = all_layouts();
  const auto found = std::ranges::find(layouts, name, &NamedLayout::name);
  if (found == layouts.end()) throw std::logic_error("there is no layout " + name);
  return found->get();
}

std::size_t room_for_text(const Field* field) {
  if (!field) return 0;
  return field->kind == FieldKind::Text ? field->width - 1 : field->width;
}

std::size_t room_for_text(const FieldPlace& place) {
  const std::int32_t id = number_in(place.field).value_or(0);
  if (const auto year_record = year_record_named(place.record)) {
    return room_for_text(year_layout(YearRecordType(year_record->type), AnyField(id)).find(id));
  }
  const ListedRecord* listed = listed_record_named(place.record);
  return listed ? room_for_text(layout_named(listed->layout).find(id)) : 0;
}

}  // namespace quay
