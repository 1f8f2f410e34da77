#pragma once

#include <string>
#include <vector>

#include "host/json_text.h"

namespace quay {

// Where the records keep a thing otherwise than a client file says it, the file is restated before it is stored:
//
// - Relief that is carried back counts only through an entry of the year before. That is made here, unless the year
//   has it already.
// - Maintenance has one payment a year, the sum of all.
//
// `years` is that part of the file. What isn't well formed stays as it is, for the import to refuse. Answers what the
// user must be told.
std::vector<std::string> restate_entries(JsonValue& years);

}  // namespace quay
