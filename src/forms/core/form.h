#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/output/box_output.h"
#include "forms/core/continuation_sheets.h"
#include "forms/core/rows.h"
#include "platform/records/record.h"

namespace quay::forms {

// The boxes of one ReturnPage, by their entries. What is written to a box that the form year lacks is dropped, so who
// fills a page seldom asks for the year. An entry that no year has is a mistake in the program.
class Boxes {
 public:
  Boxes(ReturnPage page, FormSection section, ContinuationSheets& sheets);

  ReturnPage page() const { return page_; }
  bool has(int entry) const;
  BoxKind kind(int entry) const { return slots_.at(entry).content.kind; }  // of a box that it has

  // Every box whose row names a field that the record has; or only those from one entry to another.
  void copy(const Record& record, int first_entry = 0, int last_entry = kWholePage);

  // Each takes the box's next line. A box that is full is a mistake in the program: ask room() in a table.
  void tick(int entry, bool is_ticked = true);
  void money(int entry, const mm_buffer& amount);
  void date(int entry, DayNumber day);  // no date: an empty line
  void integer(int entry, std::int32_t number);
  void number(int entry, double number);
  // Ticks one box of a question. The forms have a box for No only until 2002.
  void answer(int no_entry, int yes_entry, bool is_yes) { tick(is_yes ? yes_entry : no_entry); }

  // Wrapped at words and line breaks; an empty text writes nothing. What doesn't fit goes to a sheet with all else in
  // the box, which then says where.
  void text(int entry, std::string_view text);
  // For who has another place for it: false, and nothing is written, when it doesn't fit.
  [[nodiscard]] bool try_text(int entry, std::string_view text);
  // Lines of information: an empty one stays, and so do the blanks in one that needn't be wrapped.
  [[nodiscard]] bool try_lines(int entry, const std::vector<std::string>& lines);

  // Makes a sheet and refers to it behind what the box holds, or in its place when there is no room.
  void refer_to_sheet(int entry, std::string_view title, std::vector<std::string> lines);
  void refer_to_sheet(int entry, std::string_view title, std::function<void()> body);

  int used(int entry) const { return at(entry).used(); }
  int room(int entry) const { return at(entry).room(); }  // lines; 0 of a box that the year lacks
  int width(int entry) const { return at(entry).width; }
  void clear(int entry, int kept_lines = 0);
  // In a table: the next row begins on the same line in all these columns.
  void next_row(int first_entry, int last_entry);

  BoxPlace place(int entry) { return {entries_, entry, {}, kToForm}; }  // for the box writers

 private:
  friend class Form;
  const BOX_ENTRY& at(int entry) const;
  void put(int entry, BoxKind kind, BoxValue value);
  void copy_field(int entry, const Content& content, const Record& record);
  void refer_to(int entry, const std::string& sheet);

  struct Slot {
    Content content;
    FormBox* box = nullptr;  // none in this form year
  };
  ReturnPage page_;
  FormSection section_;
  ContinuationSheets& sheets_;
  std::map<int, Slot> slots_;
  std::vector<BOX_ENTRY> entries_;
};

// One empty copy of a section's pages in the design of a year.
class Form {
 public:
  Form(const ReturnSection& section, int form_year, ContinuationSheets& sheets);
  Form(const Form&) = delete;
  Form& operator=(const Form&) = delete;

  Boxes& operator[](ReturnPage page) { return boxes_.at(page); }
  FormPage& page(int number);
  const std::deque<FormPage>& pages() const { return pages_; }

  // What is wrong with the rows that it was made of, in words.
  std::vector<std::string> faults() const;

 private:
  void add_part(const PagePart& part, int form_year);

  struct Position {
    ReturnPage boxes;
    const BoxRow* row;
    int page;
    std::size_t block, box;
  };
  std::deque<FormPage> pages_;
  std::vector<Position> positions_;
  std::map<ReturnPage, Boxes> boxes_;
  std::vector<std::string> faults_;
};

// The lines that texts take in a box of that width, as Boxes::try_lines writes them.
std::vector<std::string> wrapped(const std::vector<std::string>& texts, int width);

}  // namespace quay::forms
