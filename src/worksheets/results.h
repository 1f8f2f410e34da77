#pragma once

#include <string_view>
#include <variant>
#include <vector>

#include "platform/money/money.h"

namespace quay {

// What the worksheets of a tax year worked out, as later steps and reports read it: a plain struct for each record.
// result_fields.inc names the fields.
//
//   IncomeResult income;
//   if (read_result(income)) print(income.total_income);

// clang-format off
#define RESULT(Name, type, layout) struct Name {
#define AMOUNT(field, name) mm_buffer name;
#define YES_NO(field, name) bool name = false;
#define FLAG(field, name) bool name = false;
#define RESULT_END(Name) };
// clang-format on
#include "worksheets/result_fields.inc"

// Of the current client, for each struct above. False, with the result left alone, when the last run wrote none.
template <typename Result>
bool read_result(Result& result);
template <typename Result>
void write_result(const Result& result);

// Every result that the last run wrote, under the names of its struct and its members.
struct NamedFigure {
  std::string_view result, name;
  std::variant<double, bool> value;
};
std::vector<NamedFigure> read_all_results();

}  // namespace quay
