#pragma once

namespace quay {

// The heading of the table that a sheet is printing. A new one is printed at once, and the same one again isn't; a page
// on which the table goes on has it once more.
using SheetHeading = void (*)();
void SetSheetHeadingPrinter(SheetHeading print);  // null: no table
void repeat_sheet_heading();

void CountPagesAdded(int count);  // to a printed return, from 2001

}  // namespace quay
