#pragma once

#include <array>

#include "records/field_lists.h"
#include "records/layouts.h"
#include "records/record_types.h"

// The records of an underwriter at Lloyd's. First those of the member's personal funds, which have the shapes of other
// savings: an account paid without tax has three levels, and a holding may be joint.
namespace quay::lloyds_institution {

inline constexpr YearRecordType kRecord{113};
inline constexpr auto& layout = fac_layout_760_275;

inline constexpr TextField kName{760};

}  // namespace quay::lloyds_institution

namespace quay::lloyds_untaxed_account {

inline constexpr YearRecordType kRecord{118};
inline constexpr auto& layout = fac_layout_4860_122;

inline constexpr TextField kNumber{4864};
inline constexpr DateField kOpened{4862};
inline constexpr DateField kClosed{4863};
inline constexpr MoneyField kPriorYearIncome{4865};
inline constexpr AnswerField kTaxpayerElection{4866};
inline constexpr AnswerField kRevenueElection{4867};

}  // namespace quay::lloyds_untaxed_account

namespace quay::lloyds_untaxed_interest {

inline constexpr YearRecordType kRecord{126};
inline constexpr auto& layout = fac_layout_767_36;

inline constexpr MoneyField kAmount{911};

}  // namespace quay::lloyds_untaxed_interest

namespace quay::lloyds_account {

inline constexpr YearRecordType kOfBank{119};
inline constexpr YearRecordType kOfBuildingSociety{120};
inline constexpr YearRecordType kOfDepositTaker{121};
inline constexpr YearRecordType kOfOtherPayer{122};
inline constexpr auto& layout = fac_layout_767_118;

inline constexpr AnswerField kIsPaidGross{1324};

}  // namespace quay::lloyds_account

namespace quay::lloyds_account_interest {

inline constexpr YearRecordType kOfBank{127};
inline constexpr YearRecordType kOfBuildingSociety{128};
inline constexpr YearRecordType kOfDepositTaker{129};
inline constexpr YearRecordType kOfOtherPayer{130};
inline constexpr auto& layout = fac_layout_767_54;

inline constexpr MoneyField kNet{1322};
inline constexpr MoneyField kPaidGross{1325};
inline constexpr MoneyField kTax{1326};

}  // namespace quay::lloyds_account_interest

namespace quay::lloyds_national_savings {

inline constexpr YearRecordType kRecord{117};
inline constexpr auto& layout = fac_layout_860_124;

inline constexpr NumberField kKind{861};

enum Kind { kTaxedBonds = 6 };  // any other pays without tax

}  // namespace quay::lloyds_national_savings

namespace quay::lloyds_national_savings_interest {

inline constexpr YearRecordType kRecord{125};
inline constexpr auto& layout = fac_layout_4812_42;

inline constexpr MoneyField kAmount{4810};  // after any tax
inline constexpr MoneyField kTax{4813};

}  // namespace quay::lloyds_national_savings_interest

namespace quay::lloyds_unit_trust {

inline constexpr YearRecordType kRecord{123};
inline constexpr auto& layout = fac_layout_1560_104;

}  // namespace quay::lloyds_unit_trust

namespace quay::lloyds_unit_trust_interest {

inline constexpr YearRecordType kRecord{132};
inline constexpr auto& layout = fac_layout_1610_40;

inline constexpr MoneyField kGross{1611};
inline constexpr MoneyField kTax{1612};

}  // namespace quay::lloyds_unit_trust_interest

// Of gilts and other securities.
namespace quay::lloyds_securities_interest {

inline constexpr YearRecordType kRecord{131};
inline constexpr auto& layout = fac_layout_9980_42;

inline constexpr MoneyField kNet{9980};
inline constexpr MoneyField kTax{9982};

}  // namespace quay::lloyds_securities_interest

namespace quay::lloyds_accrued_charge {

inline constexpr YearRecordType kRecord{150};
inline constexpr auto& layout = fac_layout_3170_50;

inline constexpr MoneyField kAmount{3172};
inline constexpr MoneyField kFurtherAmount{3173};

}  // namespace quay::lloyds_accrued_charge

