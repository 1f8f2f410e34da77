#include "worksheets/results.h"

#include <cstdint>

#include "engine/client/current_client.h"
#include "records/layouts.h"
#include "records/session_files.h"

namespace quay {

template <typename Result>
struct ResultField {
  std::int32_t id;
  mm_buffer Result::*amount;
  bool Result::*yes = nullptr;
};

template <typename Result>
struct ResultRecord;  // its type, its layout and its fields

template <typename Result>
bool read_result(Result& result) {
  using Stored = ResultRecord<Result>;
  Record record(Stored::layout());
  if (!read_return_record(record, current_client().client_id, Stored::kType)) return false;
  for (const auto& field : Stored::kFields) {
    if (field.amount) {
      result.*field.amount = record.money(MoneyField(field.id));
    } else {
      result.*field.yes = record.yes(AnswerField(field.id));
    }
  }
  return true;
}

template <typename Result>
void write_result(const Result& result) {
  using Stored = ResultRecord<Result>;
  Record record(Stored::layout());
  for (const auto& field : Stored::kFields) {
    if (field.amount) {
      record.set_money(MoneyField(field.id), result.*field.amount);
    } else if (result.*field.yes) {
      record.set_yes(AnswerField(field.id), true);
    }
  }
  write_return_record(record, current_client().client_id, Stored::kType);
}

// clang-format off
#define RESULT(Name, type, the_layout)                     \
  template <>                                              \
  struct ResultRecord<Name> {                              \
    using Result = Name;                                   \
    static constexpr ReturnRecordType kType{type};                 \
    static const Layout& layout() { return the_layout(); } \
    static constexpr ResultField<Name> kFields[] = {
#define AMOUNT(field, name) {field, &Result::name},
#define YES_NO(field, name) {field, nullptr, &Result::name},
#define RESULT_END(Name)            \
    };                              \
  };                                \
  template bool read_result(Name&); \
  template void write_result(const Name&);
// clang-format on
#include "worksheets/result_fields.inc"

}  // namespace quay
