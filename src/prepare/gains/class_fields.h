#pragma once

#include <cstddef>

#include "prepare/gains/gains_records.h"
#include "records/fields/capital_gains.h"

namespace quay::gains_page {

// Where the totals of a class of assets stand.
struct ClassFields {
  NumberField count;
  MoneyField proceeds, costs, gains, losses;
  AnswerField has_claim;
  NumberField relief_code;
  AnswerField is_estimated;
  MoneyField reported, tax_paid;
};

// clang-format off
inline constexpr ClassFields kClasses[] = {  // in the order of AssetClass
    {kListedCount, kListedProceeds, kListedCosts, kListedGains, kListedLosses,
     kListedHasClaim, kListedReliefCode, kListedIsEstimated, kListedReported, kListedTaxPaid},
    {kUnlistedCount, kUnlistedProceeds, kUnlistedCosts, kUnlistedGains, kUnlistedLosses,
     kUnlistedHasClaim, kUnlistedReliefCode, kUnlistedIsEstimated, kUnlistedReported, kUnlistedTaxPaid},
    {kLandCount, kOtherProceeds, kOtherCosts, kOtherGains, kOtherLosses,
     kOtherHasClaim, kOtherReliefCode, kOtherIsEstimated, kOtherReported, kOtherTaxPaid},
    {kOtherCount, kOtherProceeds, kOtherCosts, kOtherGains, kOtherLosses,
     kOtherHasClaim, kOtherReliefCode, kOtherIsEstimated, kOtherReported, kOtherTaxPaid},
    {kHomesCount, kHomesProceeds, kHomesCosts, kHomesGains, kHomesLosses,
     kHomesHasClaim, kHomesReliefCode, kOtherIsEstimated, kHomesReported, kHomesTaxPaid},
    {kCryptoCount, kCryptoProceeds, kCryptoCosts, kCryptoGains, kCryptoLosses,
     kCryptoHasClaim, kCryptoReliefCode, kOtherIsEstimated, kCryptoReported, kCryptoTaxPaid},
};
// clang-format on

constexpr const ClassFields& fields_of_class(AssetClass asset_class) {
  return kClasses[static_cast<std::size_t>(asset_class)];
}

}  // namespace quay::gains_page
