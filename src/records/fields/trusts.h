#pragma once

#include <array>

#include "records/field_lists.h"
#include "records/layouts.h"
#include "records/record_types.h"

// A trust whose trustees decide what they pay. From 2000, like the next three.
namespace quay::discretionary_trust {

inline constexpr YearRecordType kRecord{155};
inline constexpr auto& layout = fac_layout_10350_78;

}  // namespace quay::discretionary_trust

namespace quay::discretionary_payment {

inline constexpr YearRecordType kRecord{156};
inline constexpr auto& layout = fac_layout_10360_60;

inline constexpr MoneyField kGross{10361};
inline constexpr MoneyField kTax{10362};  // at the trust rate

}  // namespace quay::discretionary_payment

// A trust to whose income the client has a right.
namespace quay::fixed_interest_trust {

inline constexpr YearRecordType kRecord{157};
inline constexpr auto& layout = fac_layout_10400_78;

}  // namespace quay::fixed_interest_trust

namespace quay::trust_income {

inline constexpr YearRecordType kRecord{158};
inline constexpr auto& layout = fac_layout_10420_60;

inline constexpr MoneyField kGross{10421};
inline constexpr MoneyField kTax{10422};
inline constexpr AnswerField kRate{10425};

enum Rate : char { kBasicRate = 'B', kSavingsRate = 'S', kDividendRate = 'D' };

}  // namespace quay::trust_income

// One a year.
namespace quay::trust_details {

inline constexpr YearRecordType kRecord{102};
inline constexpr auto& layout = fac_layout_8850_752;

inline constexpr AnswerField kHasNonResidentTrustees{8860};  // from 2003

}  // namespace quay::trust_details

// Until 1999 a trust's income stands alone, or as payments below their trust.
namespace quay::trust_income_to_1999 {

inline constexpr YearRecordType kRecord{54};
inline constexpr auto& layout = fac_layout_2254_193;

inline constexpr MoneyField kGross{2255};
inline constexpr MoneyField kTax{2256};
inline constexpr AnswerField kIsAtLowerRate{2258};

}  // namespace quay::trust_income_to_1999

namespace quay::trust_to_1999 {

inline constexpr YearRecordType kRecord{45};
inline constexpr auto& layout = fac_layout_1850_55;

}  // namespace quay::trust_to_1999

namespace quay::trust_payment_to_1999 {

inline constexpr YearRecordType kRecord{52};
inline constexpr auto& layout = fac_layout_1900_32;

inline constexpr MoneyField kGross{1901};
inline constexpr MoneyField kTax{1902};
inline constexpr AnswerField kIsAtLowerRate{1904};

}  // namespace quay::trust_payment_to_1999

// The estate of somebody who has died.
namespace quay::estate {

inline constexpr YearRecordType kRecord{55};
inline constexpr auto& layout = fac_layout_2363_415;

inline constexpr TextField kName{2350};
inline constexpr AnswerField kIsForeign{2365};

}  // namespace quay::estate

namespace quay::estate_payment {

inline constexpr YearRecordType kRecord{56};
inline constexpr auto& layout = fac_layout_2400_133;

inline constexpr MoneyField kGross{2401};
inline constexpr MoneyField kTax{2402};
inline constexpr AnswerField kRate{2407};           // from 2000; without it the next decides
inline constexpr AnswerField kIsAtLowerRate{2106};  // with the dividend rate: the old one
inline constexpr AnswerField kIsNonRepayable{2404};
inline constexpr AnswerField kIsOfResidentialProperty{2412};  // then it is no income
inline constexpr MoneyField kForeignTax{2405};
inline constexpr AnswerField kClaimsForeignTaxRelief{2406};
inline constexpr TextField kCountry{2408};
inline constexpr AnswerField kClaimsReliefForNewResidents{2411};  // from 2026

// Any other is the basic rate. The old rates are 22% and 7.5%, which the estate paid in an earlier year.
enum Rate : char { kSavingsRate = 'S', kDividendRate = 'D', kOldBasicRate = 'O', kOldDividendRate = 'L' };

}  // namespace quay::estate_payment

