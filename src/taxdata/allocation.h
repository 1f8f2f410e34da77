#pragma once

#include <array>

#include "taxdata/figure_ids.h"

namespace quay {

// How deductions and allowances are set against the kinds of income: non-savings, savings, dividends, lump sums and
// policy gains, in this order.
template <typename Figure>
using ByKindOfIncome = std::array<Figure, 5>;

inline constexpr ByKindOfIncome<Result> kIncomeByKind = {
    Result::kNonSavingsIncomeOfAllSources, Result::kSavingsIncomeOfAllSources, Result::kDividendIncomeOfAllSources,
    Result::kLumpSumsOfAllSources, Result::kPolicyGainsOfAllSources};
inline constexpr ByKindOfIncome<Result> kAllowancesByKind = {
    Result::kTakenOffNonSavingsIncome, Result::kTakenOffSavings, Result::kTakenOffDividends,
    Result::kSetAgainstLumpSums, Result::kSetAgainstPolicyGains};
inline constexpr ByKindOfIncome<Datum> kOwnAllocationByKind = {
    Datum::kOwnAllocationToNonSavingsIncome, Datum::kOwnAllocationToSavings, Datum::kOwnAllocationToDividends,
    Datum::kOwnAllocationToLumpSums, Datum::kOwnAllocationToPolicyGains};

// Their keys in the result of an online calculation.
inline constexpr ByKindOfIncome<const char*> kOnlineIncomeByKind = {
    "aaTotalNonSaving", "aaTotalSaving", "aaTotalDividends", "aaTotalLumpSums", "aaTotalCegs"};
inline constexpr ByKindOfIncome<const char*> kOnlineAllowancesByKind = {
    "aaAllowNonSaving", "aaAllowSaving", "aaAllowDividends", "aaAllowLumpSums", "aaAllowCegs"};

}  // namespace quay
