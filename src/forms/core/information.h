#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "forms/core/form.h"

// The box for additional information that ends most sections: what the client has to say, then the notes on boxes.
namespace quay::forms {

// Whose notes: a section's NoteType, and the employment, business or partnership.
struct NoteSource {
  NoteType type;
  std::int32_t first = 0, second = 0;
};

// A note that is written while printing, and gone with the next print.
void write_printed_note(const NoteSource& source, const Boxes& boxes, int entry, std::string_view text);
// Writes the text into its box. Where it doesn't fit, the box says `instead` and the note is written. True if it fits.
bool text_or_note(Boxes& boxes, int entry, std::string_view text, const NoteSource& source, std::string_view note,
                  std::string_view instead = "See additional info.");

// The lines without empty ones at their end, then the run's notes and the print's, each box's under a heading.
std::vector<std::string> information_lines(std::vector<std::string> own_lines,
                                           std::initializer_list<NoteSource> sources);

// Writes the lines behind what the box holds. When they don't fit they all go to a sheet, which the box then names.
void put_information(Boxes& boxes, int entry, std::vector<std::string> lines, std::string_view sheet_title);

}  // namespace quay::forms
