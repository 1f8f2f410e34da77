#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// A property abroad that is let, or several of one kind.
namespace quay::foreign_property {

inline constexpr YearRecordType kRecord{73};
inline constexpr auto& layout = fac_layout_5800_361;

inline constexpr TextField kAddress{5800};
inline constexpr TextField kSecondLine{5801};
inline constexpr TextField kThirdLine{5802};
inline constexpr TextField kTown{5803};
inline constexpr TextField kPostcode{5804};
inline constexpr TextField kCountryUntil2007{5805};
inline constexpr MoneyField kLossBroughtForward{5813};  // until 2005
inline constexpr AnswerField kClaimsWearAndTear{5815};
inline constexpr AnswerField kClaimsForeignTaxRelief{5816};
inline constexpr TextField kCountryCode{5818};  // from 2008
inline constexpr AnswerField kIsHolidayLetting{5820};
inline constexpr AnswerField kLetJointly{5821};
inline constexpr AnswerField kIncomeCeased{5822};
inline constexpr AnswerField kElectsPeriodOfGrace{5823};
inline constexpr AnswerField kTraditionalAccounting{5825};
inline constexpr NumberField kNumberOfProperties{5826};

}  // namespace quay::foreign_property

namespace quay::foreign_property_income {

inline constexpr YearRecordType kRecord{74};
inline constexpr auto& layout = fac_layout_5850_150;

inline constexpr MoneyField kRent{5852};
inline constexpr MoneyField kUkTax{5853};
inline constexpr MoneyField kForeignTax{5854};
inline constexpr MoneyField kBalancingCharges{5856};
inline constexpr MoneyField kOtherIncome{5857};
inline constexpr MoneyField kPrivateUse{5858};

}  // namespace quay::foreign_property_income

namespace quay::foreign_property_expense {

inline constexpr YearRecordType kRecord{75};
inline constexpr auto& layout = fac_layout_5860_237;

inline constexpr MoneyField kAmount{5862};
inline constexpr NumberField kCategory{5864};  // a PropertyExpense of rules/property.h
inline constexpr AnswerField kEnhancedAllowance{5865};

}  // namespace quay::foreign_property_expense

// A lease of property abroad for which the client had a premium.
namespace quay::foreign_lease {

inline constexpr YearRecordType kRecord{76};
inline constexpr auto& layout = fac_layout_6250_280;

inline constexpr TextField kCountryUntil2007{6255};
inline constexpr TextField kCountry{6264};
inline constexpr NumberField kYears{6259};
inline constexpr MoneyField kPremium{6260};
inline constexpr MoneyField kForeignTax{6261};
inline constexpr MoneyField kUkTax{6262};
inline constexpr AnswerField kClaimsForeignTaxRelief{6263};

}  // namespace quay::foreign_lease
