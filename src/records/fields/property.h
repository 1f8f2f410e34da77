#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// A property in the United Kingdom that is let, or several of one kind.
namespace quay::uk_property {

inline constexpr YearRecordType kRecord{15};
inline constexpr auto& layout = fac_layout_650_237;

enum Kind { kLetting = 1, kHolidayLetting = 3, kLeasePremium = 6, kRentARoom = 7 };  // 2, 4, 5: other lettings
inline constexpr int kNotCommercial = 3;                                             // a letting basis

inline constexpr TextField kAddress{650};
inline constexpr TextField kAddressLine2{651};
inline constexpr TextField kAddressLine3{652};
inline constexpr NumberField kKind{657};
inline constexpr DateField kLetUntil{660};
inline constexpr NumberField kLeaseYears{661};
inline constexpr NumberField kLettingBasis{662};
inline constexpr AnswerField kRentARoomShared{664};  // somebody else has rent from the same home
inline constexpr AnswerField kClaimsWearAndTear{667};
inline constexpr AnswerField kLetJointly{668};
inline constexpr AnswerField kIncomeCeased{669};
inline constexpr NumberField kNumberOfProperties{670};
inline constexpr AnswerField kElectsPeriodOfGrace{671};
inline constexpr AnswerField kTraditionalAccounting{675};

}  // namespace quay::uk_property

namespace quay::uk_property_income {

inline constexpr YearRecordType kRecord{16};
inline constexpr auto& layout = fac_layout_700_211;

inline constexpr MoneyField kRent{703};  // or the premium for a lease
inline constexpr MoneyField kBalancingCharges{704};
inline constexpr MoneyField kTaxDeducted{705};
inline constexpr MoneyField kOtherIncome{717};
inline constexpr MoneyField kPrivateUse{718};
inline constexpr MoneyField kReversePremium{719};

}  // namespace quay::uk_property_income

namespace quay::uk_property_expense {

inline constexpr YearRecordType kRecord{17};
inline constexpr auto& layout = fac_layout_710_286;

inline constexpr NumberField kCategory{711};  // a PropertyExpense of rules/property.h
inline constexpr MoneyField kAmount{713};
inline constexpr NumberField kEnhancedAllowance{720};  // the letter Y
inline constexpr AnswerField kRenovationAllowance{721};
inline constexpr MoneyField kResidentialFinanceCosts{722};
inline constexpr MoneyField kRestrictedFinanceCosts{723};  // the part of those that doesn't come off the profit

}  // namespace quay::uk_property_expense

// One a year.
namespace quay::uk_property_losses {

inline constexpr YearRecordType kRecord{70};
inline constexpr auto& layout = fac_layout_5650_104;

inline constexpr MoneyField kBroughtForward{5650};
inline constexpr MoneyField kAgainstIncome{5652};
inline constexpr MoneyField kHolidayAgainstIncome{5653};
inline constexpr MoneyField kHolidayUsedOtherwise{5654};
inline constexpr MoneyField kHolidayCarriedBack{5655};
inline constexpr MoneyField kHolidayBroughtForward{5656};
inline constexpr MoneyField kAgainstHolidayLettings{5657};

}  // namespace quay::uk_property_losses

