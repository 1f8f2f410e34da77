#pragma once

#include "host/mistakes/file_mistakes.h"

namespace quay {

inline constexpr const char* kCertifiedLists[] = {"discretionary_trusts", "trust_income", "estate_income"};

// Some certificates tell another amount than the practice's records keep. What the file says by them is restated:
//
// - the income of trusts and estates after tax, "net", as "gross"
// - pension contributions with the relief that the scheme claims, "gross", as "paid"
// - the gain on a policy of several people, or what it is worked out from, with the client's "share", as the client's
// own
void restate_certificates(JsonValue& file, FileMistakes& mistakes);

}  // namespace quay
