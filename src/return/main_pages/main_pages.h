#pragma once

#include "return/entry_store.h"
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

// Parts of SA100.
void fill_new_address(PersonalTaxReturn& filler);
void fill_repayment(PersonalTaxReturn& filler);
// Three lines, a short one and the postcode. Further lines are left out, from the middle.
void fill_address(const PersonalTaxReturn& filler, const EntryGroup& boxes, std::vector<std::string> lines,
                  const std::string& postcode);

inline constexpr std::size_t kLengthOfNames = 28;  // in most boxes

}  // namespace quay
