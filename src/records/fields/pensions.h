#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

namespace quay::state_pension {

inline constexpr YearRecordType kRecord{68};
inline constexpr auto& layout = fac_layout_5350_229;

inline constexpr MoneyField kAmount{5356};
inline constexpr MoneyField kLumpSum{5362};
inline constexpr MoneyField kTaxOnLumpSum{5363};
inline constexpr DateField kDate{5353};

}  // namespace quay::state_pension

namespace quay::state_benefit {

inline constexpr YearRecordType kRecord{12};
inline constexpr auto& layout = fac_layout_500_261;

inline constexpr NumberField kKind{504};
inline constexpr MoneyField kAmount{505};
inline constexpr MoneyField kTax{509};  // of incapacity benefit, and of employment and support allowance

enum Kind {
  kWidowedParentsAllowance = 1,
  kBereavementAllowance = 2,
  kIndustrialDeathBenefit = 3,
  kStatutoryPay = 4,
  kCarersAllowance = 5,
  kFurtherStatePension = 6,
  kIncapacityBenefit = 7,
  kOtherStatutoryPay = 8,
  kSupportAllowance = 9
};

}  // namespace quay::state_benefit

namespace quay::jobseekers_allowance {

inline constexpr YearRecordType kRecord{69};
inline constexpr auto& layout = fac_layout_5400_441;

inline constexpr MoneyField kAmount{5403};

}  // namespace quay::jobseekers_allowance

namespace quay::other_pension {

inline constexpr YearRecordType kRecord{14};
inline constexpr auto& layout = fac_layout_557_87;

inline constexpr NumberField kPayer{600};  // the number of its OtherPensionPayerData
inline constexpr TextField kPayersName{601};
inline constexpr MoneyField kGross{602};
inline constexpr MoneyField kTax{603};
inline constexpr NumberField kKind{604};
inline constexpr DateField kDate{605};
inline constexpr AnswerField kIsDeduction{610};  // until 1997: the amount is one to deduct from pensions

inline constexpr int kTaxedInFull = 1;  // of any other kind a tenth was free of tax

}  // namespace quay::other_pension
