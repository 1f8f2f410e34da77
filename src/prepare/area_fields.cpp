#include "prepare/area_fields.h"

#include <algorithm>

namespace quay {

void add_fields(Record& area, std::initializer_list<FieldSum> sums, const Record& record, double share) {
  for (const FieldSum& sum : sums) area.add(sum.total, times(record.money(sum.field), share));
}

void add_count(Record& area, NumberField field, std::int32_t count) {
  area.set_integer(field, area.integer(field) + count);
}

void TruncatePounds(mm_buffer& value) {
  value = to_pounds(value, kTruncate);
}

void round_fields(Record& area, std::span<const MoneyField> fields, Rounding rounding) {
  for (MoneyField field : fields) {
    mm_buffer value = area.money(field);
    rounding(value);
    area.set_money(field, value);
  }
}

bool any_set(const Record& area, std::span<const MoneyField> amounts) {
  return std::ranges::any_of(amounts, [&](MoneyField field) { return IsMegaSet(area.money(field)); });
}

bool answer_question(Record& area, AnswerField question, std::initializer_list<MoneyField> amounts) {
  const bool set = any_set(area, amounts);
  if (set) area.set_yes(question, true);
  return set;
}

}  // namespace quay