namespace quay::lloyds_accrued_relief {

inline constexpr YearRecordType kRecord{10042};
inline constexpr auto& layout = fac_layout_3270_50;

inline constexpr MoneyField kAmount{3272};
inline constexpr MoneyField kFurtherAmount{3273};

}  // namespace quay::lloyds_accrued_relief

// Comes off the interest like the one before.
namespace quay::lloyds_other_relief {

inline constexpr YearRecordType kRecord{10043};
inline constexpr auto& layout = fac_layout_10200_186;

inline constexpr MoneyField kAmount{10206};

}  // namespace quay::lloyds_other_relief

// Of a UK company.
namespace quay::lloyds_dividend {

inline constexpr YearRecordType kRecord{136};
inline constexpr auto& layout = fac_layout_1413_42;

inline constexpr AnswerField kKind{1415};
inline constexpr MoneyField kAmount{1410};
inline constexpr MoneyField kTax{1411};  // its credit, or notional tax
inline constexpr DateField kPaid{1412};

enum Kind : char { kCash = 'C', kStock = 'S', kForeignIncome = 'F' };

}  // namespace quay::lloyds_dividend

namespace quay::lloyds_unit_trust_dividend {

inline constexpr YearRecordType kRecord{137};
inline constexpr auto& layout = fac_layout_1510_42;

inline constexpr AnswerField kKind{1515};  // as of lloyds_dividend, but never stock
inline constexpr MoneyField kAmount{1510};
inline constexpr MoneyField kTax{1511};
inline constexpr DateField kPaid{1512};

}  // namespace quay::lloyds_unit_trust_dividend

namespace quay::lloyds_distribution {

inline constexpr YearRecordType kRecord{138};
inline constexpr auto& layout = fac_layout_7160_42;

inline constexpr MoneyField kAmount{7160};
inline constexpr MoneyField kTax{7161};
inline constexpr DateField kPaid{7162};
inline constexpr AnswerField kIsQualifying{7165};  // so it counts as a dividend

}  // namespace quay::lloyds_distribution

namespace quay::lloyds_foreign_company {

inline constexpr YearRecordType kRecord{140};
inline constexpr auto& layout = fac_layout_9800_284;

inline constexpr AnswerField kHasNoCredit{9815};  // on its dividends of 2009 to 2016

}  // namespace quay::lloyds_foreign_company

namespace quay::lloyds_foreign_income {

inline constexpr YearRecordType kOfInterest{142};
inline constexpr YearRecordType kOfDividends{143};  // below their company
inline constexpr YearRecordType kOfOtherIncome{144};
inline constexpr auto& layout = fac_layout_9830_66;

inline constexpr MoneyField kAmount{9830};  // before tax; dividends from 2009 after it
inline constexpr MoneyField kTaxAbroad{9831};
inline constexpr MoneyField kUkTax{9834};
inline constexpr DateField kPaid{9832};

}  // namespace quay::lloyds_foreign_income

// One a year, like the next three. Box numbers are those of the paper return.
namespace quay::lloyds_receipts {

inline constexpr YearRecordType kRecord{145};
inline constexpr auto& layout = fac_layout_10000_90;

inline constexpr MoneyField kSyndicateProfits{10000};  // 3L.56
inline constexpr MoneyField kReserveFundWithdrawal{10001};
inline constexpr MoneyField kStopLossRecoveries{10002};
inline constexpr MoneyField kCompensation{10003};          // 3L.58A
inline constexpr MoneyField kSyndicatesForeignTax{10004};  // from 1998 no receipt
inline constexpr MoneyField kForeignTaxRepaid{10005};
inline constexpr MoneyField kBox3L58D{10006};
inline constexpr MoneyField kOtherReceipts{10007};
inline constexpr MoneyField kTotal{10008};  // until 2009; may be left out

}  // namespace quay::lloyds_receipts

