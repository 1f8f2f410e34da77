#pragma once

#include "records/clients.h"
#include "trading/averaging/averaging_calc.h"

namespace quay {

// Averaging and the practice's records. What the earlier years bring forward is in place before any of this.

// The client's trades with the claims of the year, and their earlier years as far as those reach. A caller who may
// change the claims asks for `least_period` years.
PersonalTax::FarmersAveragingCalc read_averaging_claims(const PMCO_INT_REF& client, int tax_year, int least_period = 1);

// For any trade, also one whose adjustment was entered.
bool has_averaging_claim(const PMCO_INT_REF& client, int tax_year);

// For the run of the year. A claim that is refused leaves an adjustment of nothing.
void StoreAveragingAdjustments(const PMCO_INT_REF& client, const PersonalTax::FarmersAveragingCalc& calc);
// Nothing, unless the tax of every averaged year is known.
void StoreTaxOverpayment(const PMCO_INT_REF& client, const PersonalTax::FarmersAveragingCalc& calc);

}  // namespace quay
