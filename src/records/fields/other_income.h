#pragma once

#include <array>

#include "records/layouts.h"
#include "records/record_types.h"

namespace quay::other_income_source {

inline constexpr YearRecordType kRecord{59};
inline constexpr auto& layout = fac_layout_2550_196;

inline constexpr TextField kName{2550};
inline constexpr TextField kSecondLine{2551};
inline constexpr TextField kThirdLine{2552};
inline constexpr TextField kFourthLine{2553};
inline constexpr NumberField kKind{2554};
inline constexpr AnswerField kBox13_1A{2558};
inline constexpr std::array kDescription{kName, kSecondLine, kThirdLine, kFourthLine};

enum Kind {
  kCasualEarnings = 1,  // also count as earnings for pension contributions
  kPostCessationReceipts = 5,
  kCountedApart = 23  // in no box of question 13
};
inline constexpr std::array kSavingsKinds{3, 9, 14, 15, 16, 22};

}  // namespace quay::other_income_source

namespace quay::other_income_entry {

inline constexpr YearRecordType kRecord{60};
inline constexpr auto& layout = fac_layout_2600_52;

inline constexpr MoneyField kGross{2600};  // below zero: a loss of the year
inline constexpr MoneyField kTax{2601};
inline constexpr MoneyField kDeductions{2605};
inline constexpr NumberField kTaxYear{2602};  // that post-cessation receipts belong to

}  // namespace quay::other_income_entry

// One a year.
namespace quay::other_income_losses {

inline constexpr YearRecordType kRecord{103};
inline constexpr auto& layout = fac_layout_9050_464;

inline constexpr MoneyField kBroughtForward{9050};
inline constexpr MoneyField kUsed{9051};
inline constexpr MoneyField kCarriedForward{9052};  // from 2000 to 2007: the loss of the year
inline constexpr MoneyField kLossOfYear{9054};      // from 2010
inline constexpr MoneyField kFurtherLosses{9055};   // from 2014 like the next
inline constexpr MoneyField kAgainstIncome{9056};

}  // namespace quay::other_income_losses

// Other income that bore foreign tax.
namespace quay::foreign_taxed_source {

inline constexpr YearRecordType kRecord{94};
inline constexpr auto& layout = fac_layout_8300_244;

inline constexpr TextField kName{8300};
inline constexpr TextField kSecondLine{8301};
inline constexpr TextField kThirdLine{8302};
inline constexpr TextField kFourthLine{8303};
inline constexpr TextField kCountryUntil2007{8311};
inline constexpr TextField kCountry{8313};
inline constexpr AnswerField kClaimsForeignTaxRelief{8312};
inline constexpr std::array kDescription{kName, kSecondLine, kThirdLine, kFourthLine};

}  // namespace quay::foreign_taxed_source

namespace quay::foreign_taxed_entry {

inline constexpr YearRecordType kRecord{95};
inline constexpr auto& layout = fac_layout_8350_38;

inline constexpr MoneyField kGross{8350};
inline constexpr MoneyField kForeignTax{8351};
inline constexpr MoneyField kUkTax{8354};

}  // namespace quay::foreign_taxed_entry
