#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// What a minister of religion received in money. One a year.
namespace quay::ministers_stipend {

inline constexpr YearRecordType kRecord{106};
inline constexpr auto& layout = fac_layout_9500_282;

inline constexpr MoneyField kBox1M8{9512};  // student loans leave it out, like the next
inline constexpr MoneyField kFurtherDeduction{9520};

}  // namespace quay::ministers_stipend

// A minister's benefits and expenses received. One a year.
namespace quay::ministers_benefits {

inline constexpr YearRecordType kRecord{107};
inline constexpr auto& layout = fac_layout_9550_72;

inline constexpr MoneyField kBox1M21{9556};  // counts as earnings for student loans

}  // namespace quay::ministers_benefits

// A minister's other income, and what was taken off it. One a year.
namespace quay::ministers_other_income {

inline constexpr YearRecordType kRecord{110};
inline constexpr auto& layout = fac_layout_9650_102;

inline constexpr MoneyField kStudentLoanDeducted{9659};
inline constexpr MoneyField kPostgraduateLoanDeducted{9660};

}  // namespace quay::ministers_other_income

// The income of a minister of religion.
namespace quay::ministers_page {

inline constexpr ReturnRecordType kRecord{14};
inline constexpr auto& layout = fac_layout_31501_220;

inline constexpr MoneyField kBenefits{31506};
inline constexpr MoneyField kLumpSums{31513};
inline constexpr MoneyField kTaxDeducted{31514};
inline constexpr MoneyField kTaxableIncome{31515};   // after expenses, with the lump sums
inline constexpr MoneyField kTaxableLumpSum{31519};  // above the exemption

}  // namespace quay::ministers_page
