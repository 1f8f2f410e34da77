#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// A partner's share of a partnership's income. Keyed by business and involvement.
namespace quay::partnership_page {

inline constexpr ReturnRecordType kRecord{5};
inline constexpr auto& layout = fac_layout_33500_1102;

inline constexpr DateField kJoined{33504};
inline constexpr DateField kLeft{33505};

// The trade
inline constexpr RealField kOverlapReliefUsed{33511};
inline constexpr MoneyField kLoss{33514};
inline constexpr MoneyField kLossAgainstIncome{33518};
inline constexpr MoneyField kLossBroughtForwardUsed{33522};
inline constexpr MoneyField kTaxableProfit{33525};  // after losses brought forward
inline constexpr MoneyField kSupportSchemeGrant{33600};
inline constexpr MoneyField kPremisesRenovationAllowance{33590};

// The change to the tax year, as in trade_figures
inline constexpr MoneyField kTransitionPartProfit{33606};
inline constexpr MoneyField kOverlapAgainstTransitionPart{33607};
inline constexpr MoneyField kTransitionProfit{33608};
inline constexpr MoneyField kTransitionProfitOf2024{33610};
inline constexpr MoneyField kLossAgainstTransitionProfit{33611};

// Untaxed savings
inline constexpr MoneyField kUkSavings{33528};
inline constexpr MoneyField kForeignSavings{33532};
inline constexpr RealField kOverlapReliefOnUkSavings{33615};
inline constexpr RealField kOverlapReliefOnForeignSavings{33616};

// Other untaxed income
inline constexpr MoneyField kOtherUkLossBroughtForward{33535};
inline constexpr MoneyField kOtherUkLossCarriedForward{33536};
inline constexpr MoneyField kOtherForeignLossBroughtForward{33541};
inline constexpr MoneyField kOtherForeignLossCarriedForward{33542};
inline constexpr MoneyField kForeignFinanceCosts{33592};  // of residential property, like all finance costs here
inline constexpr MoneyField kForeignFinanceCostsBroughtForward{33598};
inline constexpr MoneyField kForeignFinanceCostsAllowed{33593};

// UK property
inline constexpr MoneyField kPropertyProfitOrLoss{33548};
inline constexpr MoneyField kPropertyBasisAdjustment{33549};
inline constexpr MoneyField kPropertyLossBroughtForward{33550};
inline constexpr MoneyField kPropertyLossAgainstIncome{33585};
inline constexpr MoneyField kPropertyFinanceCosts{33594};
inline constexpr MoneyField kPropertyFinanceCostsBroughtForward{33597};
inline constexpr MoneyField kPropertyFinanceCostsAllowed{33595};
inline constexpr MoneyField kHolidayLettingsLossAgainstIncome{33554};

// Taxed income, and the total
inline constexpr MoneyField kDividends{33583};
inline constexpr MoneyField kForeignTaxOffDividends{33584};
inline constexpr MoneyField kTaxedSavings{33561};
// The trade's taxable profit, and all that is neither savings nor dividends.
inline constexpr MoneyField kNonSavingsIncome{33564};

// Tax
inline constexpr MoneyField kIncomeTaxDeducted{33565};
inline constexpr MoneyField kSubcontractorDeductions{33566};
inline constexpr MoneyField kDividendTaxCredits{33567};
inline constexpr MoneyField kAllTaxDeducted{33568};  // with those three
inline constexpr MoneyField kNotionalTax{33569};
inline constexpr MoneyField kTaxOf1997Box74{33570};
inline constexpr MoneyField kTaxOf1997Box75{33571};

}  // namespace quay::partnership_page
