#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// The year's gains and losses in total. Key: the tax year. A client without any has no record.
namespace quay::gains_page {

inline constexpr ReturnRecordType kRecord{100};
inline constexpr auto& layout = fac_layout_65000_1359;

inline constexpr MoneyField kGains{65000};               // before losses and taper, without attributed gains
inline constexpr MoneyField kLossesLeftForGains{65001};  // of the year, without those set against income
inline constexpr MoneyField kGainsAfterLosses{65002};    // and after taper
inline constexpr MoneyField kAttributedGains{65003};     // of trusts
// Until 2007 the next two are boxes 8.4A and 8.4B, which part these gains by the kind of trust.
inline constexpr MoneyField kAttributedGainsFromJune2010{65004};
inline constexpr MoneyField kAttributedGainsBeforeJune2010{65005};
inline constexpr MoneyField kTradingLossesUsed{65006};
inline constexpr MoneyField kAllEarlierLossesUsed{65007};
inline constexpr MoneyField kGainsBeforeExemptAmount{65008};
inline constexpr MoneyField kTaxableGains{65009};
inline constexpr MoneyField kLiabilityOfForeignTrusts{65010};
inline constexpr MoneyField kAdjustmentToTax{65074};
inline constexpr MoneyField kFigureOfTaxRules{65133};  // whatever they store here; nothing prints it

// Losses of the year.
inline constexpr MoneyField kLosses{65011};
inline constexpr MoneyField kLossesUsed{65012};  // without kNonResidentLosses
inline constexpr MoneyField kLossesCarriedBack{65013};
inline constexpr MoneyField kLossesAgainstIncome{65014};
inline constexpr MoneyField kLossesAgainstEarlierIncome{65015};
inline constexpr MoneyField kAllLossesAgainstIncome{65016};
inline constexpr MoneyField kLossesUnused{65017};
inline constexpr MoneyField kEnterpriseLossesAgainstIncome{65081};  // outside the cap on reliefs
inline constexpr MoneyField kEnterpriseLossesAgainstEarlierIncome{65082};

// Losses of earlier years. Old ones are from before Self Assessment.
inline constexpr MoneyField kEarlierLosses{65018};
inline constexpr MoneyField kEarlierLossesUsed{65019};
inline constexpr MoneyField kEarlierLossesUnused{65020};
inline constexpr MoneyField kOldLosses{65021};
inline constexpr MoneyField kOldLossesUsed{65022};
inline constexpr MoneyField kLossesCarriedForward{65023};
inline constexpr MoneyField kOldLossesCarriedForward{65024};

// Gains by the rates that they bear: after losses, and then after the exempt amount too.
inline constexpr MoneyField kBandBeforeJune2010{65066};
inline constexpr MoneyField kOrdinaryBand{65067};
inline constexpr MoneyField kClaimsBand{65068};  // business asset disposal relief and investors' relief
inline constexpr MoneyField kHomesBand{65069};   // until 2024 with carried interest
inline constexpr MoneyField kCarriedInterestBand{65137};
inline constexpr MoneyField kTaxableBeforeJune2010{65070};
inline constexpr MoneyField kTaxableOrdinary{65071};
inline constexpr MoneyField kTaxableClaims{65072};
inline constexpr MoneyField kTaxableHomes{65073};
inline constexpr MoneyField kTaxableCarriedInterest{65138};

// The same before losses, from 2011.
inline constexpr MoneyField kGainsBeforeJune2010{65075};
inline constexpr MoneyField kOrdinaryGains{65076};
inline constexpr MoneyField kGainsWithClaims{65077};  // with kInvestorsGains
inline constexpr MoneyField kGainsAtRatesOfHomes{65078};
inline constexpr MoneyField kGainsFromOctober2024{65152};  // the part of kOrdinaryGains, in 2025 only

// Claims.
// what came off gains before 23 June 2010; in 2011 with kGainsWithClaims
inline constexpr MoneyField kEntrepreneursRelief{65064};
inline constexpr MoneyField kReliefOnDeferredGains{65079};  // until 2019; no client file can say it
inline constexpr MoneyField kInvestorsGains{65122};
inline constexpr MoneyField kBusinessGainsClaimedToDate{65128};
inline constexpr MoneyField kBusinessGainsOnLand{65149};
inline constexpr MoneyField kBusinessGainsOnShares{65150};
inline constexpr MoneyField kBusinessGainsOnOtherAssets{65151};
inline constexpr MoneyField kGainsInvestedInSeedShares{65080};

// Gains that were taxed abroad.
inline constexpr MoneyField kForeignGains{65060};
inline constexpr MoneyField kForeignTax{65061};
inline constexpr MoneyField kForeignTaxCredit{65062};
inline constexpr MoneyField kSpecialWithholdingTax{65063};

// How many disposals there are of a sort.
inline constexpr NumberField kEstimatedCount{65038};
inline constexpr NumberField kRelievedCount{65039};
inline constexpr NumberField kHasBusinessTaper{65040};  // 1 or 0
inline constexpr NumberField kHeldInMarch1982Count{65041};
inline constexpr NumberField kConnectedLossesCount{65042};
inline constexpr NumberField kTaperedCount{65043};

// The classes of assets. Gains and losses are each in total, not netted. "Reported" is the gain or loss that went into
// a return during the year. A relief code is a ReliefCode.
inline constexpr NumberField kListedCount{65034};
inline constexpr MoneyField kListedProceeds{65045};
inline constexpr MoneyField kListedCosts{65048};
inline constexpr MoneyField kListedGains{65051};
inline constexpr MoneyField kListedLosses{65101};
inline constexpr AnswerField kListedHasClaim{65054};
inline constexpr NumberField kListedReliefCode{65083};
inline constexpr AnswerField kListedIsEstimated{65057};
inline constexpr MoneyField kListedReported{65105};
inline constexpr MoneyField kListedTaxPaid{65109};

inline constexpr NumberField kUnlistedCount{65035};
inline constexpr MoneyField kUnlistedProceeds{65046};
inline constexpr MoneyField kUnlistedCosts{65049};
inline constexpr MoneyField kUnlistedGains{65052};
inline constexpr MoneyField kUnlistedLosses{65102};
inline constexpr AnswerField kUnlistedHasClaim{65055};
inline constexpr NumberField kUnlistedReliefCode{65084};
inline constexpr AnswerField kUnlistedIsEstimated{65058};
inline constexpr MoneyField kUnlistedReported{65106};
inline constexpr MoneyField kUnlistedTaxPaid{65110};

// Other property: the three counts together.
inline constexpr NumberField kLandCount{65036};
inline constexpr NumberField kOtherCount{65037};
inline constexpr NumberField kTrustGainsCount{65044};
inline constexpr MoneyField kOtherProceeds{65047};
inline constexpr MoneyField kOtherCosts{65050};
inline constexpr MoneyField kOtherGains{65053};
inline constexpr MoneyField kOtherGainsOnLand{65148};
inline constexpr MoneyField kOtherLosses{65100};
inline constexpr AnswerField kOtherHasClaim{65056};
inline constexpr NumberField kOtherReliefCode{65085};
inline constexpr AnswerField kOtherIsEstimated{65059};  // also of homes and cryptoassets
inline constexpr MoneyField kOtherReported{65104};
inline constexpr MoneyField kOtherTaxPaid{65108};

// Residential property and carried interest, from 2017.
inline constexpr NumberField kHomesCount{65089};
inline constexpr MoneyField kHomesProceeds{65093};
inline constexpr MoneyField kCarriedInterestProceeds{65094};
inline constexpr MoneyField kHomesCosts{65095};
inline constexpr MoneyField kHomesGains{65096};  // until 2024 with carried interest
inline constexpr MoneyField kHomesLosses{65099};
inline constexpr AnswerField kHomesHasClaim{65097};
inline constexpr NumberField kHomesReliefCode{65098};
inline constexpr MoneyField kHomesReported{65103};
inline constexpr MoneyField kHomesTaxPaid{65107};
inline constexpr MoneyField kHomesInPropertyReturns{65126};  // from 2021
inline constexpr MoneyField kTaxPaidWithPropertyReturns{65127};
inline constexpr MoneyField kCarriedInterest{65114};
inline constexpr MoneyField kCarriedInterestGains{65136};  // from 2025

// From 2025.
inline constexpr NumberField kCryptoCount{65139};
inline constexpr MoneyField kCryptoProceeds{65140};
inline constexpr MoneyField kCryptoCosts{65141};
inline constexpr MoneyField kCryptoGains{65142};
inline constexpr MoneyField kCryptoLosses{65143};
inline constexpr AnswerField kCryptoHasClaim{65144};
inline constexpr NumberField kCryptoReliefCode{65145};
inline constexpr MoneyField kCryptoReported{65146};
inline constexpr MoneyField kCryptoTaxPaid{65147};

// Of clients who aren't resident. From 2017 their gains and losses on UK land stand here, and not in their class.
inline constexpr NumberField kNonResidentCount{65121};
inline constexpr NumberField kNonResidentReturnWasMade{65086};  // 1 or 0, until 2016
inline constexpr MoneyField kNonResidentResult{65090};          // after losses; asked for in 2017 to 2019
inline constexpr MoneyField kNonResidentGainsOnHomes{65118};
inline constexpr MoneyField kNonResidentGainsOnOtherLand{65119};
inline constexpr MoneyField kNonResidentIndirectGains{65120};
inline constexpr MoneyField kNonResidentTaxPaid{65091};
inline constexpr MoneyField kNonResidentLosses{65123};
inline constexpr MoneyField kNonResidentEarlierLosses{65124};  // the part of kEarlierLossesUsed

// From 2026: what a new resident's claim took off the gains of a class.
inline constexpr MoneyField kHomesRelievedAsForeign{65153};
inline constexpr MoneyField kCarriedInterestRelievedAsForeign{65154};
inline constexpr MoneyField kOtherRelievedAsForeign{65155};
inline constexpr MoneyField kListedRelievedAsForeign{65156};
inline constexpr MoneyField kUnlistedRelievedAsForeign{65157};

// What the return shows again beside its class. Gains on indexed securities and of holding companies are those before
// reliefs.
inline constexpr MoneyField kCarriedInterestAccrued{65135};  // and not in kCarriedInterest
inline constexpr MoneyField kEmployeeSharesAboveLimit{65092};
inline constexpr MoneyField kExcludedIndexedSecuritiesGains{65130};
inline constexpr MoneyField kExcludedIndexedSecuritiesRelievedAsForeign{65159};
inline constexpr MoneyField kHoldingCompanyGains{65131};
inline constexpr MoneyField kHoldingCompanyRelievedAsForeign{65160};
inline constexpr MoneyField kHoldingCompanyLosses{65132};

}  // namespace quay::gains_page

