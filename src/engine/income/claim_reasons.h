#pragma once

#include <string>
#include <string_view>

namespace quay {

// Why a client claims to reduce the payments on account. Codes 101 to 110 are the practice's own reasons, ROAC01 to
// ROAC10 under [COMPLIANCE] in TT.INI.
inline constexpr int kUserSpecifiedReason = 4;

// The reason's text: `own_text` for kUserSpecifiedReason, and empty for an unknown code.
std::string PracticeCategoryName(int code, std::string_view own_text = {});

}  // namespace quay
