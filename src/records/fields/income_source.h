#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// One source of income, for the steps that look at sources one by one: prepare/income_source.h.
namespace quay::income_source_page {

inline constexpr ReturnRecordType kRecord{35};
inline constexpr auto& layout = fac_layout_35100_204;

inline constexpr TextField kCountry{35100};  // or the source's name
inline constexpr MoneyField kGross{35105};
inline constexpr MoneyField kUkTax{35110};  // or special withholding tax
inline constexpr MoneyField kForeignTax{35115};
inline constexpr MoneyField kTaxable{35120};
inline constexpr MoneyField kProfitOrLoss{35125};  // of a property
inline constexpr MoneyField kTaxableAfterLosses{35175};
inline constexpr MoneyField kFinanceCosts{35178};
inline constexpr AnswerField kIsUnremittable{35130};
inline constexpr MoneyField kTaxableWithDividendCredit{35196};
inline constexpr AnswerField kClaimsForeignTaxRelief{35135};
inline constexpr AnswerField kClaimsRemittanceBasis{35195};        // from 2021
inline constexpr AnswerField kClaimsReliefForNewResidents{35176};  // from 2026
inline constexpr NumberField kBenefitKind{35177};
inline constexpr NumberField kIsDividend{35165};  // 1 or 0
inline constexpr NumberField kIncomeKind{35190};
inline constexpr TextField kCode{35140};  // of the step that wrote it
inline constexpr TextField kCategory{35180};
inline constexpr TextField kBox{35185};  // that shows it on the paper return

}  // namespace quay::income_source_page

namespace quay {

// Sources that are read from year records have the type of those as their kind.
enum IncomeSourceKind : std::int32_t {
  kForeignEstateSource = 55,
  kEmploymentSource = 100001,  // and ministers of religion
  kSelfEmploymentSource = 100002,
  kPartnershipSource = 100003,
  kOtherIncomeSource = 100004,
  kForeignSecuritySource = 100005,  // taxed outside the savings rules
  kPooledForeignPropertySource = 100006,
  kLloydsSource = 100007
};

enum IncomeSourceMask : std::int32_t {
  kDividendIncome = 1,
  kSavingsIncome = 2,
  kOtherIncome = 4,
  kLumpSumIncome = 16,
  kBenefitIncome = 64
};

}  // namespace quay
