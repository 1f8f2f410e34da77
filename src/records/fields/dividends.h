#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// Amounts are the client's own, here and below. Tax credits ended with 2016.
namespace quay::company_dividend {

inline constexpr YearRecordType kRecord{37};
inline constexpr auto& layout = fac_layout_1403_42;

inline constexpr AnswerField kKind{1405};
inline constexpr MoneyField kAmount{1400};
inline constexpr MoneyField kTaxCredit{1401};  // or notional tax

inline constexpr char kCash = 'C', kScrip = 'S', kForeignIncome = 'F';

}  // namespace quay::company_dividend

namespace quay::unit_trust_dividend {

inline constexpr YearRecordType kRecord{39};
inline constexpr auto& layout = fac_layout_1500_42;

inline constexpr AnswerField kKind{1505};  // as of a company's, but never scrip
inline constexpr MoneyField kAmount{1500};
inline constexpr MoneyField kTaxCredit{1501};

}  // namespace quay::unit_trust_dividend

namespace quay::other_distribution {

inline constexpr YearRecordType kRecord{90};
inline constexpr auto& layout = fac_layout_7150_42;

inline constexpr MoneyField kAmount{7150};
inline constexpr MoneyField kTaxCredit{7151};
inline constexpr AnswerField kIsQualifying{7155};  // then it counts as a dividend

inline constexpr char kLoanWrittenOff = 'L';  // by a close company, in place of a no

}  // namespace quay::other_distribution
