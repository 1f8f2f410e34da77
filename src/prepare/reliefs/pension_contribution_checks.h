#pragma once

namespace quay {

inline constexpr int kAgeWithoutPensionRelief = 75;  // FA 2004 s188(3)(a)

// Steps near the end of a run: each warns when the contributions look too high for what the client earned, for the
// annual allowance or the client's age. They change no figure. The main-return areas must still be there.
void ValidateRetirementAnnuityPremiums();  // until tax year 2006
void ValidatePersonalPensionContributions();

}  // namespace quay
