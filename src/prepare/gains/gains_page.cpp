#include <tuple>

#include "prepare/gains/class_fields.h"
#include "prepare/gains/gains_records.h"
#include "records/fields/capital_gains.h"
#include "rules/gains/gains_years.h"
#include "rules/gains/relief_codes.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

using namespace gains_page;
using PersonalTax::Data::CapitalAssetsYearDataData;

// Until 2019 only homes were taxed. A gain with a claim to a lower rate stays in its class, where the return asks for
// that claim.
bool is_non_residents_land(const Disposal& disposal, bool is_resident, int tax_year) {
  if (is_resident || disposal.claim != GainsClaim::kNone) return false;
  if (disposal.kind == AssetKind::kResidential) return tax_year >= kFirstYearOfRatesForHomes;
  return disposal.kind == AssetKind::kLand && tax_year >= kFirstYearOfNonResidentsLand;
}

ClassFields fields_of(const Disposal& disposal, bool is_resident, int tax_year) {
  const AssetClass asset_class = class_of(disposal);
  ClassFields fields = fields_of_class(asset_class);
  if (asset_class == AssetClass::kHomes && disposal.kind == AssetKind::kCarriedInterest) {
    fields.proceeds = kCarriedInterestProceeds;
    if (tax_year >= kFirstYearOfCarriedInterestApart) fields.gains = kCarriedInterestGains;
  }
  if (is_non_residents_land(disposal, is_resident, tax_year)) {
    fields.gains = asset_class == AssetClass::kHomes ? kNonResidentGainsOnHomes : kNonResidentGainsOnOtherLand;
    fields.losses = kNonResidentLosses;
    fields.tax_paid = kNonResidentTaxPaid;
  } else if (is_in_property_return(disposal)) {
    fields.reported = kHomesInPropertyReturns;
    fields.tax_paid = kTaxPaidWithPropertyReturns;
  }
  return fields;
}

void count(Record& page, NumberField field, bool counts = true) {
  if (counts) page.set_integer(field, page.integer(field) + 1);
}

void add_to_its_class(Record& page, const WorkedDisposal& disposal, bool is_resident, int tax_year) {
  const auto& [facts, figures] = std::tie(disposal.facts, disposal.figures);
  const ClassFields fields = fields_of(facts, is_resident, tax_year);
  count(page, fields.count);
  page.add(fields.proceeds, figures.proceeds);
  if (facts.cost) page.add(fields.costs, figures.cost + figures.foreign_tax + figures.indexation);
  page.add(fields.gains, disposal.gain);
  page.add(fields.losses, disposal.loss);
  const ReliefCode code = with_claims_of(facts, static_cast<ReliefCode>(page.integer(fields.relief_code)));
  page.set_integer(fields.relief_code, static_cast<std::int32_t>(code));
  page.set_yes(fields.has_claim, code != ReliefCode::kNone);
  if (facts.is_estimated) page.set_yes(fields.is_estimated, true);
  page.add(fields.tax_paid, facts.tax_paid.value_or(0));
  if (is_non_residents_land(facts, is_resident, tax_year)) {
    count(page, kNonResidentCount);
    page.add(kNonResidentEarlierLosses, disposal.losses_used.earlier);
    page.add(kNonResidentResult, disposal.gain - disposal.loss - disposal.losses_used.earlier);
    return;
  }
  if (facts.is_reported()) page.add(fields.reported, figures.result);
  if (facts.kind == AssetKind::kLand) page.add(kOtherGainsOnLand, disposal.gain);
}

MoneyField field_of_new_residents_relief(const Disposal& disposal) {
  switch (class_of(disposal)) {
    case AssetClass::kListedShares:
      return kListedRelievedAsForeign;
    case AssetClass::kUnlistedShares:
      return kUnlistedRelievedAsForeign;
    case AssetClass::kHomes:
      return disposal.kind == AssetKind::kResidential ? kHomesRelievedAsForeign : kCarriedInterestRelievedAsForeign;
    default:
      return kOtherRelievedAsForeign;
  }
}

MoneyField field_of_claim(const Disposal& disposal) {
  if (disposal.claim == GainsClaim::kInvestors) return kInvestorsGains;
  if (disposal.kind == AssetKind::kLand || disposal.kind == AssetKind::kResidential) return kBusinessGainsOnLand;
  const bool is_shares = disposal.kind == AssetKind::kListedShares || disposal.kind == AssetKind::kUnlistedShares;
  return is_shares ? kBusinessGainsOnShares : kBusinessGainsOnOtherAssets;
}

