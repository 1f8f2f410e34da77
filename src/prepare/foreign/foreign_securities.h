#pragma once

#include "prepare/foreign/foreign_income.h"

namespace quay {

// Interest and dividends from abroad.
bool PrepareForeignSecurities(ForeignIncome& income);

}  // namespace quay