// Income from trusts and estates: each kind after tax, the tax on it, and before tax.
namespace quay::trusts_page {

inline constexpr ReturnRecordType kRecord{8};
inline constexpr auto& layout = fac_layout_37010_461;

// Trusts
inline constexpr MoneyField kDiscretionaryNet{37025};
inline constexpr MoneyField kDiscretionaryTax{37030};
inline constexpr MoneyField kDiscretionary{37035};
inline constexpr TaxedRow kDiscretionaryRow{kDiscretionaryNet, kDiscretionaryTax, kDiscretionary};
inline constexpr MoneyField kNonSavingsNet{37010};
inline constexpr MoneyField kNonSavingsTax{37015};
inline constexpr MoneyField kNonSavings{37020};
inline constexpr TaxedRow kNonSavingsRow{kNonSavingsNet, kNonSavingsTax, kNonSavings};
inline constexpr MoneyField kSavingsNet{37055};
inline constexpr MoneyField kSavingsTax{37060};
inline constexpr MoneyField kSavings{37065};
inline constexpr TaxedRow kSavingsRow{kSavingsNet, kSavingsTax, kSavings};
inline constexpr MoneyField kDividendsNet{37070};
inline constexpr MoneyField kDividendsTax{37075};
inline constexpr MoneyField kDividends{37080};
inline constexpr TaxedRow kDividendsRow{kDividendsNet, kDividendsTax, kDividends};
inline constexpr MoneyField kSavingsNetTo1999{37040};
inline constexpr MoneyField kSavingsTaxTo1999{37045};
inline constexpr MoneyField kSavingsTo1999{37050};
inline constexpr TaxedRow kSavingsTo1999Row{kSavingsNetTo1999, kSavingsTaxTo1999, kSavingsTo1999};
inline constexpr std::array kTrustRows{kDiscretionaryRow, kNonSavingsRow, kSavingsRow, kDividendsRow,
                                       kSavingsTo1999Row};
inline constexpr AnswerField kHasNonResidentTrustees{37082};

// Estates
inline constexpr MoneyField kEstateNonSavingsNet{37085};
inline constexpr MoneyField kEstateNonSavingsTax{37090};
inline constexpr MoneyField kEstateNonSavings{37095};
inline constexpr TaxedRow kEstateNonSavingsRow{kEstateNonSavingsNet, kEstateNonSavingsTax, kEstateNonSavings};
inline constexpr MoneyField kEstateSavingsNet{37115};
inline constexpr MoneyField kEstateSavingsTax{37120};
inline constexpr MoneyField kEstateSavings{37125};
inline constexpr TaxedRow kEstateSavingsRow{kEstateSavingsNet, kEstateSavingsTax, kEstateSavings};
inline constexpr MoneyField kEstateDividendsNet{37130};
inline constexpr MoneyField kEstateDividendsTax{37135};
inline constexpr MoneyField kEstateDividends{37140};
inline constexpr TaxedRow kEstateDividendsRow{kEstateDividendsNet, kEstateDividendsTax, kEstateDividends};
inline constexpr MoneyField kOldDividendRateNet{37225};
inline constexpr MoneyField kOldDividendRateTax{37226};
inline constexpr MoneyField kOldDividendRate{37230};  // 7.5%, from 2023
inline constexpr TaxedRow kOldDividendRateRow{kOldDividendRateNet, kOldDividendRateTax, kOldDividendRate};
inline constexpr MoneyField kEstateSavingsNetTo1999{37100};
inline constexpr MoneyField kEstateSavingsTaxTo1999{37105};
inline constexpr MoneyField kEstateSavingsTo1999{37110};
inline constexpr TaxedRow kEstateSavingsTo1999Row{kEstateSavingsNetTo1999, kEstateSavingsTaxTo1999,
                                                  kEstateSavingsTo1999};
inline constexpr MoneyField kEstateForeignTax{37205};  // without a claim for credit

// Estates, with tax that isn't repaid
inline constexpr MoneyField kNonRepayableBasicRateNet{37160};
inline constexpr MoneyField kNonRepayableBasicRateTax{37165};
inline constexpr MoneyField kNonRepayableBasicRate{37170};
inline constexpr TaxedRow kNonRepayableBasicRateRow{kNonRepayableBasicRateNet, kNonRepayableBasicRateTax,
                                                    kNonRepayableBasicRate};
inline constexpr MoneyField kNonRepayableLowerRateNet{37175};
inline constexpr MoneyField kNonRepayableLowerRateTax{37180};
inline constexpr MoneyField kNonRepayableLowerRate{37185};  // 2009 to 2022: at 22%
inline constexpr TaxedRow kNonRepayableLowerRateRow{kNonRepayableLowerRateNet, kNonRepayableLowerRateTax,
                                                    kNonRepayableLowerRate};
inline constexpr MoneyField kNonRepayableLowerRateNetTo1999{37145};
inline constexpr MoneyField kNonRepayableLowerRateTaxTo1999{37150};
inline constexpr MoneyField kNonRepayableLowerRateTo1999{37155};
inline constexpr TaxedRow kNonRepayableLowerRateTo1999Row{
    kNonRepayableLowerRateNetTo1999, kNonRepayableLowerRateTaxTo1999, kNonRepayableLowerRateTo1999};
inline constexpr MoneyField kNonPayableDividendRateNet{37190};
inline constexpr MoneyField kNonPayableDividendRateTax{37195};
inline constexpr MoneyField kNonPayableDividendRate{37200};
inline constexpr TaxedRow kNonPayableDividendRateRow{kNonPayableDividendRateNet, kNonPayableDividendRateTax,
                                                     kNonPayableDividendRate};

inline constexpr std::array kEstateRows{
    kEstateNonSavingsRow,      kEstateSavingsRow,         kEstateDividendsRow,       kOldDividendRateRow,
    kEstateSavingsTo1999Row,   kNonRepayableBasicRateRow, kNonRepayableLowerRateRow, kNonRepayableLowerRateTo1999Row,
    kNonPayableDividendRateRow};

inline constexpr MoneyField kResidentialProperty{37210};         // from 2018 its finance costs
inline constexpr MoneyField kFinanceCostsBroughtForward{37220};  // from 2019

}  // namespace quay::trusts_page
