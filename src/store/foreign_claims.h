#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "records/layouts.h"
#include "store/data_access.h"

namespace PersonalTax::Data {

// What the client says of the foreign pages as a whole.
class ForeignAdditionalInfoData : public StoredRecord {
  RECORD_CLASS(ForeignAdditionalInfoData);
  static constexpr RecordHome kDetails = year_record(101, quay::fac_layout_8800_786);

  MEMBER_IN(kDetails, 8810, Flag, UnableToTransfer);  // some income can't be brought to the United Kingdom
  MEMBER_IN(kDetails, 8811, Flag, IncomeOmitted);     // under the exemption for transfers of assets
  MEMBER_IN(kDetails, 8815, Money, TransferAmount);   // how much
  MEMBER_IN(kDetails, 8812, Flag, TaxCreditOverride);
  MEMBER_IN(kDetails, 8813, Money, TaxCredit);
  MEMBER_IN(kDetails, 8816, Flag, WantsPagesForDividends);
  MEMBER_IN(kDetails, 8817, Flag, WantsPagesForInterest);
  MEMBER(Text, Lines);  // notes, with line feeds between them
  std::vector<std::string> get_LinesList() const;
};
using ForeignAdditionalInfoDA = RecordDA<ForeignAdditionalInfoData>;

// A new resident who claims relief for any source makes the claim of the residence pages, and loses the allowances.
class SA109FigClaimDependencies {
 public:
  SA109FigClaimDependencies(const PMCO_INT_REF& client, std::int32_t tax_year) : client_(client), tax_year_(tax_year) {}
  void CheckDependenciesAndUpdateResidenceForFIGRegime() const;  // by the sources of the foreign pages
  void make_claim() const;

 private:
  PMCO_INT_REF client_;
  std::int32_t tax_year_;
};

}  // namespace PersonalTax::Data

namespace PersonalTax {

// Which lettings abroad a new resident claims relief for: their finance costs then bring none. Never before 2026.
class ForeignLogic {
 public:
  ForeignLogic(const quay::PMCO_INT_REF& client, std::int32_t tax_year) : client_(client), tax_year_(tax_year) {}

  bool isFigClaimedForeignProperty() const;
  // Any claim of a new resident costs the year's loss and all finance costs of property abroad: ITTOIA 2005 s845C,
  // s845D.
  bool forfeits_foreign_property_reliefs() const;
  static bool isFigClaimedForeignPropertyChargeableTransferOfAssets(const quay::PMCO_INT_REF& client,
                                                                    std::int32_t tax_year);
  static bool isFigClaimedForeignPropertyNRTrusts(const quay::PMCO_INT_REF& client, std::int32_t tax_year);

 private:
  quay::PMCO_INT_REF client_;
  std::int32_t tax_year_;
};

}  // namespace PersonalTax
