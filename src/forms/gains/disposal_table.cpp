#include "forms/gains/disposal_table.h"

#include <algorithm>
#include <utility>

#include "engine/output/form_year.h"
#include "forms/core/addresses.h"
#include "forms/gains/gains_boxes.h"
#include "platform/text/text.h"
#include "records/fields/capital_gains.h"

namespace quay::forms::gains {
namespace {

constexpr int kLinesOfMixedUse = 2;

int line_count(const std::string& text, int width) {
  return static_cast<int>(wrapped({CollapseSpaces(trim(text))}, width).size());
}

// Taper counts from this day at the earliest.
void raise_dates(DisposalRows& rows, bool also_unknown) {
  const DayNumber earliest = date_to_int(16, 3, 1998);
  for (DisposalRow& row : rows) {
    const DayNumber acquired = row.figures.date(gain_row::kAcquired);
    if (acquired != kNoDate || also_unknown) row.figures.set_date(gain_row::kAcquired, std::max(acquired, earliest));
  }
}

// Of a trust's gain or loss the return asks only the amounts.
void drop_particulars_of_trusts(DisposalRows& rows) {
  using namespace gain_row;
  for (DisposalRow& row : rows) {
    if (row.figures.letter(kClassLetter) != 'T') continue;
    for (const AnswerField tick : {kIsEstimated, kWasHeldInMarch1982}) row.figures.set_yes(tick, false);
    for (const DateField day : {kAcquired, kSold}) row.figures.set_date(day, kNoDate);
    row.figures.set_money(kProceeds, {});
    row.text.clear();
  }
}

}  // namespace

std::string TruncateWithEllipsis(std::string_view text, std::size_t size) {
  return text.size() > size - 4 ? std::string(cut_text(text, size - 4)) + "..." : std::string(text);
}

std::string RowNotes::add(const std::string& note) {
  const std::string number = " [" + std::to_string(lines_.size() + 1) + "]";
  lines_.push_back("Note" + number + ": " + note);
  return pointer_ + number;
}

void RowNotes::take_from(DisposalRows& rows) {
  for (DisposalRow& row : rows) {
    if (!row.note.empty()) row.text = joined_texts({add(row.note), row.text}, " ");
  }
}

DisposalTable::DisposalTable(int first_entry, Columns columns, DisposalRows rows)
    : first_(first_entry), columns_(columns), rows_(std::move(rows)) {}

void DisposalTable::fill(Boxes& boxes, RowNotes& notes) {
  const int depth = first_ == kMixedUseTable ? kLinesOfMixedUse : boxes.room(first_ + kAsset);
  for (; !is_done() && lines_for(rows_[next_], boxes, notes, depth) <= boxes.room(first_ + kAsset); ++next_)
    write(rows_[next_], boxes);
}

int DisposalTable::lines_for(DisposalRow& row, const Boxes& boxes, RowNotes& notes, int depth) const {
  const int asset_width = boxes.width(first_ + kAsset), text_width = boxes.width(first_ + kFurtherText);
  if (line_count(row.asset, asset_width) > depth) {
    const std::string beginning = CollapseSpaces(trim(replace_all(row.asset, "\n", " ")));
    row.asset = TruncateWithEllipsis(beginning, static_cast<std::size_t>(asset_width)) + "\n" + notes.add(row.asset);
  }
  if (line_count(row.text, text_width) > depth) row.text = notes.add(row.text);
  return std::max(
      {line_count(row.asset, asset_width), line_count(row.text, text_width), row.second_line ? kLinesOfMixedUse : 1});
}

void DisposalTable::write(const DisposalRow& row, Boxes& boxes) const {
  boxes.text(first_ + kAsset, row.asset);
  boxes.text(first_ + kFurtherText, row.text);
  if (const char letter = row.figures.letter(gain_row::kClassLetter); letter && columns_ >= kWithClass)
    boxes.text(first_ + kClass, std::string(1, letter));
  if (columns_ >= kWithTaper && row.figures.letter(gain_row::kBusinessLetter) == 'B')
    boxes.text(first_ + kBusiness, GetFacsformYear() == kYearOfTaperDesign ? "B" : "Bus");
  write_figures(row.figures, boxes);
  if (row.second_line) write_figures(*row.second_line, boxes);
  boxes.next_row(first_, first_ + kLastColumn);
}

void DisposalTable::write_figures(const Record& figures, Boxes& boxes) const {
  boxes.copy(figures, first_, first_ + kLastColumn);
  if (columns_ >= kWithTaper)
    boxes.text(first_ + kPercent, strprintf("%.3g", figures.real(gain_row::kPercentChargeable)));
}

void print_facing_pages(ReturnPrint& print, ReturnPage page, YearOfDisposals year, RowNotes& notes) {
  raise_dates(year.gains, print.form_year() == kYearOfTaperDesign);
  raise_dates(year.mixed_use, print.form_year() == kYearOfTaperDesign);
  raise_dates(year.losses, true);
  if (print.form_year() >= kFirstYearOfEightPages) {
    for (DisposalRows* rows : {&year.gains, &year.mixed_use, &year.losses}) drop_particulars_of_trusts(*rows);
  }
  DisposalTable tables[] = {{kGainsTable, DisposalTable::kWithTaper, std::move(year.gains)},
                            {kMixedUseTable, DisposalTable::kWithTaper, std::move(year.mixed_use)},
                            {kLossesTable, DisposalTable::kWithClass, std::move(year.losses)}};
  for (bool is_last = false; !is_last;) {
    Form form = print.form();
    for (DisposalTable& table : tables) table.fill(form[page], notes);
    is_last = std::ranges::all_of(tables, &DisposalTable::is_done);
    if (is_last) form[page].copy(year.summary);
    print.print(form, 2, 3);
  }
}

}  // namespace quay::forms::gains
