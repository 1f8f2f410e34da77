#pragma once

#include "return/pages.h"

// The supplementary pages. Each takes its figures from the last run, and is filled only for a client who needs it.

namespace quay {

void FillSA103F(PersonalTaxReturn& filler);  // self-employment
void FillSA103S(PersonalTaxReturn& filler);  // the same, short
void FillSA103L(PersonalTaxReturn& filler);  // Lloyd's
void FillSA104F(PersonalTaxReturn& filler);  // partnership
void FillSA104S(PersonalTaxReturn& filler);  // the same, short
void FillSA105(PersonalTaxReturn& filler);   // UK property
void FillSA106(PersonalTaxReturn& filler);   // foreign
void FillSA107(PersonalTaxReturn& filler);   // trusts and estates
void FillSA108(PersonalTaxReturn& filler);   // capital gains

enum class PropertyPlace { kUnitedKingdom, kAbroad };
void add_prepared_by_note(PersonalTaxReturn& filler, PropertyPlace place);

}  // namespace quay
