#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// The tax of the years before 2000.
namespace quay::tax_due_sheet {

inline constexpr ReturnRecordType kRecord{22};
inline constexpr auto& layout = fac_layout_40150_770;

inline constexpr MoneyField kGainsTax{40272};

}  // namespace quay::tax_due_sheet

// Its bands.
namespace quay::tax_by_bands_sheet {

inline constexpr ReturnRecordType kRecord{23};
inline constexpr auto& layout = fac_layout_40169_54;

inline constexpr MoneyField kPolicyGainSlices{40171};
inline constexpr MoneyField kTopSlicingRelief{40272};

}  // namespace quay::tax_by_bands_sheet
