#pragma once

#include <array>

#include "records/layouts.h"
#include "records/record_types.h"

// Trades. What was entered stands among the business records, under {client, type, number of the accounting period or
// tax year, involvement, 0}. A partnership has records of the same layout under types of its own: kPartnersRecord.

// Of an accounting period

namespace quay::business_details {

inline constexpr BusinessRecordType kRecord{1};
inline constexpr BusinessRecordType kPartnersRecord{62};
inline constexpr auto& layout = fac_layout_1_419;

inline constexpr AnswerField kBox3_8{1};  // of 1997 and 1998
inline constexpr AnswerField kFollowsLastAccounts{2};
inline constexpr AnswerField kKeepsPeriodsApart{8};  // in 1997, on the return
inline constexpr AnswerField kOmitsBalanceSheet{9};
inline constexpr AnswerField kNameOrAddressChanged{10};  // 'N': what differs was a mistake
inline constexpr AnswerField kAccountingDateChangedForGood{11};
inline constexpr AnswerField kAccountingDateChangedAgain{12};
inline constexpr AnswerField kOtherExpensesChecked{13};
inline constexpr AnswerField kCountsAsTwelveMonths{14};  // accounts of 52 or 53 weeks
inline constexpr NumberField kWantsFullPages{15};
inline constexpr NumberField kOtherThanUsualBasis{18};  // not 0: the cash basis until 2024, accruals from 2025
inline constexpr NumberField kWantsPagesDespiteAllowance{20};

}  // namespace quay::business_details

namespace quay::trade_accounts {

inline constexpr BusinessRecordType kRecord{2};
inline constexpr auto& layout = fac_layout_50_834;

inline constexpr AnswerField kExcludesVat{50};  // 'N': the figures include it; blank: not registered
inline constexpr MoneyField kTurnover{51};
inline constexpr MoneyField kOtherIncome{53};
inline constexpr AnswerField kClaimsTradingAllowance{130};  // 'N': decided against it
inline constexpr MoneyField kTradingAllowance{131};
inline constexpr MoneyField kSupportSchemeGrant{133};  // of 2021 and 2022

inline constexpr MoneyField kCostOfGoods{100};
inline constexpr MoneyField kSubcontractors{101};
inline constexpr MoneyField kOtherDirectCosts{102};
inline constexpr std::array kDirectCosts{kCostOfGoods, kSubcontractors, kOtherDirectCosts};

inline constexpr MoneyField kWages{103};
inline constexpr MoneyField kPremises{104};
inline constexpr MoneyField kRepairs{105};
inline constexpr MoneyField kOffice{106};
inline constexpr MoneyField kMotor{107};
inline constexpr MoneyField kTravel{108};
inline constexpr MoneyField kAdvertising{109};
inline constexpr MoneyField kEntertainment{116};
inline constexpr MoneyField kProfessionalFees{110};
inline constexpr MoneyField kBadDebts{111};
inline constexpr MoneyField kInterest{112};
inline constexpr MoneyField kFinanceCharges{113};
inline constexpr MoneyField kDepreciation{114};
inline constexpr MoneyField kOtherExpenses{115};
inline constexpr std::array kExpenses{kWages,    kPremises,       kRepairs,       kOffice,           kMotor,
                                      kTravel,   kAdvertising,    kEntertainment, kProfessionalFees, kBadDebts,
                                      kInterest, kFinanceCharges, kDepreciation,  kOtherExpenses};
inline constexpr MoneyField kTotalExpenses{129};  // stands alone where their kinds aren't told apart

inline constexpr MoneyField kDisallowableCostOfGoods{70};
inline constexpr MoneyField kDisallowableSubcontractors{71};
inline constexpr MoneyField kDisallowableOtherDirectCosts{72};
inline constexpr MoneyField kDisallowableWages{73};
inline constexpr MoneyField kDisallowablePremises{74};
inline constexpr MoneyField kDisallowableRepairs{75};
inline constexpr MoneyField kDisallowableOffice{76};
inline constexpr MoneyField kDisallowableMotor{77};
inline constexpr MoneyField kDisallowableTravel{78};
inline constexpr MoneyField kDisallowableAdvertising{79};
inline constexpr MoneyField kDisallowableEntertainment{86};
inline constexpr MoneyField kDisallowableProfessionalFees{80};
inline constexpr MoneyField kDisallowableBadDebts{81};
inline constexpr MoneyField kDisallowableInterest{82};
inline constexpr MoneyField kDisallowableFinanceCharges{83};
inline constexpr MoneyField kDisallowableDepreciation{84};
inline constexpr MoneyField kDisallowableOtherExpenses{85};
inline constexpr std::array kDisallowable{
    kDisallowableCostOfGoods,  kDisallowableSubcontractors, kDisallowableOtherDirectCosts,
    kDisallowableWages,        kDisallowablePremises,       kDisallowableRepairs,
    kDisallowableOffice,       kDisallowableMotor,          kDisallowableTravel,
    kDisallowableAdvertising,  kDisallowableEntertainment,  kDisallowableProfessionalFees,
    kDisallowableBadDebts,     kDisallowableInterest,       kDisallowableFinanceCharges,
    kDisallowableDepreciation, kDisallowableOtherExpenses};

}  // namespace quay::trade_accounts

