#pragma once

#include "return/pages.h"
#include "trading/partnership_year.h"

namespace quay {

// The share of a firm's untaxed and taxed income, on the full partnership page that was opened last.
void write_partners_other_income(PersonalTaxReturn& filler, const PartnershipYear& year);

}  // namespace quay
