#pragma once

#include <array>

#include "records/layouts.h"
#include "records/record_types.h"

// The main return: seven areas in one record, key {client, type}. Box numbers are those of the paper return, which
// ended with 2007; where they moved over the years, the last. "Net" is after tax, "gross" before it.
namespace quay::main_return_page {

inline constexpr ReturnRecordType kRecord{1};

// Which further pages the return has.
inline constexpr auto& pages_layout = fac_layout_30010_47;
inline constexpr NumberField kEmploymentPages{30010};  // how many
inline constexpr NumberField kShareSchemePages{30020};
inline constexpr NumberField kSelfEmploymentPages{30030};
inline constexpr NumberField kLloydsPages{30035};
inline constexpr NumberField kPartnershipFullPages{30040};
inline constexpr NumberField kPartnershipShortPages{30041};
inline constexpr AnswerField kHasPropertyPages{30050};
inline constexpr AnswerField kHasForeignPages{30060};
inline constexpr AnswerField kClaimsForeignTaxRelief{30061};
inline constexpr AnswerField kForeignQuestion6_1{30062};
inline constexpr AnswerField kHasTrustPages{30070};
inline constexpr AnswerField kHasCapitalGainsPages{30080};
inline constexpr AnswerField kGainsQuestion8_0{30081};
inline constexpr AnswerField kGainsQuestion8_1{30082};
inline constexpr AnswerField kGainsQuestion8_2{30083};
inline constexpr AnswerField kHasNonResidencePages{30090};
inline constexpr AnswerField kHasMinisterPages{30091};
inline constexpr AnswerField kIsUnpaidNonResidentDirector{30098};
inline constexpr NumberField kPolicyGainCount{30309};  // UK and foreign
// Two moments, each as the halves of 64 bits: of the run, and of the last change to the client's data before it.
inline constexpr NumberField kComputedAtLow{30093};
inline constexpr NumberField kComputedAtHigh{30095};
inline constexpr NumberField kDataChangedAtLow{30096};
inline constexpr NumberField kDataChangedAtHigh{30097};

// Question 10: savings and dividends.
inline constexpr auto& savings_layout = fac_layout_30100_331;
inline constexpr AnswerField kHasSavingsIncome{30100};
inline constexpr MoneyField kUntaxedInterest{30101};         // 10.1
inline constexpr MoneyField kTaxedInterestNet{30102};        // 10.2
inline constexpr MoneyField kTaxedInterestTax{30103};        // 10.3
inline constexpr MoneyField kTaxedInterestGross{30104};      // 10.4
inline constexpr MoneyField kUnitTrustInterestNet{30105};    // 10.5
inline constexpr MoneyField kUnitTrustInterestTax{30106};    // 10.6
inline constexpr MoneyField kUnitTrustInterestGross{30107};  // 10.7; from 2017 only what was paid without tax
inline constexpr MoneyField kUntaxedNationalSavings{30108};  // 10.8
inline constexpr MoneyField kNationalSavingsNet{30109};      // 10.9
inline constexpr MoneyField kNationalSavingsTax{30110};      // 10.10
inline constexpr MoneyField kNationalSavingsGross{30111};    // 10.11
inline constexpr MoneyField kOtherSavingsNet{30112};         // 10.12
inline constexpr MoneyField kOtherSavingsTax{30113};         // 10.13
inline constexpr MoneyField kOtherSavingsGross{30114};       // 10.14

inline constexpr MoneyField kCompanyDividends{30131};                      // 10.15
inline constexpr MoneyField kCompanyDividendsCredit{30132};                // 10.16
inline constexpr MoneyField kCompanyDividendsGross{30134};                 // 10.17
inline constexpr MoneyField kUnitTrustDividends{30135};                    // 10.18
inline constexpr MoneyField kUnitTrustDividendsCredit{30136};              // 10.19
inline constexpr MoneyField kUnitTrustDividendsGross{30137};               // 10.20
inline constexpr MoneyField kStockDividends{30138};                        // 10.21; also called scrip dividends
inline constexpr MoneyField kStockDividendsTax{30139};                     // 10.22
inline constexpr MoneyField kStockDividendsGross{30140};                   // 10.23
inline constexpr MoneyField kForeignIncomeDividends{30141};                // 10.24, until 1999 like the next five
inline constexpr MoneyField kForeignIncomeDividendsTax{30142};             // 10.25
inline constexpr MoneyField kForeignIncomeDividendsGross{30143};           // 10.26
inline constexpr MoneyField kUnitTrustForeignIncomeDividends{30144};       // 10.27
inline constexpr MoneyField kUnitTrustForeignIncomeDividendsTax{30145};    // 10.28
inline constexpr MoneyField kUnitTrustForeignIncomeDividendsGross{30146};  // 10.29
inline constexpr MoneyField kNonQualifyingDistributions{30147};            // 10.24
inline constexpr MoneyField kNonQualifyingDistributionsTax{30148};         // 10.25
inline constexpr MoneyField kNonQualifyingDistributionsGross{30149};       // 10.26
inline constexpr MoneyField kCloseCompanyLoansWrittenOff{30150};           // from 2020

// Question 11: pensions and benefits of the state.
inline constexpr auto& pensions_layout = fac_layout_30200_183;
inline constexpr AnswerField kHasPensionsOrBenefits{30200};
inline constexpr MoneyField kStatePension{30201};             // 11.1
inline constexpr MoneyField kBereavementAllowance{30202};     // 11.2; once the widow's pension
inline constexpr MoneyField kWidowedParentsAllowance{30203};  // 11.3
inline constexpr MoneyField kIndustrialDeathBenefit{30204};   // 11.4
inline constexpr MoneyField kJobseekersAllowance{30205};      // 11.5
inline constexpr MoneyField kCarersAllowance{30206};          // 11.6
inline constexpr MoneyField kStatutoryPay{30207};            // 11.7: for sickness or maternity, where the state paid it
inline constexpr MoneyField kIncapacityBenefitTax{30208};    // 11.8
inline constexpr MoneyField kIncapacityBenefit{30209};       // 11.9
inline constexpr MoneyField kFurtherStatePension{30215};     // from 2010; before, it counts in the state pension
inline constexpr MoneyField kOtherPensionsNet{30210};        // 11.10
inline constexpr MoneyField kOtherPensionsTax{30211};        // 11.11
inline constexpr MoneyField kOtherPensionsGross{30212};      // 11.12
inline constexpr MoneyField kOtherPensionsDeduction{30213};  // 11.13
inline constexpr AnswerField kHasPensionDatedAfterYear{30214};
inline constexpr std::array kStatePensionAndBenefits{
    kStatePension,    kBereavementAllowance, kWidowedParentsAllowance, kIndustrialDeathBenefit, kJobseekersAllowance,
    kCarersAllowance, kStatutoryPay,         kIncapacityBenefit,       kFurtherStatePension};

// Question 12: gains on life policies, and the like. The years are those of the only policy, 0 when there are several.
inline constexpr auto& life_policies_layout = fac_layout_30300_133;
inline constexpr AnswerField kHasPolicyGainsOrRefunds{30300};
inline constexpr MoneyField kMaintenanceReceived{30301};  // until 2000 like the next two
inline constexpr MoneyField kMaintenanceExempt{30302};
inline constexpr MoneyField kMaintenanceTaxable{30303};
inline constexpr NumberField kUntaxedPolicyYears{30304};     // 12.1
inline constexpr MoneyField kUntaxedPolicyGains{30305};      // 12.2
inline constexpr NumberField kTaxedPolicyYears{30306};       // 12.3
inline constexpr MoneyField kTaxedPolicyNotionalTax{30307};  // 12.4
inline constexpr MoneyField kTaxedPolicyGains{30308};        // 12.5
inline constexpr NumberField kVoidIsaPolicyYears{30314};     // 12.6
inline constexpr MoneyField kVoidIsaPolicyTax{30315};        // 12.7
inline constexpr MoneyField kVoidIsaPolicyGains{30316};      // 12.8
inline constexpr MoneyField kDeficiencyRelief{30310};        // 12.9
inline constexpr MoneyField kPensionRefundsNet{30311};       // 12.10: of surplus voluntary contributions
inline constexpr MoneyField kPensionRefundsTax{30312};       // 12.11
inline constexpr MoneyField kPensionRefundsGross{30313};     // 12.12

// Question 13: other income.
inline constexpr auto& other_income_layout = fac_layout_30400_82;
inline constexpr AnswerField kHasOtherIncome{30400};
inline constexpr MoneyField kOtherIncomeNet{30401};  // 13.1
inline constexpr AnswerField kBox13_1A{30407};
inline constexpr MoneyField kOtherIncomeTax{30402};             // 13.2
inline constexpr MoneyField kOtherIncomeGross{30403};           // 13.3
inline constexpr MoneyField kOtherLossesBroughtForward{30404};  // 13.4
inline constexpr MoneyField kOtherLossesUsed{30405};            // 13.5
inline constexpr MoneyField kOtherLossesCarriedForward{30406};  // 13.6
inline constexpr MoneyField kFurtherOtherLosses{30408};         // from 2014 like the next
inline constexpr MoneyField kOtherLossesAgainstIncome{30409};

// Question 14: pension contributions, all gross. "Claimed" is before the limit by earnings, "relief" after it.
inline constexpr auto& contributions_layout = fac_layout_30500_261;
inline constexpr AnswerField kHasPensionContributions{30500};
inline constexpr MoneyField kRetirementAnnuitiesPaid{30501};         // 14.1
inline constexpr MoneyField kRetirementAnnuitiesUsedEarlier{30502};  // 14.2
inline constexpr MoneyField kRetirementAnnuitiesCarriedBack{30503};  // 14.3
inline constexpr MoneyField kRetirementAnnuitiesBroughtBack{30504};  // 14.4
inline constexpr MoneyField kRetirementAnnuitiesClaimed{30505};
inline constexpr MoneyField kRetirementAnnuitiesRelief{30506};  // 14.5
// Personal pensions until 2001: of the self-employed, and of employees.
inline constexpr MoneyField kSelfEmployedPensionsPaid{30507};         // 14.6
inline constexpr MoneyField kSelfEmployedPensionsUsedEarlier{30508};  // 14.7
inline constexpr MoneyField kSelfEmployedPensionsCarriedBack{30509};  // 14.8
inline constexpr MoneyField kSelfEmployedPensionsBroughtBack{30510};  // 14.9
inline constexpr MoneyField kSelfEmployedPensionsClaimed{30511};
inline constexpr MoneyField kSelfEmployedPensionsRelief{30512};   // 14.10
inline constexpr MoneyField kEmployeePensionsPaid{30513};         // 14.11
inline constexpr MoneyField kEmployeePensionsUsedEarlier{30514};  // 14.12
inline constexpr MoneyField kEmployeePensionsCarriedBack{30515};  // 14.13
inline constexpr MoneyField kEmployeePensionsBroughtBack{30516};  // 14.14
inline constexpr MoneyField kEmployeePensionsClaimed{30517};
inline constexpr MoneyField kEmployeePensionsRelief{30518};  // 14.15
// From 2002: of everybody.
inline constexpr MoneyField kPersonalPensionsPaid{30521};          // 14.6
inline constexpr MoneyField kPersonalPensionsUsedEarlier{30522};   // 14.7
inline constexpr MoneyField kPersonalPensionsBroughtBack{30523};   // 14.8
inline constexpr MoneyField kPersonalPensionsRelief{30524};        // 14.9
inline constexpr MoneyField kEmployersSchemeContributions{30519};  // 14.10: not taken off the pay
inline constexpr MoneyField kVoluntaryContributions{30520};        // 14.11: free-standing

// Question 15: reliefs.
inline constexpr auto& reliefs_layout = fac_layout_30600_316;
inline constexpr AnswerField kClaimsReliefs{30600};
inline constexpr MoneyField kVocationalTraining{30601};         // until 2001
inline constexpr MoneyField kHomeLoanInterest{30602};           // until 2000
inline constexpr MoneyField kQualifyingLoanInterest{30603};     // 15.1
inline constexpr MoneyField kResidentialLoanInterest{30631};    // from 2019: for a partnership's residential property
inline constexpr MoneyField kMaintenanceRelief{30604};          // 15.2
inline constexpr DateField kFormerSpousesBirthday{30624};       // 15.2A
inline constexpr MoneyField kOldMaintenanceWithinLimit{30605};  // until 2000 like the next: under the rules before 1988
inline constexpr MoneyField kOldMaintenanceAboveLimit{30606};
inline constexpr MoneyField kVctSubscriptions{30607};  // 15.3
inline constexpr MoneyField kEisSubscriptions{30608};  // 15.4
inline constexpr MoneyField kSeisSubscriptions{30629};
inline constexpr MoneyField kSocialInvestments{30630};
inline constexpr MoneyField kCommunityInvestmentsOfEarlierYears{30614};  // 15.5
inline constexpr MoneyField kCommunityInvestmentsOfYear{30618};          // 15.6
inline constexpr MoneyField kCommunityInvestments{30619};                // 15.7
inline constexpr MoneyField kPostCessationAndOtherLosses{30611};         // 15.8
inline constexpr MoneyField kAnnualPayments{30616};                      // 15.9: net
inline constexpr MoneyField kDeathBenefitPayments{30612};                // 15.10: to a trade union or friendly society
inline constexpr MoneyField kWidowsAndOrphansRelief{30615};              // 15.11
inline constexpr MoneyField kBonusSecuritiesRelief{30613};               // 15.12

// Question 15A: giving to charity. Gift Aid is net.
inline constexpr AnswerField kHasGivenToCharity{30623};
inline constexpr MoneyField kEarlyPaymentsAndGifts{30609};  // covenants until 2000, shares until 2002
inline constexpr MoneyField kGiftAid{30610};                // 15A.1: paid in the year
inline constexpr MoneyField kOneOffGiftAid{30617};          // 15A.2: part of it
inline constexpr MoneyField kGiftAidCarriedBack{30625};     // part of it that counts in the year before
inline constexpr MoneyField kGiftAidBroughtBack{30620};     // from the year after
inline constexpr MoneyField kGiftAidForYear{30626};         // what counts in this year
inline constexpr MoneyField kGiftAidOutsideUk{30628};
inline constexpr MoneyField kSharesGiven{30621};
inline constexpr MoneyField kLandGiven{30622};
inline constexpr MoneyField kAssetsGivenOutsideUk{30627};

}  // namespace quay::main_return_page
