#pragma once

#include <string_view>
#include <vector>

#include "run/run_steps.h"
#include "taxdata/tax_computation.h"

namespace quay {

// The last step of every pass: the tax itself, from the online calculation or from the year's computation file. Without
// a computation file it only closes the tracker's pass.
void ComputeTaxFigure(ComputationRun& run);

// Foreign tax that is credited against gains belongs on the foreign pages, whatever income there is. Where the boxes
// are to know of these pages, that is said before they run, but after the limit on the credits, which may leave none.
void mark_foreign_pages_of_gains();

// What the client was charged on pension savings, as the computation file reads it.
void load_pension_charges(const PMCO_INT_REF& client, int tax_year);

// Of the last run, in the order of its computation file.
std::vector<TaxBox>& computed_boxes();
const TaxBox* computed_box(std::string_view name);  // null where the year's rules have none, or didn't run

}  // namespace quay
