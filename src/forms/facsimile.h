#pragma once

#include "session/return_print.h"

namespace quay {

// Prints the selected sections of the current client's return of a year until 2007, with their continuation sheets, as
// one report: asks for the options and the output, and notes the print in the client's progress record. The year has
// been computed (PrepareReturnPrint) and the form year chosen. A return that can't be printed whole isn't printed at
// all, and the user is told.
void PrintFacsimileReturn(ReturnPrintSelection& selection);

}  // namespace quay
