#pragma once

#include "host/mistakes/file_mistakes.h"

namespace quay {

inline constexpr const char* kCertifiedLists[] = {"discretionary_trusts", "trust_income", "estate_income"};

// The certificates of trusts and estates tell the income after tax and the tax on it; the practice's records keep the
// income before tax. What the file's years say as "net" is restated as "gross".
void restate_net_income(JsonValue& file, FileMistakes& mistakes);

}  // namespace quay
