#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// Income from trusts and estates: each kind before tax, and the tax on it.
namespace quay::trusts_page {

inline constexpr ReturnRecordType kRecord{8};
inline constexpr auto& layout = fac_layout_37010_461;

// Trusts
inline constexpr MoneyField kDiscretionary{37035};
inline constexpr MoneyField kDiscretionaryTax{37030};
inline constexpr MoneyField kNonSavings{37020};
inline constexpr MoneyField kNonSavingsTax{37015};
inline constexpr MoneyField kSavings{37065};
inline constexpr MoneyField kSavingsTax{37060};
inline constexpr MoneyField kDividends{37080};

// Estates
inline constexpr MoneyField kEstateNonSavings{37095};
inline constexpr MoneyField kEstateNonSavingsTax{37090};
inline constexpr MoneyField kEstateSavings{37125};
inline constexpr MoneyField kEstateSavingsTax{37120};
inline constexpr MoneyField kEstateDividends{37140};
inline constexpr MoneyField kEstateDividendsTax{37135};
inline constexpr MoneyField kEstateForeignTax{37205};

// Estates, with tax that isn't repaid
inline constexpr MoneyField kNonRepayableBasicRate{37170};
inline constexpr MoneyField kNonRepayableLowerRate{37185};
inline constexpr MoneyField kNonRepayableLowerRateTo1999{37155};
inline constexpr MoneyField kNonPayableDividendRate{37200};
inline constexpr MoneyField kNonRepayableBasicRateTax{37165};
inline constexpr MoneyField kNonRepayableLowerRateTaxTo1999{37150};

// Until 1999 savings and dividends are one kind
inline constexpr MoneyField kSavingsTo1999{37050};
inline constexpr MoneyField kSavingsTaxTo1999{37045};
inline constexpr MoneyField kEstateSavingsTo1999{37110};
inline constexpr MoneyField kEstateSavingsTaxTo1999{37105};

}  // namespace quay::trusts_page