// The UK property page. Its first half is for furnished holiday lettings, its second for all other lettings. The step
// fills several: prepare/property/uk_property.h tells which holds what.
namespace quay::property_page {

inline constexpr ReturnRecordType kRecord{6};  // all lettings
inline constexpr ReturnRecordType kUkRecord{128};
inline constexpr ReturnRecordType kEeaRecord{129};
inline constexpr auto& layout = fac_layout_34010_595;

enum RentARoom { kOnlyExemptRooms = 1, kNothingWhollyExempt = 2, kExemptRoomsAndMore = 3 };
enum Presence { kPresent = 1, kAbsent = 2 };

inline constexpr NumberField kRentARoomShared{34010};  // 1: half the limit
inline constexpr NumberField kRentARoom{34013};
inline constexpr NumberField kHolidayLettings{34015};  // a Presence

inline constexpr MoneyField kHolidayIncome{34020};  // box 5.1
inline constexpr MoneyField kHolidayRentRatesInsurance{34025};
inline constexpr MoneyField kHolidayRepairs{34030};
inline constexpr MoneyField kHolidayFinanceCharges{34035};
inline constexpr MoneyField kHolidayProfessionalFees{34040};
inline constexpr MoneyField kHolidayServices{34045};
inline constexpr MoneyField kHolidayOtherExpenses{34050};
inline constexpr MoneyField kHolidayTotalExpenses{34055};
inline constexpr MoneyField kHolidayNetProfit{34060};  // may be negative
inline constexpr MoneyField kHolidayPrivateUse{34065};
inline constexpr MoneyField kHolidayBalancingCharges{34070};
inline constexpr MoneyField kHolidayTotalAdjustments{34075};
inline constexpr MoneyField kHolidayCapitalAllowances{34080};
inline constexpr AnswerField kHolidayHasSpecialAllowances{34082};
inline constexpr MoneyField kHolidayChargePointAllowance{34263};
inline constexpr MoneyField kHolidayZeroEmissionCarAllowance{34264};
inline constexpr MoneyField kHolidayForeignTaxAsExpense{34260};  // in the EEA
inline constexpr MoneyField kHolidayProfit{34085};
inline constexpr MoneyField kHolidayLoss{34090};
inline constexpr MoneyField kHolidayLossAgainstIncome{34095};
inline constexpr MoneyField kHolidayLossCarriedBack{34100};
inline constexpr MoneyField kHolidayLossAgainstProperty{34105};  // box 5.18
inline constexpr MoneyField kHolidayLossBroughtForward{34258};
inline constexpr MoneyField kOtherLossAgainstHolidayLettings{34259};
inline constexpr MoneyField kHolidayLossOfYear{34262};  // from 2012

inline constexpr MoneyField kProfitFromHolidayLettings{34110};  // box 5.19
inline constexpr MoneyField kRents{34115};
inline constexpr MoneyField kTaxDeducted{34120};
inline constexpr MoneyField kLeasePremiums{34125};  // their taxable part
inline constexpr MoneyField kReversePremiums{34127};
inline constexpr MoneyField kTotalIncome{34130};
inline constexpr MoneyField kRentRatesInsurance{34135};
inline constexpr MoneyField kRepairs{34140};
inline constexpr MoneyField kFinanceCharges{34145};           // that come off the profit
inline constexpr MoneyField kResidentialFinanceCosts{34146};  // that reduce the tax instead
inline constexpr MoneyField kProfessionalFees{34150};
inline constexpr MoneyField kServices{34155};
inline constexpr MoneyField kOtherExpenses{34160};
inline constexpr MoneyField kTotalExpenses{34165};
inline constexpr MoneyField kNetProfit{34170};  // may be negative
inline constexpr MoneyField kPrivateUse{34175};
inline constexpr MoneyField kBalancingCharges{34180};
inline constexpr MoneyField kTotalAdjustments{34185};
inline constexpr MoneyField kRentARoomExempt{34190};
inline constexpr MoneyField kCapitalAllowances{34195};
inline constexpr NumberField kHasEnhancedAllowances{34256};
inline constexpr AnswerField kHasRenovationAllowances{34257};
inline constexpr MoneyField kEnergySavingAllowance{34196};
inline constexpr MoneyField kWearAndTear{34200};
inline constexpr MoneyField kLossFromHolidayLettings{34205};
inline constexpr MoneyField kTotalAllowances{34210};

// From 2012 the pages of holiday lettings tell their result in these fields too.
inline constexpr MoneyField kAdjustedProfit{34215};  // box 5.40
inline constexpr MoneyField kAdjustedLoss{34220};
inline constexpr MoneyField kLossBroughtForward{34225};
inline constexpr MoneyField kLossBroughtForwardUsed{34261};  // from 2012
inline constexpr MoneyField kTaxableProfit{34230};
inline constexpr MoneyField kLossAgainstIncome{34235};
inline constexpr MoneyField kLossCarriedForward{34240};
inline constexpr MoneyField kPooledExpensesCarriedForward{34245};  // until 2001; the step leaves it 0

inline constexpr AnswerField kLetJointly{34250};
inline constexpr AnswerField kAllLettingsEnded{34255};

}  // namespace quay::property_page
