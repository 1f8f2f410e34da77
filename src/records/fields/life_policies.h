#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// A life policy whose gain is to be worked out.
namespace quay::life_policy {

inline constexpr YearRecordType kRecord{61};

inline constexpr TextField kCompany{3000};
inline constexpr TextField kPolicyNumber{3001};
inline constexpr DateField kTakenOut{3002};
inline constexpr MoneyField kPremiums{3003};
inline constexpr DateField kFinalEvent{3004};
inline constexpr MoneyField kProceeds{3005};
inline constexpr AnswerField kHasNotionalTax{3007};  // unless 'N'
inline constexpr MoneyField kDeficiency{3008};

}  // namespace quay::life_policy

// A part surrender. Key {client, type, policy, 0, date}.
namespace quay::policy_withdrawal {

inline constexpr BusinessRecordType kRecord{200};
inline constexpr auto& layout = fac_layout_2000_10;

inline constexpr MoneyField kAmount{2000};

}  // namespace quay::policy_withdrawal

// A gain as the insurer's certificate gives it.
namespace quay::policy_certificate {

inline constexpr YearRecordType kRecord{91};

inline constexpr TextField kCompany{7200};
inline constexpr TextField kPolicyNumber{7201};
inline constexpr MoneyField kGain{7202};
inline constexpr NumberField kYears{7203};
inline constexpr AnswerField kHasNotionalTax{7204};  // unless 'N'
inline constexpr MoneyField kDeficiency{7205};
inline constexpr MoneyField kTrusteesTax{7208};
inline constexpr NumberField kFurtherNumber{7209};

}  // namespace quay::policy_certificate

// A life policy of a savings account that became void.
namespace quay::void_isa_policy {

inline constexpr YearRecordType kRecord{97};
inline constexpr auto& layout = fac_layout_8600_77;

inline constexpr TextField kCompany{8600};
inline constexpr MoneyField kGain{8601};
inline constexpr NumberField kYears{8602};
inline constexpr MoneyField kDeficiency{8603};

}  // namespace quay::void_isa_policy

// A refund of surplus voluntary contributions.
namespace quay::pension_refund {

inline constexpr YearRecordType kRecord{51};
inline constexpr auto& layout = fac_layout_2000_32;

inline constexpr MoneyField kGross{2001};

}  // namespace quay::pension_refund
