#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "forms/core/return_print.h"
#include "forms/gains/disposal_rows.h"

namespace quay::forms::gains {

// What rows can't say themselves, numbered once for the row and for the additional information.
class RowNotes {
 public:
  explicit RowNotes(std::string_view pointer = "See Note") : pointer_(pointer) {}

  std::string add(const std::string& note);  // answers what the row says in its place: "See Note [1]"
  void take_from(DisposalRows& rows);        // the texts of those with a note then begin so
  const std::vector<std::string>& lines() const { return lines_; }

 private:
  std::string pointer_;
  std::vector<std::string> lines_;
};

// A table that goes on from copy to copy of its page. No row is cut or parted, and each copy takes at least one: a
// text too long for an empty table becomes a note.
class DisposalTable {
 public:
  enum Columns { kPlain, kWithClass, kWithTaper };  // each has those before it

  DisposalTable(int first_entry, Columns columns, DisposalRows rows);

  void fill(Boxes& boxes, RowNotes& notes);  // an empty copy, with as many of the next rows as fit
  bool is_done() const { return next_ == rows_.size(); }

 private:
  int lines_for(DisposalRow& row, const Boxes& boxes, RowNotes& notes, int depth) const;
  void write(const DisposalRow& row, Boxes& boxes) const;
  void write_figures(const Record& figures, Boxes& boxes) const;

  int first_;
  Columns columns_;
  DisposalRows rows_;
  std::size_t next_ = 0;
};

// Pages 2 and 3 from 1999, as often as their three tables need. The last copy has the totals.
void print_facing_pages(ReturnPrint& print, ReturnPage page, YearOfDisposals year, RowNotes& notes);

// At most `size` - 1 bytes, of which the last are three dots when something is left out.
std::string TruncateWithEllipsis(std::string_view text, std::size_t size);

}  // namespace quay::forms::gains
