#pragma once

#include "records/main_return.h"

namespace quay {

// Interest and other savings income: the first half of question 10 of the main return.
void PrepareBoxes10_1To10_4(MainReturnAreas& areas);  // banks, building societies and the like
void PrepareBoxes10_5To10_7(MainReturnAreas& areas);  // unit trusts
void PrepareNationalSavingsBoxes(MainReturnAreas& areas);
void PrepareBoxes10_12To10_14(MainReturnAreas& areas);  // securities and everything else

}  // namespace quay
