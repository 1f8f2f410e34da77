#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// The income of an underwriter at Lloyd's.
namespace quay::lloyds_page {

inline constexpr ReturnRecordType kRecord{15};
inline constexpr auto& layout = fac_layout_49205_1214;

inline constexpr MoneyField kTaxOnUkInterest{49270};
inline constexpr MoneyField kTaxOnEarlierDividends{49365};            // those paid before 6 April 1999; 2000 only
inline constexpr MoneyField kDividends{49370};                        // with their tax credits
inline constexpr MoneyField kDividendsWithNotionalTax{49480};         // stock dividends and the like, gross
inline constexpr MoneyField kEarlierDividendsWithNotionalTax{49485};  // 2000 only
inline constexpr MoneyField kUkTaxOnForeignDividends{49560};
inline constexpr MoneyField kUkTaxOnForeignIncome{49585};  // from 2005 with that on dividends

inline constexpr MoneyField kLossAgainstIncome{49920};
inline constexpr MoneyField kLossBroughtForwardUsed{49940};
inline constexpr MoneyField kTaxableProfit{49950};

}  // namespace quay::lloyds_page
