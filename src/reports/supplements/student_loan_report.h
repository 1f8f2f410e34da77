#pragma once

namespace quay {

inline constexpr int kFirstYearOfLoanReport = 2012;

// The income of the current client's year that counts for student and postgraduate loans, and the repayments that are
// due with the tax. Both throw when the lines don't lead to the repayments of the tax computation.
bool WriteStudentLoanRepaymentReport();  // true when it was written
void AddStudentLoanComputation();        // to the open report

bool has_loan_computation();  // the client has a loan, and the year has this report

}  // namespace quay
