#pragma once

#include <optional>
#include <vector>

#include "rules/gains/year_of_gains.h"
#include "store/data_access.h"

namespace PersonalTax::Data {

// The members are those of quay::Disposal.
class DisposalData : public StoredRecord {
  RECORD_CLASS(DisposalData);
  MEMBER(Text, Asset);
  MEMBER(Number, Kind);
  MEMBER(Day, Sold);
  MEMBER(Day, Acquired);
  MEMBER(Money, Proceeds);
  MEMBER(Money, Cost);
  MEMBER(Money, Gain);
  MEMBER(Money, Indexation);
  MEMBER(Real, SharePercent, 100);
  MEMBER(Number, Claim);
  MEMBER(Flag, BusinessAsset);
  MEMBER(Flag, Estimated);
  MEMBER(Money, ForeignTax);
  MEMBER(Money, ForeignTaxCredit);
  MEMBER(Money, TaxPaid);
  MEMBER(Text, PaymentReference);
  MEMBER(Text, Note);
  MEMBER(Text, Address);
  MEMBER(Text, Connection);
  MEMBER(Text, ShareClass);
  MEMBER(Number, ShareCount);
  MEMBER(Day, ValuedOn);
  MEMBER(Money, Valuation);
  MEMBER(Text, ReasonForValuation);
  MEMBER(Flag, ValuationWasChecked);
  MEMBER(Money, GainByForeignRules);
  MEMBER(Number, DaysByForeignRules);
  MEMBER(Flag, EmployeeShareholderShares);
  MEMBER(Flag, ExcludedIndexedSecurity);
  MEMBER(Flag, AssetHoldingCompany);
  MEMBER(Flag, Accrued);
  MEMBER(Flag, BecameWorthless);
};

// Below its disposal.
class DisposalReliefData : public StoredRecord {
  RECORD_CLASS(DisposalReliefData);
  MEMBER(Number, Kind);
  MEMBER(Money, Amount);
};

// What holds for all gains of a year.
class CapitalAssetsYearDataData : public StoredRecord {
  RECORD_CLASS(CapitalAssetsYearDataData);
  MEMBER(Money, LossesBroughtForward);
  MEMBER(Money, LossesAgainstIncome);
  MEMBER(Money, EnterpriseLossesAgainstIncome);  // the part of them
  MEMBER(Money, LossesAgainstEarlierIncome);
  MEMBER(Money, EnterpriseLossesAgainstEarlierIncome);
  MEMBER(Money, TradingLosses);
  MEMBER(Money, BusinessGainsClaimedBefore);
  MEMBER(Money, InvestorsGainsClaimedBefore);
  MEMBER(Money, AttributedGains);
  MEMBER(Text, UKTrustName);  // of the trust whose gains are attributed
  MEMBER(Flag, AttributedFromAbroad);
  // Until 2007: those of a trust of the other kind, resident if that one isn't, and the other way round.
  MEMBER(Money, OtherAttributedGains);
  MEMBER(Text, OtherTrustName);
  MEMBER(Money, LiabilityOfForeignTrusts);
  MEMBER(Money, Adjustment);
  MEMBER(Flag, AllChargeable);  // though the client lived abroad
  MEMBER(Text, AdditionalInfo);

  mm_buffer all_attributed_gains() const { return get_AttributedGains() + get_OtherAttributedGains(); }
  mm_buffer attributed_gains(bool from_abroad) const {
    return from_abroad == get_AttributedFromAbroad() ? get_AttributedGains() : get_OtherAttributedGains();
  }
  std::string attributed_by(bool from_abroad) const {
    return from_abroad == get_AttributedFromAbroad() ? get_UKTrustName() : get_OtherTrustName();
  }
  bool get_AttribGains() const { return is_positive(all_attributed_gains()); }
  bool get_AddInfoYN() const { return !get_AdditionalInfo().empty(); }
};
using CapitalAssetsYearDataDA = RecordDA<CapitalAssetsYearDataData>;

}  // namespace PersonalTax::Data

namespace PersonalTax {

// In the order in which they were entered.
std::vector<quay::Disposal> disposals_of(const quay::PMCO_INT_REF& client, int tax_year);

struct ClientGains {
  Data::CapitalAssetsYearDataData entered;
  quay::YearOfGains year;
  bool is_resident = true;
};
// Nothing for a year without disposals and without a word about gains. Claims of the client's earlier years count
// towards the limits, unless the year says how much was claimed before.
std::optional<ClientGains> gains_of(const quay::PMCO_INT_REF& client, int tax_year);

}  // namespace PersonalTax
