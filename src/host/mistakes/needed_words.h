#pragma once

#include <string>
#include <vector>

#include "host/reading/json_text.h"
#include "host/words/word_table.h"

namespace quay {

bool is_needed(const Word& word, const JsonValue& entry, int tax_year);

// The least that an entry says, such as { "payer": "...", "gross": 500 }, for one who only typed 500 in its place.
// Where the table tells what that amount is, the example doesn't show it, and that follows.
std::string example_of_entry(const Word& part, const JsonValue& typed, int tax_year);

// Throws ClientFileError when the entry lacks a word. `advice` tells of each unknown word in it what was probably
// meant, if anything: what seems to be lacking may stand there under a wrong name.
void require_needed_words(const Word& part, const JsonValue& entry, int tax_year,
                          const std::vector<std::string>& advice);

}  // namespace quay
