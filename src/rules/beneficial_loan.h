#pragma once

#include "platform/dates/dates.h"

namespace quay {

// The benefit of a cheap loan from the employer by the average method: the official rate on the average of two
// balances, for the whole tax months of the loan.

struct BeneficialLoan {
  double balance_at_start = 0;
  double balance_at_end = 0;
  double interest_paid = 0;
  DayNumber taken_out = kNoDate;  // none: before the year
  DayNumber repaid = kNoDate;     // none: after the year
};

// To the penny. Below 0 when the interest paid is above the official rate.
double beneficial_loan_benefit(const BeneficialLoan& loan, int tax_year, double official_rate);

// Loans of one employer bear no tax when together they were never above this in the year: ITEPA 2003 s180.
double small_loans_limit(int tax_year);

// Those from the 6th of a month to the 5th of the next that lie wholly within the period.
int whole_tax_months(DayNumber from, DayNumber to, int tax_year);

}  // namespace quay
