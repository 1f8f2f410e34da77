#pragma once

#include <array>

#include "records/field_lists.h"
#include "records/layouts.h"
#include "records/record_types.h"

// What a minister of religion received in money. One a year, like the minister's other records. Box numbers are those
// of the paper return.
namespace quay::ministers_stipend {

inline constexpr YearRecordType kRecord{106};
inline constexpr auto& layout = fac_layout_9500_282;

inline constexpr TextField kPost{9500};
inline constexpr TextField kPayeReference{9501};
inline constexpr MoneyField kStipend{9502};              // 1M.2
inline constexpr MoneyField kTaxOnStipend{9503};         // 1M.1
inline constexpr MoneyField kFees{9504};                 // 1M.3: and offerings
inline constexpr MoneyField kDilapidations{9505};        // 1M.4
inline constexpr MoneyField kGiftsAndGrants{9506};       // 1M.6
inline constexpr MoneyField kTaxOnGiftsAndGrants{9507};  // 1M.5
inline constexpr MoneyField kHeatingPaid{9508};          // 1M.7, with the next three: bills of the house
inline constexpr MoneyField kLightingPaid{9509};
inline constexpr MoneyField kCleaningPaid{9510};
inline constexpr MoneyField kGardeningPaid{9511};
inline constexpr MoneyField kPersonalExpensesPaid{9512};  // 1M.8: student loans leave it out
inline constexpr MoneyField kAllowances{9513};            // 1M.10: round sums, and for rent
inline constexpr MoneyField kTaxOnAllowances{9514};       // 1M.9
inline constexpr MoneyField kBalancingCharges{9515};      // 1M.11
inline constexpr MoneyField kOtherIncome{9516};           // 1M.13
inline constexpr MoneyField kTaxOnOtherIncome{9517};      // 1M.12
inline constexpr MoneyField kEarningsForNic{9518};        // for the yearly maximum, like the next
inline constexpr MoneyField kNicPaid{9519};
inline constexpr MoneyField kPayrolledBenefits{9520};       // in the stipend; student loans leave them out
inline constexpr MoneyField kPensionPaymentFromHmrc{9521};  // in 2025

inline constexpr std::array kServicesPaid{kHeatingPaid, kLightingPaid, kCleaningPaid, kGardeningPaid};
inline constexpr auto kEarnings =
    joined(kServicesPaid, std::array{kStipend, kFees, kDilapidations, kGiftsAndGrants, kPersonalExpensesPaid,
                                     kAllowances, kBalancingCharges, kOtherIncome});
inline constexpr std::array kTaxes{kTaxOnStipend, kTaxOnGiftsAndGrants, kTaxOnAllowances, kTaxOnOtherIncome};

}  // namespace quay::ministers_stipend

// A minister's benefits and expenses received.
namespace quay::ministers_benefits {

inline constexpr YearRecordType kRecord{107};
inline constexpr YearRecordType kCarRecord{108};  // a company_vehicle: {client, type, 0, car}
inline constexpr auto& layout = fac_layout_9550_72;

inline constexpr MoneyField kCar{9550};                 // in place of what is worked out; none is 0 with the marker 'N'
inline constexpr MoneyField kCarFuel{9551};             // on top of what is worked out
inline constexpr MoneyField kFurnitureProvided{9552};   // 1M.18, with the next
inline constexpr MoneyField kServicesProvided{9553};    // heating, lighting, cleaning and gardening
inline constexpr AnswerField kHouseGoesWithPost{9557};  // else these two switch the limit on services off
inline constexpr MoneyField kLoans{9554};               // 1M.19
inline constexpr MoneyField kOtherBenefits{9555};       // 1M.20
inline constexpr MoneyField kExpensesReceived{9556};    // 1M.21: counts as earnings for student loans

}  // namespace quay::ministers_benefits

