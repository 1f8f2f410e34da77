#pragma once

#include <string>
#include <vector>

#include "host/entries/entry_records.h"
#include "host/reading/json_text.h"

namespace quay {

// All warnings of an import, in the order in which they are told. For a file that is stored; `typed` is the same as it
// was before the import restated some entries.
std::vector<std::string> warnings_of_import(const ClientImport& import, const JsonValue& file, const JsonValue& typed);

}  // namespace quay