void add_marked(Record& page, const WorkedDisposal& disposal) {
  const auto& [facts, figures] = std::tie(disposal.facts, disposal.figures);
  const mm_buffer before_reliefs = to_pounds(not_below_zero(figures.before_reliefs), kTruncate);
  const mm_buffer relieved_as_foreign = to_pounds(facts.relief_of_new_resident(), kTruncate);
  if (facts.marks.is_employee_shareholders) page.add(kEmployeeSharesAboveLimit, disposal.gain);
  if (facts.marks.is_excluded_indexed_security) {
    page.add(kExcludedIndexedSecuritiesGains, before_reliefs);
    page.add(kExcludedIndexedSecuritiesRelievedAsForeign, relieved_as_foreign);
  }
  if (facts.marks.is_of_holding_company) {
    page.add(kHoldingCompanyGains, before_reliefs);
    page.add(kHoldingCompanyRelievedAsForeign, relieved_as_foreign);
    page.add(kHoldingCompanyLosses, disposal.loss);
  }
}

void add_particulars(Record& page, const WorkedDisposal& disposal) {
  const Disposal& facts = disposal.facts;
  page.add(field_of_claim(facts), disposal.claimed);
  page.add(kEntrepreneursRelief, disposal.four_ninths);
  page.add(field_of_new_residents_relief(facts), to_pounds(facts.relief_of_new_resident(), kTruncate));
  page.add(kGainsInvestedInSeedShares, to_pounds(facts.relief(GainsRelief::kSeedReinvestment), kTruncate));
  if (facts.kind == AssetKind::kCarriedInterest) {
    page.add(facts.marks.has_accrued ? kCarriedInterestAccrued : kCarriedInterest, disposal.gain);
  }
  add_marked(page, disposal);
  if (is_positive(facts.foreign_tax_credit)) {
    page.add(kForeignGains, disposal.gain);
    page.add(kForeignTax, facts.foreign_tax);
    page.add(kForeignTaxCredit, facts.foreign_tax_credit);
  }

  const bool is_tapered = is_positive(disposal.gain) && disposal.percent_chargeable < 100;
  count(page, kEstimatedCount, facts.is_estimated);
  count(page, kRelievedCount, !facts.reliefs.empty());
  count(page, kHeldInMarch1982Count, was_held_in_march_1982(facts));
  count(page, kConnectedLossesCount, disposal.is_loss_with_connection());
  count(page, kTaperedCount, is_tapered);
  if (is_tapered && facts.is_business_asset) page.set_integer(kHasBusinessTaper, 1);
}

// The old return has a box for each kind of trust.
void set_attributed_gains(Record& page, const PersonalTax::ClientGains& gains, int tax_year) {
  if (tax_year < kFirstYearOfNewReturn) {
    const bool is_abroad_first = tax_year >= kFirstYearOfSettlorsGainsApart;
    page.set_money(kAttributedGainsFromJune2010, gains.entered.attributed_gains(is_abroad_first));
    page.set_money(kAttributedGainsBeforeJune2010, gains.entered.attributed_gains(!is_abroad_first));
  } else {
    page.set_money(tax_year == kFirstYearOfGainsBands ? kAttributedGainsBeforeJune2010 : kAttributedGainsFromJune2010,
                   gains.year.facts.attributed_gains);
  }
}

void set_gains(Record& page, const YearOfGains& year) {
  page.set_money(kGains, year.gains);
  page.set_money(kGainsAfterLosses, year.tapered_gains);
  page.set_money(kAttributedGains, year.facts.attributed_gains);
  count(page, kTrustGainsCount, is_positive(year.facts.attributed_gains));
  page.set_money(kGainsBeforeExemptAmount, year.before_exempt_amount());
  page.set_money(kTaxableGains, year.taxable_gains());
  const auto claimed = year.claimed_to_date.find(GainsClaim::kBusinessAssetDisposal);
  if (claimed != year.claimed_to_date.end()) page.set_money(kBusinessGainsClaimedToDate, claimed->second);
}