// To the net profit of the accounts.
namespace quay::trade_adjustments {

inline constexpr BusinessRecordType kRecord{3};
inline constexpr auto& layout = fac_layout_250_44;

inline constexpr MoneyField kAdditions{250};
inline constexpr MoneyField kDeductions{252};

}  // namespace quay::trade_adjustments

namespace quay::capital_allowances {

inline constexpr BusinessRecordType kRecord{4};
inline constexpr auto& layout = fac_layout_300_434;

inline constexpr MoneyField kTotalAllowances{319};
inline constexpr MoneyField kTotalCharges{339};

// Until 2007. The last one later says of which allowances no other kind is right.
inline constexpr MoneyField kCars{300};
inline constexpr MoneyField kPlant{301};
inline constexpr MoneyField kBuildings{302};
inline constexpr MoneyField kOtherAssets{303};
inline constexpr std::array kAllowancesUntil2007{kCars, kPlant, kBuildings, kOtherAssets};
inline constexpr MoneyField kChargeOnCars{320};
inline constexpr MoneyField kChargeOnPlant{321};
inline constexpr MoneyField kChargeOnBuildings{322};
inline constexpr MoneyField kChargeOnOtherAssets{323};
inline constexpr std::array kChargesUntil2007{kChargeOnCars, kChargeOnPlant, kChargeOnBuildings, kChargeOnOtherAssets};
inline constexpr AnswerField kIncludesEnhancedAllowances{340};

// From 2008. Client files give the total as the main allowances too, and the others only tell it apart.
inline constexpr MoneyField kMainAllowances{341};
inline constexpr MoneyField kRestrictedCars{342};
inline constexpr MoneyField kRenovatedPremises{343};
inline constexpr MoneyField kEnhancedAllowances{344};
inline constexpr MoneyField kBalancingAllowances{345};
inline constexpr MoneyField kAgriculturalBuildings{304};
inline constexpr MoneyField kIndustrialBuildings{305};
inline constexpr std::array kAllowancesOf2008{kMainAllowances,     kRestrictedCars,      kRenovatedPremises,
                                              kEnhancedAllowances, kBalancingAllowances, kAgriculturalBuildings,
                                              kIndustrialBuildings};
inline constexpr MoneyField kAnnualInvestment{306};
inline constexpr MoneyField kMainRatePool{307};
inline constexpr MoneyField kSmallPools{308};
inline constexpr MoneyField kSpecialRatePool{309};
inline constexpr std::array kAllowancesAddedIn2009{kAnnualInvestment, kMainRatePool, kSmallPools, kSpecialRatePool};
inline constexpr MoneyField kZeroEmissionGoodsVehicles{310};
inline constexpr MoneyField kStructuresAndBuildings{334};
inline constexpr MoneyField kChargePoints{335};
inline constexpr MoneyField kFreeportStructures{337};
inline constexpr MoneyField kZeroEmissionCars{338};
inline constexpr MoneyField kChargeOnRenovatedPremises{347};
inline constexpr MoneyField kOtherCharges{348};

}  // namespace quay::capital_allowances