namespace quay::ministers_expenses {

inline constexpr YearRecordType kRecord{109};
inline constexpr auto& layout = fac_layout_9600_130;

inline constexpr MoneyField kTravel{9600};             // 1M.24
inline constexpr MoneyField kUpkeep{9601};             // 1M.25: maintenance, repairs and insurance of the house
inline constexpr MoneyField kRent{9602};               // 1M.26
inline constexpr MoneyField kSecretarialHelp{9603};    // 1M.27
inline constexpr MoneyField kOtherExpenses{9604};      // 1M.28
inline constexpr MoneyField kCapitalAllowances{9605};  // 1M.29
inline constexpr MoneyField kBox1M30{9606};
inline constexpr MoneyField kBox1M31{9611};  // 1M.32 until 2002

// For the limit on services only.
inline constexpr MoneyField kBackPayReceivedLater{9607};   // for this year
inline constexpr MoneyField kBackPayOfEarlierYears{9608};  // received in this one
inline constexpr MoneyField kPensionContributions{9609};
inline constexpr MoneyField kServicesMadeGood{9610};

inline constexpr std::array kExpenses{kTravel,  kUpkeep, kRent, kSecretarialHelp, kOtherExpenses, kCapitalAllowances,
                                      kBox1M30, kBox1M31};

}  // namespace quay::ministers_expenses

// A minister's other income, and what was taken off it.
namespace quay::ministers_other_income {

inline constexpr YearRecordType kRecord{110};
inline constexpr auto& layout = fac_layout_9650_102;

inline constexpr MoneyField kChaplaincy{9650};               // 1M.36
inline constexpr MoneyField kTaxOnChaplaincy{9651};          // 1M.35
inline constexpr MoneyField kHonoraria{9652};                // 1M.38
inline constexpr MoneyField kTaxOnHonoraria{9653};           // 1M.37
inline constexpr MoneyField kOtherPosts{9654};               // 1M.40
inline constexpr MoneyField kTaxOnOtherPosts{9655};          // 1M.39
inline constexpr MoneyField kForeignEarningsNotTaxed{9656};  // 1M.48
inline constexpr MoneyField kForeignTaxDeducted{9657};       // 1M.49: without a claim for credit
inline constexpr MoneyField kStudentLoanDeducted{9659};
inline constexpr MoneyField kPostgraduateLoanDeducted{9660};

}  // namespace quay::ministers_other_income

// Has the fields of an employment's lump_sums.
namespace quay::ministers_lump_sums {

inline constexpr YearRecordType kRecord{111};
inline constexpr auto& layout = fac_layout_300_326;

inline constexpr TextField kDescription{300};

}  // namespace quay::ministers_lump_sums

// The income of a minister of religion.
namespace quay::ministers_page {

inline constexpr ReturnRecordType kRecord{14};
inline constexpr auto& layout = fac_layout_31501_220;

inline constexpr MoneyField kServicesPaid{31501};      // 1M.7
inline constexpr MoneyField kTaxOnEarnings{31502};     // 1M.14
inline constexpr MoneyField kEarnings{31503};          // 1M.15
inline constexpr MoneyField kCars{31516};              // 1M.16
inline constexpr MoneyField kCarFuel{31504};           // 1M.17
inline constexpr MoneyField kServicesProvided{31505};  // 1M.18
inline constexpr MoneyField kBenefits{31506};          // 1M.22
inline constexpr MoneyField kTaxedEarnings{31507};     // 1M.23: with the benefits, unless the minister is lower-paid
// Until 2007 the services above their limit. From 2008 the limit less the services: below 0 when they exceed it.
inline constexpr MoneyField kServicesAdjustment{31508};
inline constexpr MoneyField kExpenses{31509};             // until 2002 with the adjustment
inline constexpr MoneyField kNetEarnings{31510};          // 1M.34
inline constexpr MoneyField kTaxOnOtherIncome{31511};     // 1M.41
inline constexpr MoneyField kOtherIncome{31512};          // 1M.42
inline constexpr MoneyField kLumpSumsTaxedInFull{31517};  // 1M.43
inline constexpr MoneyField kRetirementLumpSums{31518};   // 1M.44
inline constexpr MoneyField kTaxableLumpSum{31519};       // 1M.45: compensation above the exemption
inline constexpr MoneyField kTaxOnLumpSums{31520};        // 1M.46
inline constexpr MoneyField kLumpSums{31513};             // 1M.47
inline constexpr MoneyField kTaxDeducted{31514};          // 1M.50: without that on lump sums
inline constexpr MoneyField kTaxableIncome{31515};        // 1M.51: after expenses; until 2007 with the lump sums
inline constexpr MoneyField kEarningsForNic{31521};
inline constexpr MoneyField kNicPaid{31522};

}  // namespace quay::ministers_page
