#include "engine/output/sheet_heading.h"

#include "engine/engine_state.h"

namespace quay {

void SetSheetHeadingPrinter(SheetHeading print) {
  if (print == engine_state().sheet_heading) return;
  engine_state().sheet_heading = print;
  repeat_sheet_heading();
}

void repeat_sheet_heading() {
  if (engine_state().sheet_heading) engine_state().sheet_heading();
}

void CountPagesAdded(int count) {
  if (current_client().tax_year >= 2001) engine_state().pages_added += count;
}

}  // namespace quay
