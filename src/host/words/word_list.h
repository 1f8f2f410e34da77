#pragma once

#include <string>

#include "host/words/word_table.h"

namespace quay {

// docs/client-files.md: every word of client files, by subject, and those of bygone years at the end.
std::string list_of_words();

// As the page tells of a word.
std::string what_is_said(const Word& word);  // "amount"
std::string years_of(const Word& word);      // " From tax year 2018."
bool is_of_bygone_years(const Word& word);

}  // namespace quay
