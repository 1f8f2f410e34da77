#pragma once

#include "prepare/foreign/foreign_income.h"

namespace quay {

// Income that reaches the client through a fund, trust or company abroad, or is taxed as if it did.
bool PrepareForeignOtherAmounts(ForeignIncome& income);  // offshore funds and trusts, in one sum until 2025
bool PrepareForeignEntityIncome(ForeignIncome& income);
bool PrepareForeignEntityIncome2026(ForeignIncome& income);

// Their residential finance costs that earlier years left unused.
bool ReadForeignPropertyTransferOfAssetsBfwd(ForeignIncome& income);
bool ReadForeignPropertyNonResTrustBfwd(ForeignIncome& income);

}  // namespace quay