namespace quay::lloyds_expenses {

inline constexpr YearRecordType kRecord{146};
inline constexpr auto& layout = fac_layout_10050_140;

inline constexpr MoneyField kSyndicateLosses{10050};  // 3L.61
inline constexpr MoneyField kReserveFundTransfer{10051};
inline constexpr MoneyField kStopLossPremiums{10052};
inline constexpr MoneyField kQuotaSharePremiums{10053};
inline constexpr MoneyField kBox3L65{10062};                   // until 1998
inline constexpr MoneyField kEstateProtectionPremiums{10054};  // 3L.66
inline constexpr MoneyField kLoanInterest{10055};
inline constexpr MoneyField kAssociationExpenses{10056};
inline constexpr MoneyField kAgentsCommission{10057};  // 3L.68A, like the next
inline constexpr MoneyField kAgentsCommissionOf1997{10063};
inline constexpr MoneyField kGuaranteeFees{10058};  // 3L.69
inline constexpr MoneyField kAccountancyFees{10059};
inline constexpr MoneyField kOtherExpenses{10060};
inline constexpr MoneyField kTotal{10061};  // until 2007; may be left out

inline constexpr std::array kAll{kSyndicateLosses,  kReserveFundTransfer,      kStopLossPremiums, kQuotaSharePremiums,
                                 kBox3L65,          kEstateProtectionPremiums, kLoanInterest,     kAssociationExpenses,
                                 kAgentsCommission, kAgentsCommissionOf1997,   kGuaranteeFees,    kAccountancyFees,
                                 kOtherExpenses};

}  // namespace quay::lloyds_expenses

namespace quay::lloyds_foreign_tax {

inline constexpr YearRecordType kRecord{151};
inline constexpr auto& layout = fac_layout_10250_42;

inline constexpr MoneyField kUnitedStates{10250};
inline constexpr MoneyField kCanada{10251};
inline constexpr MoneyField kFurtherPayments{10252};
inline constexpr MoneyField kBox3L79{10253};        // counts in no total
inline constexpr AnswerField kClaimsRelief{10254};  // else the tax comes off the profit

}  // namespace quay::lloyds_foreign_tax

namespace quay::lloyds_losses {

inline constexpr YearRecordType kRecord{147};
inline constexpr auto& layout = fac_layout_10100_50;

inline constexpr MoneyField kAgainstIncome{10100};  // of the year's loss, like the next
inline constexpr MoneyField kCarriedBack{10101};
inline constexpr MoneyField kBroughtForward{10104};  // from 2008
inline constexpr MoneyField kToUse{10103};           // of what is brought forward; until 2007 all of it
inline constexpr MoneyField kCarriedForward{10102};  // written by the step

}  // namespace quay::lloyds_losses

namespace quay::lloyds_notes {

inline constexpr YearRecordType kRecord{148};
inline constexpr auto& layout = fac_layout_10150_825;

inline constexpr TextField kFirstLine{10160};  // of the paper pages

}  // namespace quay::lloyds_notes

