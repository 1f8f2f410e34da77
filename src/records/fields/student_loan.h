#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// Whether the client repays a student loan, and under which plan. One a year.
namespace quay::student_loan_details {

inline constexpr YearRecordType kRecord{40012};
inline constexpr auto& layout = fac_layout_9250_18;

inline constexpr AnswerField kHasLoan{9250};
inline constexpr AnswerField kIsPlan1{9254};
inline constexpr AnswerField kIsPlan2{9255};
inline constexpr AnswerField kIsPlan4{9256};

}  // namespace quay::student_loan_details
