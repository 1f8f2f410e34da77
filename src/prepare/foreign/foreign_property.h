#pragma once

#include "prepare/foreign/foreign_income.h"

namespace quay {

// Writes what ForeignPropertyTotals works out of lettings and lease premiums abroad.
bool PrepareForeignPropertyData(ForeignIncome& income);

}  // namespace quay