namespace quay::trade_balance_sheet {

inline constexpr BusinessRecordType kRecord{8};
inline constexpr auto& layout = fac_layout_550_180;

inline constexpr MoneyField kPlantAndVehicles{550};
inline constexpr MoneyField kOtherFixedAssets{551};
inline constexpr MoneyField kStock{552};
inline constexpr MoneyField kDebtors{553};
inline constexpr MoneyField kBank{554};
inline constexpr MoneyField kCash{555};
inline constexpr MoneyField kOtherCurrentAssets{556};  // until 2007 they stand with the debtors
inline constexpr std::array kAssets{kPlantAndVehicles,  kOtherFixedAssets, kStock, kDebtors, kBank, kCash,
                                    kOtherCurrentAssets};

inline constexpr MoneyField kCreditors{570};
inline constexpr MoneyField kLoans{571};
inline constexpr MoneyField kOtherLiabilities{572};
inline constexpr std::array kLiabilities{kCreditors, kLoans, kOtherLiabilities};

inline constexpr MoneyField kOpeningCapital{590};
inline constexpr MoneyField kCapitalIntroduced{592};
inline constexpr MoneyField kDrawings{593};

}  // namespace quay::trade_balance_sheet

// Of a tax year

namespace quay::trade_year {

inline constexpr BusinessRecordType kRecord{5};
inline constexpr BusinessRecordType kPartnersRecord{57};
inline constexpr auto& layout = fac_layout_2400_282;

inline constexpr MoneyField kShareUnderOldRules{2400};  // a partner's, of the profit on which the firm was assessed
inline constexpr MoneyField kBasisAdjustment{350};      // in place of the one that is worked out
inline constexpr MoneyField kAveragingAdjustment{351};  // marked as computed: averaging is claimed
inline constexpr MoneyField kOtherBusinessIncome{357};
inline constexpr MoneyField kCatchUpCharge{359};
inline constexpr NumberField kAveragingYears{361};
inline constexpr MoneyField kDisguisedRemuneration{381};
inline constexpr MoneyField kProfitUnderForeignIncomeClaim{383};

inline constexpr MoneyField kLossUnderForeignIncomeClaim{384};
inline constexpr MoneyField kLossAgainstIncome{352};
inline constexpr MoneyField kLossCarriedBack{353};
inline constexpr MoneyField kLossUsedOtherwise{358};
inline constexpr MoneyField kLossCarriedForward{354};  // of this year's loss
inline constexpr MoneyField kLossBroughtForward{355};
inline constexpr MoneyField kLossBroughtForwardUsed{356};
inline constexpr AnswerField kSetsLossAgainstAveragedYears{362};
inline constexpr MoneyField kLossAgainstAveragedYears{363};  // of that brought forward; as far as it can be
// The claims: one to four years back.
inline constexpr std::array kLossAgainstEachAveragedYear{MoneyField{364}, MoneyField{365}, MoneyField{366},
                                                         MoneyField{367}};

}  // namespace quay::trade_year

// Of the client; older data has it for a trade or a partnership.
namespace quay::class_4_details {

inline constexpr BusinessRecordType kRecord{800};
inline constexpr BusinessRecordType kTradesRecord{6};
inline constexpr BusinessRecordType kPartnersRecord{51};
inline constexpr auto& layout = fac_layout_450_60;

inline constexpr AnswerField kExcepted{450};
inline constexpr MoneyField kAdjustment{451};  // comes off the profits
inline constexpr AnswerField kDeferred{452};
inline constexpr AnswerField kPaysThoughNotResident{453};

}  // namespace quay::class_4_details

namespace quay::trade_tax_deducted {

inline constexpr BusinessRecordType kRecord{7};
inline constexpr auto& layout = fac_layout_500_32;

inline constexpr MoneyField kByContractors{500};
inline constexpr MoneyField kOtherTax{501};

}  // namespace quay::trade_tax_deducted

// Profit that was taxed twice, and waits for relief.
namespace quay::trade_overlap {

inline constexpr BusinessRecordType kRecord{10};
inline constexpr BusinessRecordType kPartnersRecord{59};
inline constexpr auto& layout = fac_layout_3000_130;

inline constexpr NumberField kDaysBroughtForward{3000};
inline constexpr MoneyField kBroughtForward{3001};
inline constexpr NumberField kDaysRelieved{3004};
inline constexpr MoneyField kRelieved{3005};
inline constexpr NumberField kDaysCarriedForward{3008};
inline constexpr MoneyField kCarriedForward{3009};

// Of a partner's untaxed income.
inline constexpr NumberField kUntaxedDaysBroughtForward{3002};
inline constexpr MoneyField kUntaxedBroughtForward{3003};
inline constexpr MoneyField kRelievedOnUkSavings{3013};  // these four in 2024
inline constexpr MoneyField kRelievedOnForeignSavings{3014};
inline constexpr MoneyField kRelievedOnUntaxedIncome{3015};
inline constexpr MoneyField kRelievedOnOtherIncome{3016};

}  // namespace quay::trade_overlap

