#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// A partner's shares, as the partnership's statement gives them. They are keyed like the records of a sole trade, and
// some of those serve a partner too: self_employment.h.

// Of an accounting period

namespace quay::partner_accounts {

inline constexpr BusinessRecordType kRecord{50};
inline constexpr auto& layout = fac_layout_2400_44;

inline constexpr MoneyField kProfit{2400};  // below zero for a loss; before capital allowances
inline constexpr MoneyField kCapitalAllowances{2401};
inline constexpr MoneyField kPremisesRenovationAllowance{2402};  // a part of those
inline constexpr AnswerField kHasDisguisedRemuneration{2403};
inline constexpr MoneyField kSupportSchemeGrant{2405};

}  // namespace quay::partner_accounts

namespace quay::partner_untaxed_income {

inline constexpr BusinessRecordType kRecord{52};
inline constexpr auto& layout = fac_layout_2500_60;

inline constexpr MoneyField kUkSavings{2500};
inline constexpr MoneyField kForeignSavings{2510};
inline constexpr MoneyField kOtherUk{2520};
inline constexpr MoneyField kOtherForeign{2530};
inline constexpr MoneyField kOffshoreFunds{2540};
inline constexpr MoneyField kProperty{2550};

}  // namespace quay::partner_untaxed_income

// Of a tax year

// Under the old rules it has the shares too, in the fields of partner_untaxed_income.
namespace quay::partner_income_year {

inline constexpr BusinessRecordType kRecord{58};
inline constexpr auto& layout = fac_layout_2500_384;

inline constexpr MoneyField kUkSavingsAdjustment{2600};  // each in place of the one that is worked out
inline constexpr MoneyField kForeignSavingsAdjustment{2610};
inline constexpr MoneyField kOtherUkAdjustment{2620};
inline constexpr MoneyField kOtherForeignAdjustment{2630};
inline constexpr MoneyField kOffshoreFundsAdjustment{2640};
inline constexpr MoneyField kPropertyAdjustment{2650};

inline constexpr MoneyField kForeignTaxOffSavings{2611};
inline constexpr MoneyField kForeignTaxOffOtherForeign{2633};
inline constexpr MoneyField kForeignTaxOffOffshoreFunds{2641};

inline constexpr MoneyField kOtherUkLossBroughtForward{2621};
inline constexpr MoneyField kOtherForeignLossBroughtForward{2631};
inline constexpr MoneyField kPropertyLossBroughtForward{2651};
inline constexpr MoneyField kPropertyLossAgainstIncome{2657};

inline constexpr MoneyField kForeignFinanceCosts{2635};
inline constexpr MoneyField kForeignFinanceCostsBroughtForward{2634};
inline constexpr MoneyField kPropertyFinanceCosts{2662};
inline constexpr MoneyField kPropertyFinanceCostsBroughtForward{2661};

inline constexpr MoneyField kHolidayLettingsLoss{2653};
inline constexpr MoneyField kHolidayLettingsLossAgainstIncome{2654};
inline constexpr MoneyField kHolidayLettingsLossCarriedBack{2655};
inline constexpr MoneyField kHolidayLettingsProfit{2658};
inline constexpr MoneyField kHolidayLettingsAdjustment{2659};
inline constexpr MoneyField kPropertyLossAgainstHolidayLettings{2660};

inline constexpr MoneyField kSavingsUnderForeignIncomeClaim{2665};
inline constexpr MoneyField kOtherForeignUnderForeignIncomeClaim{2666};
inline constexpr MoneyField kOffshoreFundsUnderForeignIncomeClaim{2667};

}  // namespace quay::partner_income_year

namespace quay::partner_taxed_income {

inline constexpr BusinessRecordType kRecord{53};
inline constexpr auto& layout = fac_layout_2704_80;

inline constexpr MoneyField kDividends{2704};
inline constexpr MoneyField kForeignTaxOffDividends{2705};
inline constexpr MoneyField kDividendsUnderForeignIncomeClaim{2706};
inline constexpr MoneyField kSavings{2700};
inline constexpr MoneyField kForeignTaxOffSavings{2701};
inline constexpr MoneyField kOther{2702};
inline constexpr MoneyField kForeignTaxOffOther{2703};
inline constexpr MoneyField kOtherUnderForeignIncomeClaim{2707};

}  // namespace quay::partner_taxed_income

namespace quay::partner_tax_deducted {

inline constexpr BusinessRecordType kRecord{54};
inline constexpr auto& layout = fac_layout_2800_50;

inline constexpr MoneyField kIncomeTax{2800};
inline constexpr MoneyField kByContractors{2801};
inline constexpr MoneyField kDividendTaxCredits{2802};
inline constexpr MoneyField kNotionalTax{2803};
inline constexpr MoneyField kOffTradingIncome{2804};

}  // namespace quay::partner_tax_deducted

