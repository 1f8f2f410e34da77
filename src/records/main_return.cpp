#include "records/main_return.h"

#include <optional>
#include <stdexcept>

#include "records/fields/planner.h"
#include "records/layouts.h"

namespace quay {
namespace {

std::optional<MainReturnAreas> areas;

}  // namespace

void AllocMainReturnAreas() {
  areas = MainReturnAreas{empty_main_return(), Record(planner_page::layout()), Record(casual_earnings_page::layout()),
                          Record(savings_deduction_page::layout())};
}

void FreeMainReturnAreas() {
  areas.reset();
}

MainReturnAreas& main_return_areas() {
  if (!areas) throw std::logic_error("the main-return areas are used outside a run");
  return *areas;
}

Record empty_main_return() {
  return Record({&fac_layout_30010_47(), &fac_layout_30100_331(), &fac_layout_30200_183(), &fac_layout_30300_133(),
                 &fac_layout_30400_82(), &fac_layout_30500_261(), &fac_layout_30600_316()});
}

}  // namespace quay