// A part of the profit that bore foreign tax. Several a year: the key ends in a running number.
namespace quay::trade_taxed_income {

inline constexpr BusinessRecordType kRecord{11};
inline constexpr BusinessRecordType kPartnersRecord{60};
inline constexpr auto& layout = fac_layout_3100_142;

inline constexpr AnswerField kClaimsRelief{3100};
inline constexpr TextField kCountryUntil2007{3103};
inline constexpr TextField kCountry{3107};
inline constexpr MoneyField kGross{3104};
inline constexpr MoneyField kTax{3105};
inline constexpr AnswerField kKind{3108};  // of a partner's income; otherwise it is the trade's
inline constexpr char kInterest = 'I', kDividends = 'D';

}  // namespace quay::trade_taxed_income

// In the file of business options, under {business, kOptions, 0, 0}.
namespace quay::trade_options {

inline constexpr std::int32_t kOptions = 6;
inline const Layout& layout() {
  static const Layout options("trade options", 49, "401 T41 at 0; 402-403 2L at 41");
  return options;
}

inline constexpr NumberField kBits{402};
inline constexpr std::int32_t kOpeningYearsOnActualBasis = 0x2;
inline constexpr std::int32_t kClosingYearsOnActualBasis = 0x4;
inline constexpr std::int32_t kCeasesUnderTransitionalRule = 0x20;
inline constexpr std::int32_t kLeftOut = 0x100000;

}  // namespace quay::trade_options

// What the run works out, in the return data

// The figures that the pages of a trade, a basis period, a relevant period and an accounting period share. A trade's
// are the sums of its basis periods'.
namespace quay::trade_figures {

inline constexpr MoneyField kProfit{33050};  // of a basis period until 2024: below zero for a loss
inline constexpr MoneyField kLoss{33051};
inline constexpr MoneyField kBalancingCharges{33052};
inline constexpr MoneyField kCapitalAllowances{33053};
inline constexpr MoneyField kBasisAdjustment{33054};
inline constexpr MoneyField kAveragingAdjustment{33055};
inline constexpr MoneyField kLossAgainstIncome{33056};
inline constexpr MoneyField kLossCarriedBack{33057};
inline constexpr MoneyField kLossCarriedForward{33058};  // of this year's loss
inline constexpr MoneyField kLossBroughtForward{33059};
inline constexpr MoneyField kLossBroughtForwardUsed{33060};
inline constexpr MoneyField kTradingProfit{33061};  // what is taxed, with the year's transition profit
inline constexpr MoneyField kOtherBusinessIncome{33062};
inline constexpr MoneyField kDeductedByContractors{33063};

// Of basis periods and accounting periods.
inline constexpr NumberField kClaimsTradingAllowance{33065};
inline constexpr MoneyField kTradingAllowance{33066};

// Of trades and basis periods.
inline constexpr MoneyField kTransitionPartProfit{33074};
inline constexpr MoneyField kOverlapAgainstTransitionPart{33075};
inline constexpr MoneyField kTransitionPartAfterOverlap{33077};
inline constexpr MoneyField kTransitionProfit{33076};  // in 2024 all that is spread, from 2025 the year's part of it
inline constexpr MoneyField kTransitionProfitOf2024{33078};
inline constexpr MoneyField kLossAgainstTransitionProfit{33079};
inline constexpr MoneyField kProfitOfTransitionYear{33082};

}  // namespace quay::trade_figures