// One for each disposal without a loss. Key: 0, 0 and a number from 1.
namespace quay::gain_row {

inline constexpr ReturnRecordType kRecord{101};
inline constexpr auto& layout = fac_layout_65200_1036;

inline constexpr NumberField kAssetNumber{65281};  // the disposal's place in the client's year, from 1
inline constexpr TextField kAsset{65200};
inline constexpr AnswerField kClassLetter{65238};  // Q listed shares, U unlisted ones, L land, T of a trust, O others
inline constexpr AnswerField kIsUnlisted{65201};
inline constexpr AnswerField kIsEstimated{65202};
inline constexpr AnswerField kIsValued{65239};
inline constexpr AnswerField kWasHeldInMarch1982{65203};
inline constexpr DateField kAcquired{65204};
inline constexpr DateField kAcquiredAsPrinted{65248};  // in its place, if there is one
inline constexpr DateField kSold{65205};
inline constexpr MoneyField kProceeds{65206};
inline constexpr AnswerField kHasRelief{65207};
inline constexpr TextField kReliefs{65216};  // in words
inline constexpr TextField kNote{65236};
inline constexpr NumberField kNoteNumber{65241};       // of the note that tells both; 0 without one
inline constexpr MoneyField kGain{65208};              // after reliefs
inline constexpr AnswerField kBusinessLetter{65209};   // B for a business asset, else N
inline constexpr RealField kPercentChargeable{65210};  // after taper
inline constexpr MoneyField kLossesUsed{65211};        // of the year
inline constexpr MoneyField kTradingLossesUsed{65212};
inline constexpr MoneyField kEarlierLossesUsed{65213};
inline constexpr MoneyField kGainAfterLosses{65214};
inline constexpr MoneyField kTaperedGain{65215};

// The paper return can show a gain in two lines, for business use and other use. The step writes none so.
inline constexpr AnswerField kHasMixedUse{65226};
inline constexpr RealField kFirstPercent{65218};
inline constexpr RealField kSecondPercent{65217};
inline constexpr MoneyField kSecondGain{65219};
inline constexpr MoneyField kSecondLossesUsed{65220};
inline constexpr MoneyField kSecondTradingLossesUsed{65221};
inline constexpr MoneyField kSecondEarlierLossesUsed{65222};
inline constexpr MoneyField kSecondGainAfterLosses{65223};
inline constexpr MoneyField kSecondTaperedGain{65224};
inline constexpr TextField kSecondText{65225};
// Or as two records, for the time before and from 6 April 2000.
inline constexpr NumberField kIsLaterPart{65244};
inline constexpr NumberField kIsEarlierPart{65245};
inline constexpr NumberField kDaysOfBothParts{65242};
inline constexpr NumberField kDaysFromApril2000{65243};

inline constexpr AnswerField kClaimsForeignTaxCredit{65257};
inline constexpr NumberField kDaysHeld{65260};
inline constexpr MoneyField kGainByForeignRules{65259};
inline constexpr NumberField kDaysByForeignRules{65261};
inline constexpr MoneyField kForeignTax{65262};
inline constexpr MoneyField kForeignTaxCredit{65263};

inline constexpr AnswerField kIsInRealTimeReturn{65278};
inline constexpr TextField kRealTimeReference{65280};
inline constexpr AnswerField kIsInPropertyReturn{65283};
inline constexpr TextField kPropertyReturnReference{65285};

}  // namespace quay::gain_row

