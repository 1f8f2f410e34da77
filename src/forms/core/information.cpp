#include "forms/core/information.h"

#include <utility>

#include "forms/sections.h"
#include "platform/text/text.h"

namespace quay::forms {
namespace {

int printed_type(NoteType type) {
  return static_cast<int>(type) + kPrintedNotes;
}

void drop_empty_end(std::vector<std::string>& lines) {
  while (!lines.empty() && IsBlank(lines.back())) lines.pop_back();
}

std::string heading_of(const BoxNoteLine& note) {
  const std::string_view label = box_label(note.page, note.box_index, GetFacsformYear());
  return label.empty() ? "NOTES FOR FORM" : "NOTES FOR BOX " + std::string(label);
}

}  // namespace

void write_printed_note(const NoteSource& source, const Boxes& boxes, int entry, std::string_view text) {
  WriteBoxNote(text, printed_type(source.type), source.first, source.second, entry, boxes.page());
}

bool text_or_note(Boxes& boxes, int entry, std::string_view text, const NoteSource& source, std::string_view note,
                  std::string_view instead) {
  if (boxes.try_text(entry, text)) return true;
  boxes.clear(entry);
  boxes.text(entry, instead);
  write_printed_note(source, boxes, entry, note);
  return false;
}

std::vector<std::string> information_lines(std::vector<std::string> lines, std::initializer_list<NoteSource> sources) {
  const auto add = [&lines](const BoxNoteLine& note) {
    if (note.first_of_box) {
      drop_empty_end(lines);
      if (!lines.empty()) lines.emplace_back();
      lines.push_back(heading_of(note));
    }
    lines.push_back(note.text);
    return true;
  };
  for (const NoteSource& source : sources) {
    read_box_notes(source.type, source.first, source.second, add);
    read_box_notes(printed_type(source.type), source.first, source.second, add);
  }
  drop_empty_end(lines);
  return lines;
}

void put_information(Boxes& boxes, int entry, std::vector<std::string> lines, std::string_view sheet_title) {
  if (!boxes.try_lines(entry, lines)) boxes.refer_to_sheet(entry, sheet_title, std::move(lines));
}

}  // namespace quay::forms