// Key {client, 4, business}.
namespace quay::trade_page {

inline constexpr ReturnRecordType kRecord{4};
inline constexpr auto& layout = fac_layout_33000_398;
using namespace trade_figures;

inline constexpr NumberField kBusiness{33000};
inline constexpr DateField kCommenced{33001};
inline constexpr DateField kCeased{33002};
inline constexpr DateField kYearStart{33003};
inline constexpr DateField kYearEnd{33004};
inline constexpr NumberField kOpeningYearsOnActualBasis{33005};
inline constexpr NumberField kClosingYearsOnActualBasis{33006};
inline constexpr NumberField kIsFirstTrade{33008};  // whose page has the boxes of Class 4
inline constexpr NumberField kCeasesUnderTransitionalRule{33010};
inline constexpr MoneyField kOtherTaxDeducted{33064};

}  // namespace quay::trade_page

// Key {client, 80, business, involvement, sequence number}.
namespace quay::basis_period_page {

inline constexpr ReturnRecordType kRecord{80};
inline constexpr auto& layout = fac_layout_33100_406;
inline constexpr std::int32_t kFirstSequenceOfPartnerships = 1000;
using namespace trade_figures;

inline constexpr DateField kJoined{33100};
inline constexpr DateField kLeft{33101};
inline constexpr DateField kStart{33102};
inline constexpr DateField kEnd{33103};
inline constexpr DateField kPreviousEnd{33104};
inline constexpr NumberField kYearOfTrade{33105};      // a YearOfTrade
inline constexpr NumberField kRule{33106};             // a BasisRule
inline constexpr NumberField kPeriodsExcluded{33111};  // some of its accounting periods are a partnership's
inline constexpr NumberField kBusinessKind{33112};
inline constexpr NumberField kIsTransition{33069};
inline constexpr NumberField kTransitionPartDays{33072};

inline constexpr RealField kOverlapArising{33107};
inline constexpr NumberField kOverlapDaysArising{33108};
inline constexpr RealField kOverlapUsed{33109};
inline constexpr NumberField kOverlapDaysUsed{33110};

inline constexpr MoneyField kDisguisedRemuneration{33068};
inline constexpr MoneyField kProfitUnderForeignIncomeClaim{33083};
inline constexpr MoneyField kLossUnderForeignIncomeClaim{33084};

}  // namespace quay::basis_period_page

// Key {client, 81, sequence number of its basis period or relevant period, running number, its own number}.
namespace quay::account_period_page {

inline constexpr ReturnRecordType kRecord{81};
inline constexpr auto& layout = fac_layout_33200_440;
using namespace trade_figures;

inline constexpr DateField kStart{33200};
inline constexpr DateField kEnd{33201};
inline constexpr RealField kFactor{33202};
inline constexpr NumberField kDaysUsed{33203};
inline constexpr NumberField kIsFirst{33210};
inline constexpr NumberField kIsLast{33204};  // from 2025 also the last that ends within the basis period

inline constexpr MoneyField kGrossProfit{33205};
inline constexpr MoneyField kTotalExpenses{33206};
inline constexpr MoneyField kNetProfit{33207};
inline constexpr MoneyField kDisallowable{33208};
inline constexpr MoneyField kTotalAdditions{33209};

}  // namespace quay::account_period_page

// Of 1997: the time between the last basis period under the old rules and the first under the new. Key {client, 82,
// business, sequence number of the basis period, its own}.
namespace quay::relevant_period_page {

inline constexpr ReturnRecordType kRecord{82};
inline constexpr auto& layout = fac_layout_33302_346;
using namespace trade_figures;

inline constexpr DateField kStart{33302};
inline constexpr DateField kEnd{33303};

}  // namespace quay::relevant_period_page

// Tells other modules that the run's step for trades has begun. Key {client, 83, tax year}; it has no fields.
namespace quay::basis_period_marker {

inline constexpr ReturnRecordType kRecord{83};

}  // namespace quay::basis_period_marker

// What a change of accounting basis adds to the profits of several years. Key {client, 84, involvement}.
namespace quay::catch_up_page {

inline constexpr ReturnRecordType kRecord{84};
inline const Layout& layout() {
  static const Layout charge("catch-up charge", 50, "33400-33404 5M at 0");
  return charge;
}

inline constexpr MoneyField kTotal{33400};
inline constexpr MoneyField kTaxedEarlier{33401};
inline constexpr MoneyField kTaxedThisYear{33402};
inline constexpr MoneyField kTaxedLater{33403};
inline constexpr MoneyField kUitf40Adjustment{33404};  // of this year; no part of the others

}  // namespace quay::catch_up_page
