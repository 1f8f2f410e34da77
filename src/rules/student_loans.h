#pragma once

#include "platform/money/money.h"

namespace quay {

// Repayments of student loans with the tax: SI 2009/470, regulation 29. They have been the same in every year.

inline constexpr double kStudentLoanPercent = 9, kPostgraduateLoanPercent = 6;  // of the income above the threshold

inline constexpr int kFirstYearOfLoanPlan4 = 2022;  // before: Scottish loans were of plan 1

// Unearned income counts in full, or not at all.
inline mm_buffer unearned_income_for_loans(const mm_buffer& unearned_income) {
  constexpr double kLeftOutUpTo = 2000;
  return is_above(unearned_income, kLeftOutUpTo) ? unearned_income : mm_buffer();
}

}  // namespace quay