// Losses keep no age here. Only in the first year of Self Assessment are the earlier ones known to be from before it.
void set_losses(Record& page, const YearOfGains& year, int tax_year) {
  page.set_money(kLosses, year.losses);
  page.set_money(kLossesAgainstIncome, year.facts.losses_against_income);
  page.set_money(kLossesAgainstEarlierIncome, year.facts.losses_against_earlier_income);
  page.set_money(kAllLossesAgainstIncome, year.facts.all_losses_against_income());
  page.set_money(kLossesLeftForGains, year.losses - year.facts.all_losses_against_income());
  page.set_money(kLossesUsed, excess(year.losses_used.of_year, page.money(kNonResidentLosses)));
  page.set_money(kLossesUnused, year.unused_losses_of_year());
  page.set_money(kTradingLossesUsed, year.losses_used.of_trade);

  const bool are_old = tax_year == kFirstTaxYear;
  page.set_money(kAllEarlierLossesUsed, year.losses_used.earlier);
  page.set_money(are_old ? kOldLosses : kEarlierLosses, year.facts.earlier_losses);
  page.set_money(are_old ? kOldLossesUsed : kEarlierLossesUsed, year.losses_used.earlier);
  page.set_money(are_old ? kOldLossesCarriedForward : kEarlierLossesUnused, year.unused_earlier_losses());
  page.set_money(kLossesCarriedForward, page.sum({kLossesUnused, kEarlierLossesUnused}));
}

// The run takes the exempt amount off these.
void set_bands(Record& page, const YearOfGains& year, int tax_year) {
  struct BandFields {
    GainsBand band;
    MoneyField before_losses, after_losses;
  };
  constexpr BandFields kBands[] = {
      {GainsBand::kBeforeJune2010, kGainsBeforeJune2010, kBandBeforeJune2010},
      {GainsBand::kOrdinary, kOrdinaryGains, kOrdinaryBand},
      {GainsBand::kFromOctober2024, kOrdinaryGains, kOrdinaryBand},
      {GainsBand::kClaims, kGainsWithClaims, kClaimsBand},
      {GainsBand::kHomes, kGainsAtRatesOfHomes, kHomesBand},
      {GainsBand::kCarriedInterest, kGainsAtRatesOfHomes, kCarriedInterestBand},
  };
  for (const BandFields& fields : kBands) {
    page.add(fields.before_losses, year.band(fields.band).before_losses);
    page.add(fields.after_losses, year.band(fields.band).after_losses);
  }
  page.set_money(kGainsFromOctober2024, year.band(GainsBand::kFromOctober2024).before_losses);
  if (tax_year == kFirstYearOfGainsBands) page.add(kEntrepreneursRelief, page.money(kGainsWithClaims));
}

void set_entered_figures(Record& page, const CapitalAssetsYearDataData& entered) {
  page.set_money(kEnterpriseLossesAgainstIncome, to_pounds(entered.get_EnterpriseLossesAgainstIncome(), kRoundUp));
  page.set_money(kEnterpriseLossesAgainstEarlierIncome,
                 smaller(to_pounds(entered.get_EnterpriseLossesAgainstEarlierIncome(), kRoundUp),
                         page.money(kLossesAgainstEarlierIncome)));
  page.set_money(kLiabilityOfForeignTrusts, entered.get_LiabilityOfForeignTrusts());
  page.set_money(kAdjustmentToTax, entered.get_Adjustment());
}

}  // namespace

Record gains_page_of(const PersonalTax::ClientGains& gains, int tax_year) {
  Record page(layout());
  for (const ClassFields& fields : kClasses) {
    page.set_yes(fields.has_claim, false);
    page.set_yes(fields.is_estimated, false);
  }
  for (const WorkedDisposal& disposal : gains.year.disposals) {
    add_to_its_class(page, disposal, gains.is_resident, tax_year);
    add_particulars(page, disposal);
  }
  set_gains(page, gains.year);
  set_attributed_gains(page, gains, tax_year);
  set_losses(page, gains.year, tax_year);
  set_entered_figures(page, gains.entered);
  if (tax_year >= kFirstYearOfGainsBands) {
    set_bands(page, gains.year, tax_year);
  } else if (tax_year >= kFirstYearOfNewReturn) {
    page.set_money(kTaxableOrdinary, gains.year.taxable_gains());
  }
  return page;
}

}  // namespace quay
