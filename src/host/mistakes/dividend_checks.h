#pragma once

#include "host/mistakes/file_mistakes.h"

namespace quay {

// Notes dividends of the client's own company that are only told for the return, so that nothing would tax them.
void check_company_dividends(const JsonValue& year, FileMistakes& mistakes);

}  // namespace quay
