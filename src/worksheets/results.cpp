#include "worksheets/results.h"

#include <cstdint>

#include "engine/client/current_client.h"
#include "records/layouts.h"
#include "records/session_files.h"

namespace quay {

template <typename Result>
struct ResultField {
  std::int32_t id;
  std::string_view name;
  mm_buffer Result::*amount;
  bool Result::*yes = nullptr;
  bool is_number = false;  // 1 for yes, where the others have 'Y'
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
    } else if (field.is_number) {
      result.*field.yes = record.integer(NumberField(field.id)) != 0;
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
    } else if (field.is_number) {
      record.set_integer(NumberField(field.id), result.*field.yes);
    } else if (result.*field.yes) {
      record.set_yes(AnswerField(field.id), true);
    }
  }
  write_return_record(record, current_client().client_id, Stored::kType);
}

template <typename Result>
void add_figures(std::string_view name, std::vector<NamedFigure>& figures) {
  Result result;
  if (!read_result(result)) return;
  for (const auto& field : ResultRecord<Result>::kFields) {
    if (field.amount) {
      figures.push_back({name, field.name, to_pence(result.*field.amount, kRoundNearest).amount});
    } else {
      figures.push_back({name, field.name, result.*field.yes});
    }
  }
}

// clang-format off
#define RESULT(Name, type, the_layout)                     \
  template <>                                              \
  struct ResultRecord<Name> {                              \
    using Result = Name;                                   \
    static constexpr ReturnRecordType kType{type};                 \
    static const Layout& layout() { return the_layout(); } \
    static constexpr ResultField<Name> kFields[] = {
#define AMOUNT(field, name) {field, #name, &Result::name},
#define YES_NO(field, name) {field, #name, nullptr, &Result::name},
#define FLAG(field, name) {field, #name, nullptr, &Result::name, true},
#define RESULT_END(Name)            \
    };                              \
  };                                \
  template bool read_result(Name&); \
  template void write_result(const Name&);
// clang-format on
#include "worksheets/result_fields.inc"

std::vector<NamedFigure> read_all_results() {
  std::vector<NamedFigure> figures;
#define RESULT(Name, type, layout) add_figures<Name>(#Name, figures);
#define AMOUNT(field, name)
#define YES_NO(field, name)
#define FLAG(field, name)
#define RESULT_END(Name)
#include "worksheets/result_fields.inc"
  return figures;
}

}  // namespace quay
