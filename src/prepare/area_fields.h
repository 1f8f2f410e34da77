#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>

#include "platform/records/record.h"

namespace quay {

// How the steps gather figures in an area of the return, field by field.

struct FieldSum {
  MoneyField total;  // in the area
  MoneyField field;  // of the record that is added
};
void add_fields(Record& area, std::initializer_list<FieldSum> sums, const Record& record, double share = 1);
void add_count(Record& area, NumberField field, std::int32_t count = 1);

using Rounding = void (*)(mm_buffer&);  // TruncateForYear and its like
void TruncatePounds(mm_buffer& value);  // in every year
void round_fields(Record& area, std::span<const MoneyField> fields, Rounding rounding);
inline void round_fields(Record& area, std::initializer_list<MoneyField> fields, Rounding rounding) {
  round_fields(area, std::span(fields), rounding);
}

bool any_set(const Record& area, std::span<const MoneyField> amounts);
inline bool any_set(const Record& area, std::initializer_list<MoneyField> amounts) {
  return any_set(area, std::span(amounts));
}
// Answers a question of the return with 'Y' when one of the amounts is set, and leaves it alone when none is. Says
// which.
bool answer_question(Record& area, AnswerField question, std::initializer_list<MoneyField> amounts);

}  // namespace quay
