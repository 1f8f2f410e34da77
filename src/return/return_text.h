#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quay {

// The characters that a return may hold. Whatever else a text has is left out.

// Letters, digits, a few accents and marks, and line feeds. ':' becomes '-', ';' becomes ',', and from 2010 the pound
// sign "GBP". Doing it twice changes nothing.
std::string internet_text(std::string_view text, int tax_year);
// What it leaves out of a name in another alphabet: "Анна" of "Анна Smith".
std::string letters_left_out(std::string_view text);
// All that can be printed, and white space.
std::string paper_text(std::string_view text);
// HMRC's schema is stricter than internet_text: one line, no accents, no blanks at the ends.
std::string document_text(std::string_view text);

std::string without_accents(std::string_view text);  // "Zoe" of "Zoë"

std::string one_text(const std::vector<std::string>& lines);  // with line feeds between them

// An amount within a note: "2,500,000", "12,345.60".
std::string plain_amount(double amount);

}  // namespace quay
