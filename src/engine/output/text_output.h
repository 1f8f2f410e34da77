#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/output/box_output.h"
#include "platform/report/report_writer.h"

namespace quay {

// Texts of several lines: into a box, into the document that is filed or, when the place has no boxes, onto the open
// report. A line that begins with the name of a layout ("%TRC first<tab>second") has its parts in columns.
//
// A line's answer is that of the box writer, or 1 on the report.

// Answers for the last line.
int Text2Output(std::string_view text, const BoxPlace& place);
// 1 when a line failed, else 0.
int Lines2Output(const std::array<std::string, 10>& lines, const BoxPlace& place);

// Prints a section's header, unless the last header was the same.
int PrintHeaderText(std::string_view header, const BoxPlace& place);
void ResetHeaderText();

// Takes the marker off a line that has one.
std::optional<std::span<const RP_COLUMN>> FindTabbedLayout(std::string_view& line);
int PrintTabbedSheet(std::string_view line, std::span<const RP_COLUMN> columns);
// As plain text, with the columns as far apart as `width` allows. What is too long for its column goes on below it.
int PrintTabbedNonSheet(std::string_view line, std::span<const RP_COLUMN> columns, int width, const BoxPlace& place);

}  // namespace quay
