#pragma once

#include <array>

#include "records/field_lists.h"
#include "records/layouts.h"
#include "records/record_types.h"

// Pay and tax of one employment. An employment is an involvement in a business (store/involvements.h), whose number
// keys all its records: {client, type, employment, 0}, or a number of its own for the 0 where there are several.
namespace quay::employment {

inline constexpr YearRecordType kRecord{1};
inline constexpr auto& layout = fac_layout_2_259;

inline constexpr MoneyField kPay{2};  // by the P60
inline constexpr MoneyField kTaxDeducted{3};
inline constexpr MoneyField kTips{10};
inline constexpr MoneyField kOtherPay{19};                // not on the P60
inline constexpr MoneyField kPensionPaymentFromHmrc{44};  // in 2025
inline constexpr AnswerField kIsInTeachersScheme{22};     // part-time
inline constexpr MoneyField kEarningsForNic{28};          // for the yearly maximum, like the next
inline constexpr MoneyField kNicPaid{29};

inline constexpr MoneyField kForeignTax{17};
inline constexpr AnswerField kClaimsForeignTaxRelief{18};  // without the claim the tax is deducted from the pay
inline constexpr TextField kCountryUntil2007{20};
inline constexpr TextField kCountry{23};

// What HMRC holds. Beyond pay and tax, differences are only warned about.
inline constexpr MoneyField kHmrcPay{30};
inline constexpr MoneyField kHmrcTaxDeducted{31};
inline constexpr AnswerField kUsesHmrcPay{32};
inline constexpr AnswerField kUsesHmrcTaxDeducted{33};
inline constexpr RealField kHmrcStudentLoanRepayments{35};
inline constexpr DateField kHmrcStarted{36};
inline constexpr DateField kHmrcEnded{37};
inline constexpr TextField kHmrcPayrollNumber{38};
inline constexpr AnswerField kHmrcHasSeveralRecords{39};

}  // namespace quay::employment

namespace quay::foreign_earnings {

inline constexpr YearRecordType kRecord{7};
inline constexpr auto& layout = fac_layout_350_63;

inline constexpr MoneyField kSeafarersDeduction{350};  // until 2021
inline constexpr MoneyField kNotTaxedInUk{352};

}  // namespace quay::foreign_earnings

// From 2022, one for each ship.
namespace quay::seafarers_ship {

inline constexpr YearRecordType kRecord{175};
inline constexpr auto& layout = fac_layout_360_104;

inline constexpr MoneyField kDeduction{364};

}  // namespace quay::seafarers_ship

namespace quay::employment_expense {

inline constexpr YearRecordType kRecord{10000};
inline constexpr auto& layout = fac_layout_2650_182;

inline constexpr NumberField kKind{2654};
inline constexpr MoneyField kAmount{2655};

// Any other kind is one of the other expenses. Loan repayments that the employer deducted are no expense.
enum Kind {
  kProfessionalFees = 2,
  kTravel = 3,
  kSecondTravelKind = 4,
  kFixedDeduction = 5,
  kSecondFixedKind = 6,
  kThirdTravelKind = 7,
  kStudentLoan = 10,
  kPostgraduateLoan = 11
};

}  // namespace quay::employment_expense

// A benefit in kind. prepare/employment/employment_benefits.cpp has the table of kinds.
namespace quay::employment_benefit {

inline constexpr YearRecordType kRecord{3};
inline constexpr auto& layout = fac_layout_150_509;

inline constexpr NumberField kKind{154};
inline constexpr MoneyField kCashEquivalent{155};
inline constexpr MoneyField kMadeGood{158};       // by the client
inline constexpr MoneyField kFurtherAmount{168};  // of assets given and payments made: such as their tax
inline constexpr AnswerField kIsDeductible{157};  // the client may deduct the same amount as an expense
inline constexpr AnswerField kIsPayrolled{185};   // taxed through the payroll

// A loan.
inline constexpr AnswerField kHasCashEquivalent{171};  // 'N': it is worked out from the next ones
inline constexpr MoneyField kOpeningBalance{162};
inline constexpr MoneyField kClosingBalance{163};
inline constexpr MoneyField kInterestPaid{165};
inline constexpr DateField kTakenOut{166};
inline constexpr DateField kRepaid{167};

}  // namespace quay::employment_benefit

