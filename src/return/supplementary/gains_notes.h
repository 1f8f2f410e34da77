#pragma once

#include <string>

#include "return/pages.h"

namespace quay {

// For the last box of the capital gains pages: the client's own note, and what HMRC asks to be told there. HMRC takes
// no such pages without a word, so the disposals are listed where the client has no note.
std::string GetCGTAddInfo(const PersonalTaxReturn& filler);

void warn_of_disposals_without_proceeds(const PersonalTaxReturn& filler);

}  // namespace quay
