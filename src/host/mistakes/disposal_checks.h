#pragma once

#include "host/mistakes/file_mistakes.h"
#include "host/reading/json_text.h"
#include "records/clients.h"

namespace quay {

// Notes what was stored of `year` as a disposal or a claim on losses and can't be one.
void check_disposals(const JsonValue& year, const PMCO_INT_REF& client, int tax_year, FileMistakes& mistakes);

}  // namespace quay
