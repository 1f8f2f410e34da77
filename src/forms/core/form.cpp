#include "forms/core/form.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <utility>

#include "engine/output/text_output.h"
#include "forms/sections.h"
#include "platform/text/text.h"

namespace quay::forms {
namespace {

bool meets(Content::Condition condition, const mm_buffer& value) {
  return condition == Content::kAlways || (condition == Content::kIfSet ? IsMegaSet(value) : is_positive(value));
}

FormBlock block_of(const BoxRow& row) {
  FormBlock block{std::string(row.caption), row.arrangement};
  if (row.arrangement == FormBlock::kGrid) block.column_headings = split(row.column_headings, '|');
  return block;
}

std::vector<std::string> lines_in(const FormBox& box) {
  std::vector<std::string> lines;
  for (std::size_t line = 0; line < box.values.size(); ++line) lines.push_back(box.text(line));
  return lines;
}

}  // namespace

std::vector<std::string> wrapped(const std::vector<std::string>& texts, int width) {
  FormBox endless{kText, "", "", std::numeric_limits<int>::max(), width};
  BOX_ENTRY entry = endless.entry();
  const BoxPlace place{{&entry, 1}, 0, {}, kToForm};
  for (const std::string& text : texts) {
    for (const std::string& line : split(text, '\n')) {
      std::string_view without_marker = line;
      if (FindTabbedLayout(without_marker) || RawString2Output(line, place) < 0) Text2Output(line, place);
    }
  }
  return lines_in(endless);
}

Boxes::Boxes(ReturnPage page, FormSection section, ContinuationSheets& sheets)
    : page_(page), section_(section), sheets_(sheets), entries_(kWholePage) {}

const BOX_ENTRY& Boxes::at(int entry) const {
  if (!slots_.contains(entry))
    throw std::logic_error(strprintf("page %d of the return has no box %d", static_cast<int>(page_), entry));
  return entries_[static_cast<std::size_t>(entry)];
}

bool Boxes::has(int entry) const {
  return at(entry).values != nullptr;
}

void Boxes::put(int entry, BoxKind kind, BoxValue value) {
  if (!has(entry)) return;
  FormBox& box = *slots_.at(entry).box;
  if (box.kind != kind || room(entry) < 1) throw std::logic_error("the box '" + box.caption + "' can't take its value");
  box.values.push_back(std::move(value));
}

void Boxes::tick(int entry, bool is_ticked) {
  if (is_ticked) put(entry, kTick, kTickMark);
}
void Boxes::money(int entry, const mm_buffer& amount) {
  put(entry, kMoney, amount);
}
void Boxes::date(int entry, DayNumber day) {
  put(entry, kDate, day);
}
void Boxes::integer(int entry, std::int32_t number) {
  put(entry, kInteger, number);
}
void Boxes::number(int entry, double number) {
  put(entry, kNumber, number);
}

void Boxes::copy(const Record& record, int first_entry, int last_entry) {
  for (const auto& [entry, slot] : slots_) {
    const bool is_wanted = slot.box && first_entry <= entry && entry <= last_entry;
    if (is_wanted && slot.content.field && record.has_field(slot.content.field))
      copy_field(entry, slot.content, record);
  }
}

void Boxes::copy_field(int entry, const Content& content, const Record& record) {
  const std::int32_t field = content.field.number;
  switch (content.kind) {
    case kTick:
      return tick(entry, record.yes(AnswerField(field)));
    case kText:
      return text(entry, record.text(TextField(field)));
    case kMoney:
      if (const mm_buffer value = record.money(MoneyField(field)); meets(content.condition, value)) money(entry, value);
      return;
    case kNumber:
      if (const double value = record.real(RealField(field)); meets(content.condition, value)) number(entry, value);
      return;
    case kDate:
    case kInteger:
      if (const std::int32_t value = record.integer(NumberField(field)); meets(content.condition, value))
        put(entry, content.kind, value);
  }
}

bool Boxes::try_lines(int entry, const std::vector<std::string>& texts) {
  if (!has(entry)) return true;
  const std::vector<std::string> lines = wrapped(texts, width(entry));
  if (std::ssize(lines) > room(entry)) return false;
  for (const std::string& line : lines) put(entry, kText, line);
  return true;
}

bool Boxes::try_text(int entry, std::string_view text) {
  return IsBlank(text) || try_lines(entry, {CollapseSpaces(trim(text))});
}

void Boxes::text(int entry, std::string_view text) {
  if (try_text(entry, text)) return;
  const FormBox& box = *slots_.at(entry).box;
  std::vector<std::string> lines = lines_in(box);
  for (std::string& line : split(text, '\n')) lines.push_back(std::move(line));
  clear(entry);
  const std::string number = box.label.empty() ? "" : "Box " + box.label + ", ";
  refer_to_sheet(entry, std::string(SectionTitle(section_)) + ": " + number + box.caption, std::move(lines));
}

void Boxes::refer_to_sheet(int entry, std::string_view title, std::vector<std::string> lines) {
  refer_to(entry, sheets_.add(section_, title, std::move(lines)));
}

void Boxes::refer_to_sheet(int entry, std::string_view title, std::function<void()> body) {
  refer_to(entry, sheets_.add(section_, title, std::move(body)));
}

void Boxes::refer_to(int entry, const std::string& sheet) {
  if (room(entry) < 1) clear(entry);
  for (const char* words : {"See attached sheet ", "See sheet ", "See ", ""}) {
    if (try_text(entry, words + sheet)) return;
  }
}

void Boxes::clear(int entry, int kept_lines) {
  if (used(entry) > kept_lines) at(entry).values->resize(static_cast<std::size_t>(kept_lines));
}

void Boxes::next_row(int first_entry, int last_entry) {
  OUTPUT_TABLE table;
  StartOutputTable(table, place(first_entry));
  NextOutputRow(table, place(last_entry));
}

Form::Form(const ReturnSection& section, int form_year, ContinuationSheets& sheets) {
  for (const PagePart& part : section.parts) {
    Boxes& boxes = boxes_.try_emplace(part.boxes, part.boxes, section.number, sheets).first->second;
    for (const BoxRow& row : part.rows) {
      if (row.entry != BoxRow::kStartsBlock) boxes.slots_.try_emplace(row.entry);
    }
    if (part.is_in(form_year)) add_part(part, form_year);
  }
  // Only now do the boxes stay where they are.
  for (const Position& position : positions_) {
    FormBox& box = page(position.page).blocks[position.block].boxes[position.box];
    Boxes& boxes = boxes_.at(position.boxes);
    Boxes::Slot& slot = boxes.slots_.at(position.row->entry);
    if (slot.box) faults_.push_back("'" + slot.box->caption + "' and '" + box.caption + "' have one entry");
    slot = {position.row->content, &box};
    boxes.entries_.at(static_cast<std::size_t>(position.row->entry)) = box.entry();
  }
}

void Form::add_part(const PagePart& part, int form_year) {
  if (std::ranges::find(pages_, part.page, &FormPage::number) == pages_.end())
    pages_.insert(std::ranges::upper_bound(pages_, part.page, {}, &FormPage::number), FormPage{part.page});
  std::vector<FormBlock>& blocks = page(part.page).blocks;

  BoxRow start = heading("");
  bool is_begun = false;
  std::string_view caption;
  int column = 0;
  for (const BoxRow& row : part.rows) {
    if (row.entry == BoxRow::kStartsBlock) {
      start = row;
      is_begun = false;
      continue;
    }
    const bool is_beside = start.arrangement == FormBlock::kGrid && row.caption == kBeside;
    column = is_beside ? std::max(column + 1, row.column) : row.column;
    if (!is_beside) caption = row.caption;
    const auto label = label_in(row, form_year);
    if (!label) continue;

    if (!std::exchange(is_begun, true)) blocks.push_back(block_of(start));
    const Content& content = row.content;
    const int lines = start.arrangement == FormBlock::kTable ? start.content.lines : content.lines;
    const int width = content.width > 0 ? content.width : usual_width(content.kind);
    positions_.push_back({part.boxes, &row, part.page, blocks.size() - 1, blocks.back().boxes.size()});
    blocks.back().boxes.push_back({content.kind, std::string(*label), std::string(caption), lines, width, column});
  }
}

FormPage& Form::page(int number) {
  const auto found = std::ranges::find(pages_, number, &FormPage::number);
  if (found == pages_.end()) throw std::logic_error(strprintf("the form has no page %d", number));
  return *found;
}

std::vector<std::string> Form::faults() const {
  std::vector<std::string> faults = faults_;
  if (pages_.empty()) faults.push_back("there are no pages");
  for (const FormPage& page : pages_) {
    if (page.blocks.empty()) faults.push_back(strprintf("page %d is empty", page.number));
    for (const std::string& fault : layout_faults(page)) faults.push_back(strprintf("page %d: ", page.number) + fault);
  }
  return faults;
}

}  // namespace quay::forms
