#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "platform/dates/dates.h"
#include "platform/money/money.h"

namespace quay {

// What a print format holds, and the arguments that each takes:
//   @                    a column number: go there                %s         a text, printed as it stands
//   %a                   an attribute number, to the row's end    %c         a character; a zero byte prints nothing
//   %um %ulf %uld        a figure and its specification           %d %ld %i  a whole number
//   %m                   a money value in pounds and pence        %lf        a number in its shortest form: 10, 22.5
//   %Tt                  a day, a pattern and a specification     %t         today's date; no argument
//   \n                   ends the row                             \r         a new line within the column
//   %@ %%                the signs themselves
//
// A figure's specification is a text such as "cs:uk de:2 ro:do ne:br co:ye". Of several `cs` the last counts.
//   cs:uk pound sign   co:ye thousands commas   de:N decimals   ro:do cut, not rounded   ne:br negatives in brackets
// A date's pattern is made of %d %m %y; its specification may say mo:tf (name of the month) and ye:2 (two digits).

std::string figure_text(double value, std::string_view specification);
std::string date_text(DayNumber day, std::string_view pattern, std::string_view specification);  // empty for no date

// One argument of a print. A text must outlive the call.
class PrintArgument {
 public:
  template <std::integral T>
  PrintArgument(T value) : value_(static_cast<std::int64_t>(value)) {}
  PrintArgument(double value) : value_(value) {}
  PrintArgument(const mm_buffer& value) : value_(value.amount) {}
  PrintArgument(std::string_view text) : value_(text) {}
  PrintArgument(const char* text) : value_(text ? std::string_view(text) : std::string_view()) {}
  PrintArgument(const std::string& text) : value_(std::string_view(text)) {}

  char kind() const { return "ins"[value_.index()]; }  // whole number, other number, text
  std::int64_t whole() const { return std::get<std::int64_t>(value_); }
  double number() const { return kind() == 'i' ? static_cast<double>(whole()) : std::get<double>(value_); }
  std::string_view text() const { return std::get<std::string_view>(value_); }

 private:
  std::variant<std::int64_t, double, std::string_view> value_;
};

using PrintArguments = std::vector<PrintArgument>;

// One step of a format: a text, or a sign with the kinds of the arguments it takes.
struct FormatStep {
  enum Kind {
    kText,
    kEndOfRow,
    kLineBreak,
    kColumn,
    kAttribute,
    kString,
    kCharacter,
    kNumber,
    kMoney,
    kFigure,
    kDate,
    kToday,
    kUnknown
  };
  Kind kind;
  std::string_view text;
  std::string_view arguments;
};

constexpr bool argument_fits(char wanted, char given) {
  return wanted == given || (wanted == 'n' && given == 'i');
}

// Takes the first step off a format.
constexpr FormatStep next_step(std::string_view& format) {
  struct Sign {
    std::string_view sign;
    FormatStep step;
  };
  using Step = FormatStep;
  constexpr Sign kSigns[] = {
      {"@", {Step::kColumn, {}, "i"}},     {"\n", {Step::kEndOfRow, {}, {}}},   {"\r", {Step::kLineBreak, {}, {}}},
      {"%@", {Step::kText, "@", {}}},      {"%%", {Step::kText, "%", {}}},      {"%a", {Step::kAttribute, {}, "i"}},
      {"%s", {Step::kString, {}, "s"}},    {"%c", {Step::kCharacter, {}, "i"}}, {"%d", {Step::kNumber, {}, "i"}},
      {"%i", {Step::kNumber, {}, "i"}},    {"%ld", {Step::kNumber, {}, "i"}},   {"%lf", {Step::kNumber, {}, "n"}},
      {"%m", {Step::kMoney, {}, "n"}},     {"%um", {Step::kFigure, {}, "ns"}},  {"%ulf", {Step::kFigure, {}, "ns"}},
      {"%uld", {Step::kFigure, {}, "ns"}}, {"%Tt", {Step::kDate, {}, "iss"}},   {"%t", {Step::kToday, {}, {}}},
  };
  const auto take = [&format](std::size_t length) {
    const std::string_view taken = format.substr(0, length);
    format.remove_prefix(taken.size());
    return taken;
  };
  if (const std::size_t length = format.find_first_of("@%\n\r"); length != 0) return {Step::kText, take(length), {}};
  for (const Sign& known : kSigns) {
    if (!format.starts_with(known.sign)) continue;
    take(known.sign.size());
    return known.step;
  }
  return {Step::kUnknown, take(format.size()), "?"};
}

// A format written in the source, checked against its arguments when the program is compiled.
template <typename... Arguments>
struct PrintFormat {
  template <std::convertible_to<std::string_view> Text>
  consteval PrintFormat(const Text& format) : text(format) {
    std::string_view rest = text;
    std::size_t taken = 0;
    while (!rest.empty())
      for (char wanted : next_step(rest).arguments)
        if (taken == sizeof...(Arguments) || !argument_fits(wanted, kKinds[taken++]))
          throw "format and arguments differ";
    if (taken != sizeof...(Arguments)) throw "format and arguments differ";
  }

  std::string_view text;

 private:
  template <typename T>
  static constexpr char kind() {
    if constexpr (std::integral<T>) return 'i';
    if constexpr (std::same_as<T, double> || std::same_as<T, mm_buffer>) return 'n';
    return 's';
  }
  static constexpr char kKinds[sizeof...(Arguments) + 1] = {kind<std::remove_cvref_t<Arguments>>()..., 0};
};

}  // namespace quay
