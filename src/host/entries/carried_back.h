#pragma once

#include "host/reading/json_text.h"
#include "records/clients.h"

namespace quay {

// The entries of a year in the practice whose relief counts in the year before, as a client file would say them.
JsonValue carried_back_in_practice(const PMCO_INT_REF& client, int tax_year);

}  // namespace quay
