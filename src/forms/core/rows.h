#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "engine/output/box_notes.h"
#include "engine/output/form_year.h"
#include "platform/forms/form_page.h"
#include "platform/records/numbered.h"

// A page of the printed return is a table of rows. docs/printed-return.md tells how to write one.
namespace quay::forms {

inline constexpr int kFirstFormYear = 1997, kLastFormYear = 2007;

using enum BoxKind;

// What a box holds: a field that Boxes::copy takes from a record, or only a kind, for a box that is filled by hand.
struct Content {
  enum Condition { kAlways, kIfSet, kIfPositive };

  constexpr Content(BoxKind kind = kMoney) : kind(kind) {}
  constexpr Content(MoneyField field) : kind(kMoney), field(field) {}
  constexpr Content(AnswerField field) : kind(kTick), field(field) {}  // ticked for 'Y'
  constexpr Content(DateField field) : kind(kDate), field(field) {}
  constexpr Content(NumberField field) : kind(kInteger), field(field) {}
  constexpr Content(RealField field) : kind(kNumber), field(field) {}
  constexpr Content(TextField field) : kind(kText), field(field) {}

  BoxKind kind;
  AnyField field = {};
  Condition condition = kAlways;
  int lines = 1;
  int width = 0;  // 0: what is usual for the kind
};

constexpr Content sized(Content content, int lines, int width) {
  content.lines = lines;
  content.width = width;
  return content;
}
// Not 0; an amount also when it was entered as 0.
constexpr Content if_set(Content content) {
  content.condition = Content::kIfSet;
  return content;
}
constexpr Content if_positive(Content content) {
  content.condition = Content::kIfPositive;
  return content;
}

struct BoxRow {
  static constexpr int kStartsBlock = -1;

  int entry;  // its place among the boxes of its ReturnPage, below kWholePage. Notes are stored under it
  // Its number on the form, with the form years from which that changes; "-" while there is no such box:
  //   "1.8"   "1.20 2000:-"   "- 2001:1.39"   "15.3 2001:15.2 2002:15.1"   and without a number: "", "- 2007:"
  std::string_view label;
  std::string_view caption;  // in a grid kBeside: on the line of the row before it, one column further
  Content content = {};
  int column = 0;  // of a grid

  FormBlock::Arrangement arrangement = FormBlock::kList;
  std::string_view column_headings = {};
};
inline constexpr std::string_view kBeside = "";

// Each of these begins a block, which lasts to the next. One without boxes in a form year isn't printed.
constexpr BoxRow heading(std::string_view text) {
  return {BoxRow::kStartsBlock, "", text};
}
constexpr BoxRow grid(std::string_view text, std::string_view column_headings) {  // "After tax|Tax|Before tax"
  return {BoxRow::kStartsBlock, "", text, {}, 0, FormBlock::kGrid, column_headings};
}
constexpr BoxRow table(std::string_view text, int lines) {  // its rows are its columns, all so many lines deep
  return {BoxRow::kStartsBlock, "", text, sized(kText, lines, 0), 0, FormBlock::kTable};
}

// Nothing when the form of that year has no such box.
std::optional<std::string_view> label_in(const BoxRow& row, int form_year);

// Where rows are printed. A page may have several parts, and the boxes of one ReturnPage may lie on several pages.
struct PagePart {
  int page;
  ReturnPage boxes;
  std::span<const BoxRow> rows;
  int first_year = kFirstFormYear, last_year = kLastFormYear;

  bool is_in(int form_year) const { return first_year <= form_year && form_year <= last_year; }
};

class ReturnPrint;

// The pages of one section in all their designs.
struct ReturnSection {
  FormSection number;
  std::span<const PagePart> parts;
  void (*print)(ReturnPrint& print);  // fills and prints as many copies as the current client needs
};

}  // namespace quay::forms
