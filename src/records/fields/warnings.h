#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// A warning for the user. Key {client, type, number, kinds}.
namespace quay::saved_warning {

inline constexpr ReturnRecordType kRecord{126};
inline constexpr auto& layout = fac_layout_49200_491;

inline constexpr NumberField kCode{49200};
inline constexpr TextField kHeading{49205};
inline constexpr TextField kClientReference{49210};
inline constexpr TextField kClientName{49215};
inline constexpr TextField kText{49220};

}  // namespace quay::saved_warning
