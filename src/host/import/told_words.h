#pragma once

#include "host/entries/entry_records.h"
#include "host/reading/json_text.h"

namespace quay {

// Keeps what a client file says beside the records that it has filled, as they hold it and as it was `typed`. What the
// practice had until then goes into the import's `typed_before`. Where the file changes a year that a print has entered
// in the client's tax account, it notes that for the years to come and in the import's `changed_prints`.
void keep_told_words(ClientImport& import, const JsonValue& file, const JsonValue& typed);

}  // namespace quay