// One for each disposal with a loss, with the same key and meanings.
namespace quay::loss_row {

inline constexpr ReturnRecordType kRecord{102};
inline constexpr auto& layout = fac_layout_65400_581;

inline constexpr NumberField kAssetNumber{65441};
inline constexpr TextField kAsset{65400};
inline constexpr AnswerField kClassLetter{65418};
inline constexpr AnswerField kIsUnlisted{65401};
inline constexpr AnswerField kIsEstimated{65402};
inline constexpr AnswerField kIsValued{65419};
inline constexpr AnswerField kWasHeldInMarch1982{65403};
inline constexpr DateField kAcquired{65404};
inline constexpr DateField kAcquiredAsPrinted{65424};
inline constexpr DateField kSold{65405};
inline constexpr MoneyField kProceeds{65406};
inline constexpr AnswerField kHasRelief{65407};
inline constexpr TextField kReliefs{65421};
inline constexpr TextField kNote{65420};
inline constexpr NumberField kNoteNumber{65423};
inline constexpr MoneyField kLoss{65408};  // above zero

inline constexpr AnswerField kIsInRealTimeReturn{65438};
inline constexpr TextField kRealTimeReference{65440};
inline constexpr AnswerField kIsInPropertyReturn{65443};
inline constexpr TextField kPropertyReturnReference{65445};

}  // namespace quay::loss_row

