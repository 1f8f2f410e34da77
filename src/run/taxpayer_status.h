#pragma once

#include "records/clients.h"

namespace quay {

// From 2017 a year says whose rates the client pays: Scottish, Welsh, or those of the rest of the UK. One that doesn't
// say is taxed at those of the rest.

// Lets the suite store the status before the run reads it.
void ensure_taxpayer_status(const PMCO_INT_REF& client, int tax_year);
// When the year doesn't say, but an earlier year or the client's address points to other rates.
void warn_of_missing_taxpayer_status(const PMCO_INT_REF& client, int tax_year);
// Only a resident can be a Scottish taxpayer: Scotland Act 1998 s80D.
void warn_of_scottish_status_of_non_resident(const PMCO_INT_REF& client, int tax_year);

}  // namespace quay
