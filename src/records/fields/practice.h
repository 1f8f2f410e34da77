#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// How the practice wants its reports. Among its options: key {kKind, 0}.
namespace quay::practice_report_options {

inline constexpr int kKind = 19;
inline constexpr auto& layout = fac_layout_154_14;

inline constexpr AnswerField kFooterHasTime{154};

}  // namespace quay::practice_report_options
