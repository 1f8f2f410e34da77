#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "platform/records/layout.h"
#include "platform/records/numbered.h"

namespace quay {

// One record in memory: a zeroed data area for each of its layouts, read and written by field. Copies are whole.
// Asking for a field that the layouts lack, or as a kind that it isn't, is a mistake in the program and throws
// std::logic_error. Layouts must outlive the record.
class Record {
 public:
  explicit Record(const Layout& layout);
  // Several areas under one catalogue, stored as one record.
  explicit Record(std::initializer_list<const Layout*> layouts);

  mm_buffer money(MoneyField field) const;
  double amount(MoneyField field) const { return money(field).amount; }
  double real(RealField field) const;
  std::int32_t integer(NumberField field) const;  // of 4, 2 or 1 bytes
  DayNumber date(DateField field) const { return integer(NumberField(field.number)); }
  std::string text(TextField field) const;  // of a text, a byte or raw bytes, up to the first zero byte
  char letter(AnswerField field) const;     // zero when it was never given
  bool yes(AnswerField field) const { return letter(field) == 'Y'; }

  // Of several fields: sum({kPay, kTips}), or a list that has a name.
  mm_buffer sum(std::span<const MoneyField> fields) const;
  mm_buffer sum(std::initializer_list<MoneyField> fields) const { return sum(std::span(fields)); }

  void set_money(MoneyField field, const mm_buffer& value);
  void add(MoneyField field, const mm_buffer& value) { set_money(field, money(field) + value); }
  void set_real(RealField field, double value);
  void set_integer(NumberField field, std::int32_t value);
  void set_date(DateField field, DayNumber day) { set_integer(NumberField(field.number), day); }
  void set_text(TextField field, std::string_view value);  // cut to the field's width
  void set_letter(AnswerField field, char letter);
  void set_yes(AnswerField field, bool value) { set_letter(field, value ? 'Y' : 'N'); }

  bool has_field(AnyField field) const;
  void clear();  // every field zero or empty

  // The same fields with their values, of one of the record's layouts only: what a partial update writes.
  Record part(const Layout& layout) const;
  // Takes over the values of all fields that both records have.
  void copy_fields_from(const Record& other);

  std::size_t area_count() const { return areas_.size(); }
  const Layout& layout(std::size_t area = 0) const { return *areas_[area].layout; }
  const std::uint8_t* bytes(std::size_t area = 0) const { return areas_[area].bytes.data(); }
  std::uint8_t* bytes(std::size_t area = 0) { return areas_[area].bytes.data(); }

 private:
  struct Area {
    const Layout* layout;
    std::vector<std::uint8_t> bytes;
  };
  struct Place {
    const Field* field;
    std::size_t area;
  };
  Place find(std::int32_t id) const;
  const std::uint8_t* at(std::int32_t id, std::string_view kinds, const Field*& field) const;
  std::uint8_t* at(std::int32_t id, std::string_view kinds, const Field*& field);

  std::vector<Area> areas_;
};

// A record of a file that keeps plain bytes, read and written by offset. Reading or writing past its end throws.
class RawRecord {
 public:
  explicit RawRecord(std::size_t length = 0) : bytes_(length) {}
  explicit RawRecord(std::vector<std::uint8_t> bytes) : bytes_(std::move(bytes)) {}

  std::uint8_t byte(std::size_t offset) const;
  std::int16_t short_at(std::size_t offset) const;
  std::int32_t long_at(std::size_t offset) const;
  double real_at(std::size_t offset) const;
  mm_buffer money_at(std::size_t offset) const;
  std::string text_at(std::size_t offset, std::size_t width) const;  // up to the first zero byte, no trailing blanks

  void put_byte(std::size_t offset, std::uint8_t value);
  void put_short(std::size_t offset, std::int16_t value);
  void put_long(std::size_t offset, std::int32_t value);
  void put_real(std::size_t offset, double value);
  void put_money(std::size_t offset, const mm_buffer& value);
  void put_text(std::size_t offset, std::size_t width, std::string_view value);

  const std::vector<std::uint8_t>& bytes() const { return bytes_; }
  std::vector<std::uint8_t>& bytes() { return bytes_; }

 private:
  std::vector<std::uint8_t> bytes_;
};

}  // namespace quay
