#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// Taxable amounts from share schemes and options, of all employments.
namespace quay::share_schemes_page {

inline constexpr ReturnRecordType kRecord{3};
inline constexpr auto& layout = fac_layout_32010_906;

inline constexpr MoneyField kTaxableAmount{32165};
inline constexpr MoneyField kTaxPaid{32215};  // on the grant of options

}  // namespace quay::share_schemes_page
