#pragma once

#include <vector>

#include "engine/income/life_policy_gains.h"
#include "engine/output/box_notes.h"
#include "records/main_return.h"

namespace quay {

// Maintenance received, gains on life policies, and refunds of surplus pension contributions: question 12.
void PrepareBoxes12_1To12_3(MainReturnAreas& areas);  // maintenance, until 2000
void PrepareLifePolicyGains(MainReturnAreas& areas);
void PrepareBoxes12_6To12_8(MainReturnAreas& areas);    // policies of a savings account that became void
void PrepareBoxes12_10To12_12(MainReturnAreas& areas);  // refunds

// A box that sums up several policies gets them as notes, a line for each. One policy needs none.
struct PolicyBox {
  int note_type;
  ReturnPage page;
  int box_index;
  bool has_notional_tax;
};
void write_policy_notes(const PolicyBox& box, const std::vector<LifePolicyGainItem>& policies);

}  // namespace quay
