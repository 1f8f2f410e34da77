#pragma once

#include "host/json_text.h"
#include "records/clients.h"

namespace quay {

// Refuses, with its place in `year`, what was stored of it as a disposal or a claim on losses and can't be one.
void check_disposals(const JsonValue& year, const PMCO_INT_REF& client, int tax_year);

}  // namespace quay
