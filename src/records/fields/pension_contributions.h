#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// Paid after basic-rate tax; so are the amounts that count in other years.
namespace quay::personal_pension {

inline constexpr YearRecordType kRecord{30014};
inline constexpr auto& layout = fac_layout_4702_121;

inline constexpr MoneyField kPaid{4710};
inline constexpr MoneyField kUsedEarlier{4718};     // in the year before
inline constexpr MoneyField kCarriedBack{4719};     // until 2001
inline constexpr MoneyField kBroughtBack{4720};     // from the year after
inline constexpr AnswerField kIsRegular{4722};      // 'N': a single payment
inline constexpr MoneyField kPaidOutsideUk{4721};   // in full
inline constexpr MoneyField kPaidByEmployer{4712};  // only for the check against earnings

}  // namespace quay::personal_pension

// Paid in full, until 2001.
namespace quay::self_employed_pension {

inline constexpr YearRecordType kRecord{30015};
inline constexpr auto& layout = fac_layout_5202_99;

inline constexpr MoneyField kPaid{5210};
inline constexpr MoneyField kUsedEarlier{5218};
inline constexpr MoneyField kCarriedBack{5219};
inline constexpr MoneyField kBroughtBack{5220};

}  // namespace quay::self_employed_pension

// Paid in full.
namespace quay::retirement_annuity {

inline constexpr YearRecordType kRecord{30016};
inline constexpr auto& layout = fac_layout_4902_99;

inline constexpr MoneyField kPaid{4910};
inline constexpr MoneyField kUsedEarlier{4916};
inline constexpr MoneyField kCarriedBack{4917};
inline constexpr MoneyField kBroughtBack{4918};

}  // namespace quay::retirement_annuity

// Free-standing, paid after basic-rate tax.
namespace quay::voluntary_contribution {

inline constexpr YearRecordType kRecord{30017};
inline constexpr auto& layout = fac_layout_5002_59;

inline constexpr MoneyField kPaid{5010};

}  // namespace quay::voluntary_contribution

// Where the employer didn't take it off the pay.
namespace quay::employers_scheme_contribution {

inline constexpr YearRecordType kRecord{30019};
inline constexpr auto& layout = fac_layout_7380_59;

inline constexpr MoneyField kPaid{7381};

}  // namespace quay::employers_scheme_contribution

// The most that the client's earnings allow. One a year. Empty is no limit; a limit of nothing has the marker 'N'.
namespace quay::contribution_limits {

inline constexpr YearRecordType kRecord{10038};
inline constexpr auto& layout = fac_layout_8550_56;

inline constexpr AnswerField kIsShared{8550};  // says which of the two sets holds
inline constexpr MoneyField kRetirementAnnuitiesWhenShared{8561};
inline constexpr MoneyField kSharedByPersonalPensions{8560};

inline constexpr MoneyField kRetirementAnnuities{8572};
inline constexpr MoneyField kSelfEmployedPensions{8571};
inline constexpr MoneyField kPersonalPensions{8570};

}  // namespace quay::contribution_limits
