#pragma once

#include "store/data_access.h"

namespace PersonalTax::Data {

// Residential finance costs that the year's tax reduction left unused, source by source. An amount carried forward that
// the user entered is marked as an override, and no computation changes it.

class UKPropertyResidentialFinanceCostsData : public StoredRecord {
  RECORD_CLASS(UKPropertyResidentialFinanceCostsData);
  MEMBER(Money, UKPropResidFinCostsBfwd);
  MEMBER(Money, UKPropResidFinCostsArising);
  MEMBER(Money, UKPropResidFinCostsCfwd);
  MEMBER(Flag, UKPropResidFinCostsCfwdOverride);
};
using UKPropertyResidentialFinanceCostsDA = RecordDA<UKPropertyResidentialFinanceCostsData>;

class ForeignPropertyResidentialFinanceCostsData : public StoredRecord {
  RECORD_CLASS(ForeignPropertyResidentialFinanceCostsData);
  MEMBER(Money, ForeignPropResidFinCostsBfwd);
  MEMBER(Money, ForeignPropResidFinCostsArising);
  MEMBER(Money, ForeignPropResidFinCostsCfwd);
  MEMBER(Flag, ForeignPropResidFinCostsCfwdOverride);
  MEMBER(Money, ForeignPropResidFinCostsTransferOfAssetsBfwd);  // from 2019
  MEMBER(Money, ForeignPropResidFinCostsTransferOfAssetsArising);
  MEMBER(Money, ForeignPropResidFinCostsTransferOfAssetsCfwd);
  MEMBER(Flag, ForeignPropResidFinCostsTransferOfAssetsCfwdOverride);
  MEMBER(Money, ForeignPropResidFinCostsNonResTrustBfwd);  // from 2026
  MEMBER(Money, ForeignPropResidFinCostsNonResTrustArising);
  MEMBER(Money, ForeignPropResidFinCostsNonResTrustCfwd);
  MEMBER(Flag, ForeignPropResidFinCostsNonResTrustCfwdOverride);
};
using ForeignPropertyResidentialFinanceCostsDA = RecordDA<ForeignPropertyResidentialFinanceCostsData>;

// The year's costs of one trust or estate, as far as they may be relieved. From 2018.
class ResidentialPropData : public StoredRecord {
  RECORD_CLASS(ResidentialPropData);
  MEMBER(Text, Source);
  MEMBER(Money, Amount);
};
using ResidentialPropDA = RecordListDA<ResidentialPropData>;

class TrustResidentialFinanceCostsData : public StoredRecord {
  RECORD_CLASS(TrustResidentialFinanceCostsData);
  MEMBER(Money, TrustResidFinCostsBfwd);
  MEMBER(Money, TrustResidFinCostsArising);
  MEMBER(Money, TrustResidFinCostsCfwd);
  MEMBER(Flag, TrustResidFinCostsCfwdOverride);
};
using TrustResidentialFinanceCostsDA = RecordDA<TrustResidentialFinanceCostsData>;

}  // namespace PersonalTax::Data