// A company car or van. rules/company_car.h tells what each detail does.
namespace quay::company_vehicle {

inline constexpr YearRecordType kRecord{4};
inline constexpr auto& layout = fac_layout_200_216;

inline constexpr TextField kMakeAndModel{200};
inline constexpr TextField kRegistration{201};
inline constexpr AnswerField kIsVan{227};
inline constexpr DateField kFirstRegistered{202};
inline constexpr MoneyField kListPrice{212};  // of a classic car, its market value
inline constexpr MoneyField kAccessories{214};
inline constexpr MoneyField kPaidTowardsPrice{215};
inline constexpr NumberField kFuel{205};  // a CarFuel; 0 is petrol
inline constexpr NumberField kEngineCc{203};
inline constexpr NumberField kCo2{204};            // g/km
inline constexpr NumberField kElectricRange{210};  // miles
inline constexpr DateField kAvailableFrom{207};    // only within the year, like the next
inline constexpr DateField kAvailableUntil{208};
inline constexpr NumberField kDaysUnavailable{209};  // in spells of 30 or more
inline constexpr MoneyField kPaidForPrivateUse{216};
inline constexpr AnswerField kHasPrivateFuel{206};
inline constexpr DateField kFuelUntil{225};        // when it was withdrawn for the rest of the year
inline constexpr NumberField kBusinessMiles{220};  // until 2002, like the next
inline constexpr AnswerField kIsSecondCar{222};
inline constexpr AnswerField kIsPayrolled{232};  // from 2018

}  // namespace quay::company_vehicle

namespace quay::lump_sums {

inline constexpr YearRecordType kRecord{6};
inline constexpr auto& layout = fac_layout_300_326;

inline constexpr MoneyField kCompensation{304};  // for redundancy and the like
inline constexpr MoneyField kExemption{314};     // empty: the usual one; none is 0 with the marker 'N'
inline constexpr MoneyField kForeignServiceRelief{310};
inline constexpr MoneyField kDisabilityRelief{311};
inline constexpr MoneyField kFurtherRelief{319};         // from 2008
inline constexpr MoneyField kFromRetirementScheme{308};  // of the employer
inline constexpr MoneyField kTaxFreeFromScheme{309};
inline constexpr MoneyField kTaxedInFull{307};  // such as pay in lieu of notice
inline constexpr MoneyField kTaxDeducted{305};
inline constexpr AnswerField kTaxIsInPay{318};  // it stands in the tax deducted from pay instead

inline constexpr MoneyField kForeignTax{306};
inline constexpr AnswerField kClaimsForeignTaxRelief{317};
inline constexpr TextField kCountryUntil2007{313};
inline constexpr TextField kCountry{320};

}  // namespace quay::lump_sums