namespace quay::partner_tax_of_1997 {

inline constexpr BusinessRecordType kRecord{55};
inline constexpr auto& layout = fac_layout_2900_20;

inline constexpr MoneyField kBox74{2900};
inline constexpr MoneyField kBox75{2901};

}  // namespace quay::partner_tax_of_1997

// What the run works out. Key {client, 5, business, involvement, 1 for the full pages or 0 for the short}.
namespace quay::partnership_page {

inline constexpr ReturnRecordType kRecord{5};
inline constexpr auto& layout = fac_layout_33500_1102;

inline constexpr DateField kCommenced{33500};  // the firm
inline constexpr DateField kCeased{33501};
inline constexpr DateField kYearStart{33502};
inline constexpr DateField kYearEnd{33503};
inline constexpr DateField kJoined{33504};
inline constexpr DateField kLeft{33505};
inline constexpr DateField kBasisStart{33506};
inline constexpr DateField kBasisEnd{33507};
inline constexpr NumberField kLastAccounts{33508};  // the number of their period
inline constexpr NumberField kRule{33575};          // a BasisRule
inline constexpr NumberField kYearOfTrade{33601};   // a YearOfTrade

// The trade
// Of the accounts that end in the year, after capital allowances; below zero for a loss.
inline constexpr MoneyField kShare{33513};
inline constexpr MoneyField kBasisAdjustment{33515};  // from there to the basis period, or to its standard part
inline constexpr MoneyField kAveragingAdjustment{33516};
inline constexpr MoneyField kSupportSchemeGrant{33600};
inline constexpr MoneyField kPremisesRenovationAllowance{33590};
inline constexpr AnswerField kHasDisguisedRemuneration{33596};
// With a change of basis, but without anything of a transition part.
inline constexpr MoneyField kAdjustedProfit{33517};
inline constexpr MoneyField kLossBroughtForward{33521};  // 0 in the partner's last year
inline constexpr MoneyField kLossAgainstAveragedYears{33591};
inline constexpr MoneyField kLossBroughtForwardUsed{33522};
inline constexpr MoneyField kProfitAfterLosses{33523};  // and after a loss of the transition part
inline constexpr MoneyField kOtherBusinessIncome{33524};
inline constexpr MoneyField kTaxableProfit{33525};  // those two
inline constexpr MoneyField kProfitUnderForeignIncomeClaim{33617};

inline constexpr MoneyField kLoss{33514};
inline constexpr MoneyField kLossUnderForeignIncomeClaim{33618};
inline constexpr MoneyField kLossAgainstIncome{33518};  // with overlap relief that exceeds all income from the firm
inline constexpr MoneyField kLossCarriedBack{33519};
inline constexpr MoneyField kLossUsedOtherwise{33624};
inline constexpr MoneyField kLossCarriedForward{33520};  // of this year's loss

inline constexpr RealField kOverlapBroughtForward{33578};
inline constexpr RealField kOverlapArising{33509};
inline constexpr NumberField kOverlapDaysArising{33510};
inline constexpr RealField kOverlapReliefUsed{33511};  // with what the untaxed income has no room for
inline constexpr NumberField kOverlapDaysUsed{33512};
inline constexpr RealField kOverlapCarriedForward{33579};

// The change to the tax year, as in trade_figures
inline constexpr NumberField kIsTransition{33602};
inline constexpr NumberField kTransitionPartDays{33604};
inline constexpr MoneyField kTransitionPartProfit{33606};
inline constexpr MoneyField kOverlapAgainstTransitionPart{33607};
inline constexpr MoneyField kTransitionPartAfterOverlap{33609};
inline constexpr MoneyField kTransitionProfit{33608};
inline constexpr MoneyField kTransitionProfitOf2024{33610};
inline constexpr MoneyField kLossAgainstTransitionProfit{33611};
inline constexpr MoneyField kProfitOfTransitionYear{33614};

// Untaxed savings. Each kind of untaxed income has a share, an adjustment to the basis period, and what is taxed.
inline constexpr MoneyField kUkSavingsShare{33526};
inline constexpr MoneyField kUkSavingsAdjustment{33527};
inline constexpr MoneyField kUkSavings{33528};
inline constexpr MoneyField kForeignSavingsShare{33529};
inline constexpr MoneyField kForeignSavingsAdjustment{33530};
inline constexpr MoneyField kForeignTaxOffSavings{33531};
inline constexpr MoneyField kForeignSavings{33532};
inline constexpr MoneyField kSavingsUnderForeignIncomeClaim{33619};
// Of 2024, and still to come off. Earlier it is in the adjustment.
inline constexpr RealField kOverlapReliefOnUkSavings{33615};
inline constexpr RealField kOverlapReliefOnForeignSavings{33616};

// Other untaxed income
inline constexpr MoneyField kOtherUkShare{33533};
inline constexpr MoneyField kOtherUkAdjustment{33534};
inline constexpr MoneyField kOtherUkLossBroughtForward{33535};
inline constexpr MoneyField kOtherUkLossCarriedForward{33536};
inline constexpr MoneyField kOtherUkProfit{33537};
inline constexpr MoneyField kOtherForeignShare{33538};
inline constexpr MoneyField kOtherForeignAdjustment{33539};
inline constexpr MoneyField kForeignTaxOffOtherForeign{33540};
inline constexpr MoneyField kOtherForeignLossBroughtForward{33541};
inline constexpr MoneyField kOtherForeignLossCarriedForward{33542};
inline constexpr MoneyField kOtherForeignProfit{33543};
inline constexpr MoneyField kOtherForeignUnderForeignIncomeClaim{33621};
inline constexpr MoneyField kForeignFinanceCosts{33592};  // of residential property, like all finance costs here
inline constexpr MoneyField kForeignFinanceCostsBroughtForward{33598};
inline constexpr MoneyField kForeignFinanceCostsAllowed{33593};
inline constexpr MoneyField kOffshoreFundsShare{33544};
inline constexpr MoneyField kOffshoreFundsAdjustment{33545};
inline constexpr MoneyField kForeignTaxOffOffshoreFunds{33546};
inline constexpr MoneyField kOffshoreFunds{33547};
inline constexpr MoneyField kOffshoreFundsUnderForeignIncomeClaim{33620};

// UK property
inline constexpr MoneyField kPropertyProfitOrLoss{33548};
inline constexpr MoneyField kPropertyBasisAdjustment{33549};
inline constexpr MoneyField kPropertyLossBroughtForward{33550};
inline constexpr MoneyField kPropertyLossAgainstIncome{33585};
inline constexpr MoneyField kPropertyLossCarriedForward{33551};  // before what is set against holiday lettings
inline constexpr MoneyField kPropertyProfit{33552};
inline constexpr MoneyField kPropertyFinanceCosts{33594};
inline constexpr MoneyField kPropertyFinanceCostsBroughtForward{33597};
inline constexpr MoneyField kPropertyFinanceCostsAllowed{33595};
inline constexpr MoneyField kHolidayLettingsLoss{33553};  // until 2011
inline constexpr MoneyField kHolidayLettingsLossAgainstIncome{33554};
inline constexpr MoneyField kHolidayLettingsLossCarriedBack{33555};
inline constexpr MoneyField kHolidayLettingsLossAgainstProperty{33556};
inline constexpr MoneyField kHolidayLettingsProfit{33587};  // from 2012
inline constexpr MoneyField kHolidayLettingsAdjustment{33588};
inline constexpr MoneyField kPropertyLossAgainstHolidayLettings{33589};

// All untaxed income
inline constexpr RealField kUntaxedOverlapBroughtForward{33580};
inline constexpr RealField kUntaxedOverlapUsed{33581};
inline constexpr RealField kUntaxedOverlapCarriedForward{33582};
inline constexpr MoneyField kOverlapReliefOnUntaxedIncome{33557};  // in 2024: what that has no room for
inline constexpr MoneyField kUntaxedIncome{33558};                 // other than savings, after that relief

// Taxed income, and the total
inline constexpr MoneyField kDividends{33583};
inline constexpr MoneyField kForeignTaxOffDividends{33584};
inline constexpr MoneyField kDividendsUnderForeignIncomeClaim{33622};
inline constexpr MoneyField kTaxedSavingsShare{33559};
inline constexpr MoneyField kForeignTaxOffTaxedSavings{33560};
inline constexpr MoneyField kTaxedSavings{33561};
inline constexpr MoneyField kOtherTaxedIncome{33562};
inline constexpr MoneyField kForeignTaxOffOtherTaxedIncome{33563};
inline constexpr MoneyField kOtherTaxedUnderForeignIncomeClaim{33623};
// The trade's taxable profit, and all that is neither savings nor dividends.
inline constexpr MoneyField kNonSavingsIncome{33564};

// Tax
inline constexpr MoneyField kIncomeTaxDeducted{33565};
inline constexpr MoneyField kSubcontractorDeductions{33566};
inline constexpr MoneyField kDividendTaxCredits{33567};
inline constexpr MoneyField kAllTaxDeducted{33568};  // with those three, and tax off trading income
inline constexpr MoneyField kNotionalTax{33569};
inline constexpr MoneyField kTaxOf1997Box74{33570};
inline constexpr MoneyField kTaxOf1997Box75{33571};

// Class 4, where it was entered for this partnership
inline constexpr AnswerField kIsExceptedFromClass4{33572};
inline constexpr AnswerField kDefersClass4{33586};
inline constexpr MoneyField kClass4Adjustment{33573};

}  // namespace quay::partnership_page
