#pragma once

#include "return/tax_return.h"

namespace quay {

using PersonalTax::PersonalTaxReturn;

// Each box holds the figure that the tax was worked out from, so that HMRC comes to the same tax.

void FillSA100(PersonalTaxReturn& filler);
void FillSA100Charity(PersonalTaxReturn& filler);
void FillSA101(PersonalTaxReturn& filler);
void FillSA102(PersonalTaxReturn& filler);
void FillSA102M(PersonalTaxReturn& filler);
void FillSA110(PersonalTaxReturn& filler);
// What the main return says of all the other pages: which there are, and their notes.
void FillAdditionalInformation(PersonalTaxReturn& filler);

inline constexpr std::size_t kLengthOfNames = 28;  // in most boxes

}  // namespace quay
