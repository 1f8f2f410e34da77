#pragma once

#include "host/mistakes/file_mistakes.h"
#include "host/reading/json_text.h"
#include "host/words/word_table.h"

namespace quay {

// Notes when an entry of a client file says what can't be so, by the word table's columns `limit`, `not_before`,
// `for_kinds`, `negative`, `when` and `form`. The value is known to be of the word's kind.
void check_sense(const Word& word, const JsonValue& said, const JsonValue& entry, int tax_year, FileMistakes& mistakes);

// The same by the column `at_most`, for an entry that has no other mistake. Throws ClientFileError.
void check_part_of_whole(const Word& word, const JsonValue& said, const JsonValue& entry);

}  // namespace quay
