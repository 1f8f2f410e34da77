#include "platform/records/record.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "platform/text/text.h"

namespace quay {
namespace {

template <typename Value>
Value load(const std::uint8_t* from) {
  Value value;
  std::memcpy(&value, from, sizeof value);
  return value;
}

template <typename Value>
void store(std::uint8_t* to, Value value) {
  std::memcpy(to, &value, sizeof value);
}

mm_buffer load_money(const std::uint8_t* from) {
  return {load<double>(from), static_cast<char>(from[8]), from[9]};
}

void store_money(std::uint8_t* to, const mm_buffer& value) {
  store(to, value.amount);
  to[8] = static_cast<std::uint8_t>(value.marker);
  to[9] = value.flags;
}

std::string load_text(const std::uint8_t* from, std::size_t width) {
  const auto* end = std::find(from, from + width, 0);
  return {from, end};
}

void store_text(std::uint8_t* to, std::size_t width, std::size_t most, std::string_view value) {
  const std::string_view kept = cut_text(value, most);
  std::memset(to, 0, width);
  std::memcpy(to, kept.data(), kept.size());
}

constexpr std::string_view kIntegers = "LSB", kTexts = "TXB", kAnswers = "TXBS";

}  // namespace

Record::Record(const Layout& layout) : Record({&layout}) {}

Record::Record(std::initializer_list<const Layout*> layouts) {
  for (const Layout* layout : layouts) areas_.push_back({layout, std::vector<std::uint8_t>(layout->length())});
}

Record::Place Record::find(std::int32_t id) const {
  for (std::size_t area = 0; area < areas_.size(); ++area) {
    if (const Field* field = areas_[area].layout->find(id)) return {field, area};
  }
  return {nullptr, 0};
}

const std::uint8_t* Record::at(std::int32_t id, std::string_view kinds, const Field*& field) const {
  const Place place = find(id);
  field = place.field;
  if (!field) throw std::logic_error(layout().name() + " has no field " + std::to_string(id));
  if (kinds.find(static_cast<char>(field->kind)) == std::string_view::npos) {
    throw std::logic_error(layout().name() + ": field " + std::to_string(id) + " is of kind " +
                           static_cast<char>(field->kind));
  }
  return areas_[place.area].bytes.data() + field->offset;
}

std::uint8_t* Record::at(std::int32_t id, std::string_view kinds, const Field*& field) {
  return const_cast<std::uint8_t*>(static_cast<const Record*>(this)->at(id, kinds, field));
}

mm_buffer Record::money(MoneyField id) const {
  const Field* field;
  return load_money(at(id.number, "M", field));
}

double Record::real(RealField id) const {
  const Field* field;
  return load<double>(at(id.number, "D", field));
}

std::int32_t Record::integer(NumberField id) const {
  const Field* field;
  const std::uint8_t* from = at(id.number, kIntegers, field);
  if (field->width == 4) return load<std::int32_t>(from);
  return field->width == 2 ? load<std::int16_t>(from) : load<std::int8_t>(from);
}

std::string Record::text(TextField id) const {
  const Field* field;
  const std::uint8_t* from = at(id.number, kTexts, field);
  return load_text(from, field->width);
}

char Record::letter(AnswerField id) const {
  const Field* field;
  return static_cast<char>(*at(id.number, kAnswers, field));
}

void Record::set_money(MoneyField id, const mm_buffer& value) {
  const Field* field;
  store_money(at(id.number, "M", field), value);
}

mm_buffer Record::sum(std::span<const MoneyField> fields) const {
  mm_buffer total;
  for (const MoneyField field : fields) total += money(field);
  return total;
}

void Record::set_real(RealField id, double value) {
  const Field* field;
  store(at(id.number, "D", field), value);
}

void Record::set_integer(NumberField id, std::int32_t value) {
  const Field* field;
  std::uint8_t* to = at(id.number, kIntegers, field);
  if (field->width == 4) {
    store(to, value);
  } else if (field->width == 2) {
    store(to, static_cast<std::int16_t>(value));
  } else {
    store(to, static_cast<std::int8_t>(value));
  }
}

void Record::set_text(TextField id, std::string_view value) {
  const Field* field;
  std::uint8_t* to = at(id.number, kTexts, field);
  store_text(to, field->width, field->kind == FieldKind::Text ? field->width - 1 : field->width, value);
}

void Record::set_letter(AnswerField id, char letter) {
  const Field* field;
  std::uint8_t* to = at(id.number, kAnswers, field);
  std::memset(to, 0, field->width);
  *to = static_cast<std::uint8_t>(letter);
}

bool Record::has_field(AnyField id) const {
  return find(id.number).field != nullptr;
}

void Record::clear() {
  for (Area& area : areas_) {
    for (const auto& stretch : area.layout->covered()) {
      std::memset(area.bytes.data() + stretch.offset, 0, stretch.length);
    }
  }
}

Record Record::part(const Layout& layout) const {
  Record result(layout);
  result.copy_fields_from(*this);
  return result;
}

void Record::copy_fields_from(const Record& other) {
  for (Area& area : areas_) {
    for (const Field& field : area.layout->fields()) {
      const Place from = other.find(field.id);
      if (!from.field || from.field->kind != field.kind || from.field->width != field.width) continue;
      std::memcpy(area.bytes.data() + field.offset, other.areas_[from.area].bytes.data() + from.field->offset,
                  field.width);
    }
  }
}

namespace {

void check(const std::vector<std::uint8_t>& bytes, std::size_t offset, std::size_t width) {
  if (offset > bytes.size() || width > bytes.size() - offset) {
    throw std::out_of_range("record of " + std::to_string(bytes.size()) + " bytes has none at " +
                            std::to_string(offset));
  }
}

template <typename Value>
Value load_from(const std::vector<std::uint8_t>& bytes, std::size_t offset) {
  check(bytes, offset, sizeof(Value));
  return load<Value>(bytes.data() + offset);
}

template <typename Value>
void store_in(std::vector<std::uint8_t>& bytes, std::size_t offset, Value value) {
  check(bytes, offset, sizeof(Value));
  store(bytes.data() + offset, value);
}

}  // namespace

std::uint8_t RawRecord::byte(std::size_t offset) const {
  return load_from<std::uint8_t>(bytes_, offset);
}
std::int16_t RawRecord::short_at(std::size_t offset) const {
  return load_from<std::int16_t>(bytes_, offset);
}
std::int32_t RawRecord::long_at(std::size_t offset) const {
  return load_from<std::int32_t>(bytes_, offset);
}
double RawRecord::real_at(std::size_t offset) const {
  return load_from<double>(bytes_, offset);
}

mm_buffer RawRecord::money_at(std::size_t offset) const {
  check(bytes_, offset, kStoredMoneySize);
  return load_money(bytes_.data() + offset);
}

std::string RawRecord::text_at(std::size_t offset, std::size_t width) const {
  check(bytes_, offset, width);
  return std::string(strip_tail(load_text(bytes_.data() + offset, width)));
}

void RawRecord::put_byte(std::size_t offset, std::uint8_t value) {
  store_in(bytes_, offset, value);
}
void RawRecord::put_short(std::size_t offset, std::int16_t value) {
  store_in(bytes_, offset, value);
}
void RawRecord::put_long(std::size_t offset, std::int32_t value) {
  store_in(bytes_, offset, value);
}
void RawRecord::put_real(std::size_t offset, double value) {
  store_in(bytes_, offset, value);
}

void RawRecord::put_money(std::size_t offset, const mm_buffer& value) {
  check(bytes_, offset, kStoredMoneySize);
  store_money(bytes_.data() + offset, value);
}

void RawRecord::put_text(std::size_t offset, std::size_t width, std::string_view value) {
  check(bytes_, offset, width);
  store_text(bytes_.data() + offset, width, width, value);
}

}  // namespace quay