// What the return asks about a disposal beyond its figures, until 2007. Key: a Kind and a number from 1.
namespace quay::disposal_details {

inline constexpr ReturnRecordType kRecord{105};
inline constexpr auto& layout = fac_layout_65700_1408;

enum Kind { kOtherAsset = 1, kUnlistedShares = 2, kLand = 3, kValuedListedShares = 4 };
inline constexpr int kAddedForLoss = 4;

inline constexpr TextField kAsset{65700};
inline constexpr TextField kShareClass{65701};
inline constexpr NumberField kShareCount{65702};
inline constexpr TextField kAddress{65711};
inline constexpr TextField kConnection{65707};  // with whoever sold or bought the asset
inline constexpr AnswerField kIsValued{65713};
inline constexpr AnswerField kValuationWasChecked{65706};  // on form CG34
inline constexpr DateField kValuedOn{65708};
inline constexpr TextField kReasonForValuation{65709};
inline constexpr MoneyField kValuation{65710};
inline constexpr TextField kReliefs{65714};

// The return prints these too. The step writes none of them.
inline constexpr TextField kRemarkOnShares{65704};
inline constexpr NumberField kClientNote{65715};        // of shares: its number among the suite's notes
inline constexpr TextField kFurtherDescription{65712};  // of land
inline constexpr TextField kAddressLines[] = {TextField{65716}, TextField{65717}, TextField{65718},
                                              TextField{65719}, TextField{65720}, TextField{65721}};
inline constexpr TextField kPostcode{65722};  // with one, the lines count in place of kAddress

}  // namespace quay::disposal_details

// A band in which gains are taxed, and before 2000 income as well. Key: its number.
namespace quay::tax_band {

inline constexpr ReturnRecordType kRecord{39};
inline constexpr auto& layout = fac_layout_41000_118;

inline constexpr NumberField kNumber{41000};  // from 1
inline constexpr RealField kPercent{41001};
inline constexpr RealField kSize{41002};
inline constexpr RealField kSizeBeforeAdjustments{41003};
inline constexpr MoneyField kIncome{41004};
inline constexpr MoneyField kTaxOnIncome{41005};
inline constexpr MoneyField kGains{41006};
inline constexpr MoneyField kTaxOnGains{41007};
inline constexpr TextField kName{41008};

}  // namespace quay::tax_band
