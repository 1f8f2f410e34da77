#pragma once

#include <functional>
#include <string>
#include <vector>

#include "host/reading/json_text.h"

namespace quay {

// Where the records keep a thing otherwise than a client file says it, the file is restated before it is stored:
//
// - Relief that is carried back counts only through an entry of the year before. That is made here, unless the year
//   has it already. The later year may be one that only the practice holds.
// - Pension payments that an entry brings back become payments of their own, since only what was paid has relief.
// - Maintenance has one payment a year, the sum of all.
// - The day on which private fuel was withdrawn says that there was some.
//
// `years` is that part of the file. What isn't well formed stays as it is, for the import to refuse. Answers what the
// user must be told.
struct StoredYears {  // of the client in the practice as it is; none for a new one
  std::vector<int> held;
  std::function<JsonValue(int tax_year)> carried_back;
};
std::vector<std::string> restate_entries(JsonValue& years, const StoredYears& stored = {});

}  // namespace quay
