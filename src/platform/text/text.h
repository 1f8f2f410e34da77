#pragma once

#include <cstdarg>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace quay {

// Text is UTF-8. Widths count bytes unless they say characters, and a cut never splits a character.

[[gnu::format(printf, 1, 2)]] std::string strprintf(const char* format, ...);
std::string vstrprintf(const char* format, std::va_list arguments);

std::string_view cut_text(std::string_view text, std::size_t most_bytes);
std::size_t character_count(std::string_view text);
std::string first_characters(std::string_view text, std::size_t count);

std::string_view strip_tail(std::string_view text);  // without trailing spaces
std::string_view trim(std::string_view text);        // without white space at both ends
bool IsBlank(std::string_view text);                 // empty or spaces only; a tab isn't blank

std::string CollapseSpaces(std::string_view text);         // one space for several
std::string StripSpacesAndHyphens(std::string_view text);  // "AB 12-34" gives "AB1234"
std::string letters_and_digits(std::string_view text);     // in lower case: "4, Mill Lane" gives "4milllane"

std::string upper_case(std::string_view text);  // ASCII letters only
std::string lower_case(std::string_view text);
bool equal_ignoring_case(std::string_view a, std::string_view b);

std::vector<std::string> split(std::string_view text, char separator);  // one part more than there are separators
std::string replace_all(std::string text, std::string_view from, std::string_view to);

}  // namespace quay
