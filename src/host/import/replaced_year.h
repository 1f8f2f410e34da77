#pragma once

#include "records/clients.h"

namespace quay {

// Removes what a practice holds of a client's tax year as its data. What says how far the work has come stays: prints,
// returns, the tax account; and so does what the spouse's file says of the couple.
void remove_year(const PMCO_INT_REF& client, int tax_year);

}  // namespace quay
