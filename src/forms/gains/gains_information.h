#pragma once

#include <string>
#include <vector>

#include "forms/core/information.h"
#include "forms/core/return_print.h"

// What the capital gains pages say in words.
namespace quay::forms::gains {

using Lines = std::vector<std::string>;

// With an empty line before it, and its heading if it has one. Nothing of an empty paragraph.
void add_paragraph(Lines& lines, const Lines& paragraph, const std::string& heading = {});

Lines notes_of_year();    // the user's
Lines trusts_of_gains();  // none without attributed gains

// Adds the notes on boxes, and prints the page as often as the lines need, but at least once.
void print_information(ReturnPrint& print, int page, ReturnPage boxes, Lines lines);

}  // namespace quay::forms::gains
