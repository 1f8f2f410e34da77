#pragma once

#include "host/json_text.h"
#include "host/word_table.h"

namespace quay {

// Refuses what an entry of a client file says when it can't be so, by the word table's columns `at_most`, `limit`,
// `not_before`, `for_kinds`, `when` and `form`. The value is known to be of the word's kind. Throws ClientFileError.
void check_sense(const Word& word, const JsonValue& said, const JsonValue& entry, int tax_year);

}  // namespace quay
