#pragma once

#include "prepare/foreign/foreign_income.h"

namespace quay {

bool PrepareForeignPensions(ForeignIncome& income);
bool PrepareForeignBenefits(ForeignIncome& income);  // of social security

}  // namespace quay
