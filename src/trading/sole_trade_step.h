#pragma once

#include "trading/trades.h"

namespace quay {

// The run's step for the client's sole trades: works out each one's year and leaves its pages and notes in the return
// data. A trade whose accounts don't cover its basis period is left out, with a warning: missing_facts.h.
void ComputeSoleTradeIncome(const PMCO_INT_REF& client, int tax_year, const PersonalTax::Adjustments* adjustments);

}  // namespace quay