// The income of an underwriter at Lloyd's.
namespace quay::lloyds_page {

inline constexpr ReturnRecordType kRecord{15};
inline constexpr auto& layout = fac_layout_49205_1214;

// UK interest
inline constexpr MoneyField kUntaxedInterest{49205};
inline constexpr MoneyField kTaxedInterestNet{49210};
inline constexpr MoneyField kTaxedInterestTax{49215};
inline constexpr MoneyField kTaxedInterest{49220};
inline constexpr TaxedRow kTaxedInterestRow{kTaxedInterestNet, kTaxedInterestTax, kTaxedInterest};
inline constexpr MoneyField kNationalSavingsNet{49225};
inline constexpr MoneyField kNationalSavingsTax{49230};
inline constexpr MoneyField kNationalSavings{49235};
inline constexpr TaxedRow kNationalSavingsRow{kNationalSavingsNet, kNationalSavingsTax, kNationalSavings};
inline constexpr MoneyField kUnitTrustInterestNet{49240};
inline constexpr MoneyField kUnitTrustInterestTax{49245};
inline constexpr MoneyField kUnitTrustInterest{49250};
inline constexpr TaxedRow kUnitTrustInterestRow{kUnitTrustInterestNet, kUnitTrustInterestTax, kUnitTrustInterest};
inline constexpr MoneyField kSecuritiesNet{49255};
inline constexpr MoneyField kSecuritiesTax{49260};
inline constexpr MoneyField kSecurities{49265};
inline constexpr TaxedRow kSecuritiesRow{kSecuritiesNet, kSecuritiesTax, kSecurities};
inline constexpr MoneyField kTaxOnUkInterest{49270};
inline constexpr MoneyField kUkInterest{49275};
inline constexpr MoneyField kAccruedCharges{49280};
inline constexpr MoneyField kAccruedReliefs{49285};
inline constexpr MoneyField kAccruedIncome{49290};  // may be below 0
inline constexpr MoneyField kUkInterestAfterAccruals{49295};

// UK dividends. The earlier ones are those of 2000 that were paid before 6 April 1999. In 2017 their net boxes repeat
// what was paid before 6 April 2016.
inline constexpr MoneyField kCompanyDividendsNet{49300};
inline constexpr MoneyField kCompanyDividendsTax{49310};
inline constexpr MoneyField kCompanyDividends{49320};
inline constexpr TaxedRow kCompanyDividendsRow{kCompanyDividendsNet, kCompanyDividendsTax, kCompanyDividends};
inline constexpr MoneyField kEarlierCompanyDividendsNet{49305};
inline constexpr MoneyField kEarlierCompanyDividendsTax{49315};
inline constexpr MoneyField kEarlierCompanyDividends{49325};
inline constexpr TaxedRow kEarlierCompanyDividendsRow{kEarlierCompanyDividendsNet, kEarlierCompanyDividendsTax,
                                                      kEarlierCompanyDividends};
inline constexpr MoneyField kUnitTrustDividendsNet{49330};
inline constexpr MoneyField kUnitTrustDividendsTax{49340};
inline constexpr MoneyField kUnitTrustDividends{49350};
inline constexpr TaxedRow kUnitTrustDividendsRow{kUnitTrustDividendsNet, kUnitTrustDividendsTax, kUnitTrustDividends};
inline constexpr MoneyField kEarlierUnitTrustDividendsNet{49335};
inline constexpr MoneyField kEarlierUnitTrustDividendsTax{49345};
inline constexpr MoneyField kEarlierUnitTrustDividends{49355};
inline constexpr TaxedRow kEarlierUnitTrustDividendsRow{kEarlierUnitTrustDividendsNet, kEarlierUnitTrustDividendsTax,
                                                        kEarlierUnitTrustDividends};
inline constexpr MoneyField kTaxCredits{49360};
inline constexpr MoneyField kTaxOnEarlierDividends{49365};
inline constexpr MoneyField kDividends{49370};  // with their tax credits
inline constexpr MoneyField kEarlierDividends{49375};

// Those with notional tax
inline constexpr MoneyField kStockDividendsNet{49380};
inline constexpr MoneyField kStockDividendsTax{49390};
inline constexpr MoneyField kStockDividends{49400};
inline constexpr TaxedRow kStockDividendsRow{kStockDividendsNet, kStockDividendsTax, kStockDividends};
inline constexpr MoneyField kEarlierStockDividendsNet{49385};
inline constexpr MoneyField kEarlierStockDividendsTax{49395};
inline constexpr MoneyField kEarlierStockDividends{49405};
inline constexpr TaxedRow kEarlierStockDividendsRow{kEarlierStockDividendsNet, kEarlierStockDividendsTax,
                                                    kEarlierStockDividends};
inline constexpr MoneyField kForeignIncomeDividendsNet{49410};
inline constexpr MoneyField kForeignIncomeDividendsTax{49415};
inline constexpr MoneyField kForeignIncomeDividends{49420};
inline constexpr TaxedRow kForeignIncomeDividendsRow{kForeignIncomeDividendsNet, kForeignIncomeDividendsTax,
                                                     kForeignIncomeDividends};
inline constexpr MoneyField kUnitTrustForeignIncomeDividendsNet{49425};
inline constexpr MoneyField kUnitTrustForeignIncomeDividendsTax{49430};
inline constexpr MoneyField kUnitTrustForeignIncomeDividends{49435};
inline constexpr TaxedRow kUnitTrustForeignIncomeDividendsRow{
    kUnitTrustForeignIncomeDividendsNet, kUnitTrustForeignIncomeDividendsTax, kUnitTrustForeignIncomeDividends};
inline constexpr MoneyField kDistributionsNet{49440};
inline constexpr MoneyField kDistributionsTax{49450};
inline constexpr MoneyField kDistributions{49460};  // that don't qualify
inline constexpr TaxedRow kDistributionsRow{kDistributionsNet, kDistributionsTax, kDistributions};
inline constexpr MoneyField kEarlierDistributionsNet{49445};
inline constexpr MoneyField kEarlierDistributionsTax{49455};
inline constexpr MoneyField kEarlierDistributions{49465};
inline constexpr TaxedRow kEarlierDistributionsRow{kEarlierDistributionsNet, kEarlierDistributionsTax,
                                                   kEarlierDistributions};
inline constexpr MoneyField kNotionalTax{49470};
inline constexpr MoneyField kEarlierNotionalTax{49475};
inline constexpr MoneyField kDividendsWithNotionalTax{49480};
inline constexpr MoneyField kEarlierDividendsWithNotionalTax{49485};

// Income from abroad. The amount is before tax; from 2009 that of dividends is after it, and their net box adds the
// tax credit.
struct ForeignRow {
  MoneyField net, foreign_tax, uk_tax, amount;
};
inline constexpr MoneyField kForeignInterestNet{49500};
inline constexpr MoneyField kForeignTaxOnForeignInterest{49505};
inline constexpr MoneyField kUkTaxOnForeignInterest{49510};
inline constexpr MoneyField kForeignInterest{49515};
inline constexpr ForeignRow kForeignInterestRow{kForeignInterestNet, kForeignTaxOnForeignInterest,
                                                kUkTaxOnForeignInterest, kForeignInterest};
inline constexpr MoneyField kOtherForeignIncomeNet{49520};
inline constexpr MoneyField kForeignTaxOnOtherForeignIncome{49525};
inline constexpr MoneyField kUkTaxOnOtherForeignIncome{49530};
inline constexpr MoneyField kOtherForeignIncome{49535};
inline constexpr ForeignRow kOtherForeignIncomeRow{kOtherForeignIncomeNet, kForeignTaxOnOtherForeignIncome,
                                                   kUkTaxOnOtherForeignIncome, kOtherForeignIncome};
inline constexpr MoneyField kForeignDividendsNet{49540};
inline constexpr MoneyField kForeignTaxOnForeignDividends{49550};
inline constexpr MoneyField kUkTaxOnForeignDividends{49560};
inline constexpr MoneyField kForeignDividends{49570};
inline constexpr ForeignRow kForeignDividendsRow{kForeignDividendsNet, kForeignTaxOnForeignDividends,
                                                 kUkTaxOnForeignDividends, kForeignDividends};
inline constexpr MoneyField kEarlierForeignDividendsNet{49545};
inline constexpr MoneyField kForeignTaxOnEarlierForeignDividends{49555};
inline constexpr MoneyField kUkTaxOnEarlierForeignDividends{49565};
inline constexpr MoneyField kEarlierForeignDividends{49575};
inline constexpr ForeignRow kEarlierForeignDividendsRow{kEarlierForeignDividendsNet,
                                                        kForeignTaxOnEarlierForeignDividends,
                                                        kUkTaxOnEarlierForeignDividends, kEarlierForeignDividends};
inline constexpr MoneyField kForeignTaxOnFunds{49580};
inline constexpr MoneyField kUkTaxOnForeignIncome{49585};  // from 2005 with that on dividends
inline constexpr MoneyField kForeignIncome{49590};
inline constexpr MoneyField kIncomeOfFunds{49595};  // from here and abroad

// Receipts
inline constexpr MoneyField kSyndicateProfits{49600};
inline constexpr MoneyField kReserveFundWithdrawal{49605};
inline constexpr MoneyField kStopLossRecoveries{49610};
inline constexpr MoneyField kCompensation{49615};
inline constexpr MoneyField kSyndicatesForeignTax{49620};
inline constexpr MoneyField kForeignTaxRepaid{49625};
inline constexpr MoneyField kBox3L58D{49630};
inline constexpr MoneyField kOtherReceipts{49635};
inline constexpr std::array kAllReceipts{kSyndicateProfits, kReserveFundWithdrawal, kStopLossRecoveries,
                                         kCompensation,     kForeignTaxRepaid,      kBox3L58D,
                                         kOtherReceipts};
inline constexpr MoneyField kReceipts{49640};
inline constexpr MoneyField kIncome{49645};  // with that of the funds

// Expenses, in the order of lloyds_expenses::kAll
inline constexpr MoneyField kSyndicateLosses{49700};
inline constexpr MoneyField kReserveFundTransfer{49705};
inline constexpr MoneyField kStopLossPremiums{49710};
inline constexpr MoneyField kQuotaSharePremiums{49715};
inline constexpr MoneyField kBox3L65{49720};
inline constexpr MoneyField kEstateProtectionPremiums{49725};
inline constexpr MoneyField kLoanInterest{49730};
inline constexpr MoneyField kAssociationExpenses{49735};
inline constexpr MoneyField kAgentsCommission{49740};
inline constexpr MoneyField kAgentsCommissionOf1997{49745};
inline constexpr MoneyField kGuaranteeFees{49750};
inline constexpr MoneyField kAccountancyFees{49755};
inline constexpr MoneyField kOtherExpenses{49760};
inline constexpr std::array kAllExpenses{
    kSyndicateLosses,  kReserveFundTransfer,      kStopLossPremiums, kQuotaSharePremiums,
    kBox3L65,          kEstateProtectionPremiums, kLoanInterest,     kAssociationExpenses,
    kAgentsCommission, kAgentsCommissionOf1997,   kGuaranteeFees,    kAccountancyFees,
    kOtherExpenses};
inline constexpr MoneyField kExpenses{49765};

// Foreign tax
inline constexpr MoneyField kForeignTaxOnFundsAgain{49800};
inline constexpr MoneyField kUnitedStatesTax{49805};
inline constexpr MoneyField kCanadianTax{49810};
inline constexpr MoneyField kSyndicatesForeignTaxAgain{49815};
inline constexpr MoneyField kFurtherForeignTax{49820};
inline constexpr MoneyField kForeignTax{49825};
inline constexpr MoneyField kBox3L79{49830};
inline constexpr AnswerField kClaimsForeignTaxRelief{49835};

// A loss
inline constexpr MoneyField kLoss{49905};
inline constexpr MoneyField kForeignTaxInLoss{49910};
inline constexpr MoneyField kAllowableLoss{49915};
inline constexpr MoneyField kLossAgainstIncome{49920};
inline constexpr MoneyField kLossCarriedBack{49925};
inline constexpr MoneyField kLossLeft{49930};

// A profit
inline constexpr MoneyField kProfit{49935};
inline constexpr MoneyField kLossBroughtForwardUsed{49940};
inline constexpr MoneyField kForeignTaxDeducted{49945};
inline constexpr MoneyField kTaxableProfit{49950};

inline constexpr AnswerField kIsExceptedFromClass4{49955};
inline constexpr AnswerField kDefersClass4{49956};
inline constexpr MoneyField kClass4Adjustment{49960};

}  // namespace quay::lloyds_page
