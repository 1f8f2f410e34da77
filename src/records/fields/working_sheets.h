#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// A change to the size of a tax band before 2000. Key: the band's number and a number from 1.
namespace quay::band_adjustment {

inline constexpr ReturnRecordType kRecord{40};
inline constexpr auto& layout = fac_layout_41050_55;

inline constexpr NumberField kBand{41050};
inline constexpr TextField kReason{41051};
inline constexpr MoneyField kAmount{41052};

}  // namespace quay::band_adjustment
