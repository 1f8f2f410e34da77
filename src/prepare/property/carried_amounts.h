#pragma once

#include "prepare/brought_forward.h"

namespace quay {

extern const CarriedAmount kUkPropertyLosses;
extern const CarriedAmount kEeaHolidayLettingLosses;
extern const CarriedAmount kUkPropertyFinanceCosts;

// After the run of the current year: of what came forward by itself, when nothing was let in the year before.
void warn_of_amounts_from_before_a_break(const PMCO_INT_REF& client, int tax_year);

}  // namespace quay
