#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// What the client's year says about foreign income as a whole. One a year.
namespace quay::foreign_details {

inline constexpr YearRecordType kRecord{101};
inline constexpr auto& layout = fac_layout_8800_786;

inline constexpr AnswerField kQuestion6_1{8810};
inline constexpr AnswerField kClaimsForeignTaxRelief{8812};
// The foreign pages are wanted even for amounts that could stand on the main return.
inline constexpr AnswerField kWantsPagesForDividends{8816};
inline constexpr AnswerField kWantsPagesForInterest{8817};

}  // namespace quay::foreign_details

// A foreign life policy.
namespace quay::foreign_policy {

inline constexpr YearRecordType kRecord{87};
inline constexpr auto& layout = fac_layout_7000_146;

inline constexpr TextField kCompany{7000};
inline constexpr TextField kPolicy{7001};
inline constexpr NumberField kYears{7002};

}  // namespace quay::foreign_policy

namespace quay::foreign_policy_gain {

inline constexpr YearRecordType kRecord{88};
inline constexpr auto& layout = fac_layout_7050_24;

inline constexpr MoneyField kGain{7051};
inline constexpr AnswerField kHasNotionalTax{7052};

}  // namespace quay::foreign_policy_gain

// The totals of the foreign pages, key {client, type}. Income is the amount chargeable.
namespace quay::foreign_page {

inline constexpr ReturnRecordType kRecord{7};
inline constexpr auto& layout = fac_layout_35000_207;

inline constexpr MoneyField kInterest{35005};
inline constexpr MoneyField kUkTaxOnInterest{35000};
inline constexpr MoneyField kDividends{35006};
inline constexpr MoneyField kUkTaxOnDividends{35001};
inline constexpr MoneyField kOtherIncome{35015};  // pensions, benefits, property
inline constexpr MoneyField kUkTaxOnOtherIncome{35010};
inline constexpr MoneyField kEntityDividends{35016};  // received by a trust or company abroad
inline constexpr MoneyField kUkTaxOnEntityDividends{35011};
inline constexpr MoneyField kOverseasTrustBenefits{35020};
inline constexpr MoneyField kPolicyGains{35035};
inline constexpr MoneyField kPolicyNotionalTax{35030};
inline constexpr MoneyField kForeignTaxRelief{35040};
inline constexpr MoneyField kForeignTaxReliefOnGains{35045};
inline constexpr AnswerField kMayUseRemittanceBasis{35050};
// What may stand on the main return while it is small.
inline constexpr MoneyField kDividendsForMainReturn{35051};
inline constexpr MoneyField kInterestForMainReturn{35052};

}  // namespace quay::foreign_page
