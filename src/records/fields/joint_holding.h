#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// Fields of every source that can be held jointly.
namespace quay::joint_holding {

inline constexpr AnswerField kIsJoint{10526};     // without it the whole amount counts
inline constexpr RealField kSharePercent{10528};  // the client's

}  // namespace quay::joint_holding
