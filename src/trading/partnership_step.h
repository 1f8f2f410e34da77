#pragma once

#include "trading/trades.h"

namespace quay {

// The run's step for the client's partnerships: leaves their pages and notes in the return data, and their totals for
// the tax rules. A partnership whose accounts don't cover the basis period is left out, with a warning.
void ComputePartnershipIncome(const PMCO_INT_REF& client, int tax_year, const PersonalTax::Adjustments* adjustments);

}  // namespace quay
