#pragma once

#include "host/mistakes/file_mistakes.h"

namespace quay {

// Notes accounts whose words contradict each other. For the file's "client", once its words have been checked.
void check_trade_accounts(const JsonValue& client, FileMistakes& mistakes);

}  // namespace quay