// The page of one employment, key {client, type, employment}. Box numbers are those of the paper return.
namespace quay::employment_page {

inline constexpr ReturnRecordType kRecord{2};
inline constexpr auto& layout = fac_layout_31005_356;

inline constexpr AnswerField kIsCloseCompanyDirector{31005};
inline constexpr MoneyField kPay{31010};                     // 1.8
inline constexpr MoneyField kTips{31015};                    // 1.9
inline constexpr MoneyField kOtherPay{31020};                // 1.10
inline constexpr MoneyField kTaxDeducted{31025};             // 1.11
inline constexpr MoneyField kPensionPaymentFromHmrc{31171};  // counts in one year only:
inline constexpr int kYearOfPensionPayments = 2025;

inline constexpr MoneyField kAssets{31030};            // 1.12
inline constexpr MoneyField kVouchers{31035};          // 1.13
inline constexpr MoneyField kAccommodation{31040};     // 1.14
inline constexpr MoneyField kMileageAllowance{31045};  // 1.15
inline constexpr MoneyField kCars{31050};              // 1.16
inline constexpr MoneyField kCarFuel{31055};           // 1.17
inline constexpr MoneyField kVans{31060};              // 1.18
inline constexpr MoneyField kLoans{31065};             // 1.19
inline constexpr MoneyField kMobileTelephones{31070};  // 1.20, until 1999
inline constexpr MoneyField kMedicalInsurance{31075};  // 1.21
inline constexpr MoneyField kOtherBenefits{31080};     // 1.22
inline constexpr MoneyField kExpensesReceived{31085};  // 1.23

inline constexpr MoneyField kLumpSumExemption{31090};             // 1.24
inline constexpr MoneyField kForeignServiceAndDisability{31093};  // 1.25
inline constexpr MoneyField kTaxFreeRetirementLumpSums{31097};    // 1.26
inline constexpr MoneyField kLumpSumsTaxedInFull{31100};          // 1.27
inline constexpr MoneyField kRetirementLumpSums{31105};           // 1.28
inline constexpr MoneyField kTaxableCompensation{31110};          // 1.29
inline constexpr MoneyField kTaxOnLumpSums{31115};                // 1.30
inline constexpr AnswerField kLumpSumTaxIsInPay{31167};

inline constexpr MoneyField kForeignEarningsNotTaxed{31120};  // 1.31
inline constexpr MoneyField kTravel{31125};                   // 1.32
inline constexpr NumberField kTravelKind{31145};              // 1.36 is ticked for:
inline constexpr int kIncludesHomeToWork = 2;
inline constexpr MoneyField kFixedDeductions{31130};     // 1.33
inline constexpr MoneyField kProfessionalFees{31135};    // 1.34
inline constexpr MoneyField kOtherExpenses{31140};       // 1.35
inline constexpr MoneyField kSeafarersDeduction{31150};  // 1.37
inline constexpr MoneyField kForeignTaxDeducted{31155};  // 1.38: without a claim for credit
inline constexpr AnswerField kClaimsForeignTaxRelief{31165};

inline constexpr MoneyField kStudentLoanDeducted{31160};  // 1.39
inline constexpr MoneyField kPostgraduateLoanDeducted{31170};
inline constexpr AnswerField kIsInTeachersScheme{31166};  // 1.39A
inline constexpr MoneyField kEarningsForNic{31168};
inline constexpr MoneyField kNicPaid{31169};

inline constexpr std::array kCashPay{kPay, kTips, kOtherPay};
inline constexpr std::array kBenefits{
    kAssets, kVouchers, kAccommodation,    kMileageAllowance, kCars,          kCarFuel,
    kVans,   kLoans,    kMobileTelephones, kMedicalInsurance, kOtherBenefits, kExpensesReceived};
inline constexpr std::array kTaxableLumpSums{kLumpSumsTaxedInFull, kRetirementLumpSums, kTaxableCompensation};
inline constexpr std::array kExpenses{kTravel, kFixedDeductions, kProfessionalFees, kOtherExpenses};
inline constexpr auto kDeductions =
    joined(std::array{kForeignEarningsNotTaxed}, kExpenses, std::array{kSeafarersDeduction, kForeignTaxDeducted});

// An employment's earnings are not the same for every purpose.

// For income tax, with the taxable lump sums and the pension payment.
inline constexpr auto kPayAndBenefits = joined(kCashPay, kBenefits);
// The most that kDeductions can take away in the totals of all employments: no lump sums, no mobile telephones.
inline constexpr std::array kEarningsThatBearDeductions{
    kPay,     kTips, kOtherPay, kAssets,           kVouchers,      kAccommodation,    kMileageAllowance,      kCars,
    kCarFuel, kVans, kLoans,    kMedicalInsurance, kOtherBenefits, kExpensesReceived, kPensionPaymentFromHmrc};
// What foreign tax on pay was charged on, less kDeductions. Compensation is a source of its own.
inline constexpr auto kEarningsForForeignTaxRelief =
    joined(kPayAndBenefits, std::array{kLumpSumsTaxedInFull, kRetirementLumpSums});
// Net relevant earnings, which limit pension contributions.
inline constexpr auto kRelevantEarnings = joined(kPayAndBenefits, std::array{kLumpSumsTaxedInFull});
inline constexpr auto kRelevantDeductions = joined(std::array{kForeignEarningsNotTaxed}, kExpenses);
// For student loans in the worksheets: of the benefits only those that are as good as cash. From 2002 foreign earnings
// that aren't taxed are deducted too. The computation files count the same without lump sums, less kExpenses only:
// taxdata/employment_earnings.h.
inline constexpr auto kEarningsForStudentLoan =
    joined(kCashPay, std::array{kVouchers, kMileageAllowance, kExpensesReceived}, kTaxableLumpSums);
inline constexpr auto kDeductionsForStudentLoan =
    joined(kExpenses, std::array{kSeafarersDeduction, kForeignTaxDeducted});

}  // namespace quay::employment_page
