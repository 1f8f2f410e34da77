#include "rules/beneficial_loan.h"

#include "platform/money/money.h"

namespace quay {

int whole_tax_months(DayNumber from, DayNumber to, int tax_year) {
  int months = 0;
  for (int month = 0; month < 12; ++month) {
    const DayNumber first_day = add_months(tax_year_start(tax_year), month);
    const DayNumber last_day = add_months(first_day, 1) - 1;
    if (from <= first_day && (to == kNoDate || to >= last_day)) ++months;
  }
  return months;
}

double beneficial_loan_benefit(const BeneficialLoan& loan, int tax_year, double official_rate) {
  const double average = (loan.balance_at_start + loan.balance_at_end) / 2;
  const double interest = average / 12 / 100 * official_rate * whole_tax_months(loan.taken_out, loan.repaid, tax_year);
  return ttround(interest - loan.interest_paid, 2, kRoundNearest);
}

double small_loans_limit(int tax_year) {
  constexpr int kFirstYearOfHigherLimit = 2015;
  return tax_year < kFirstYearOfHigherLimit ? 5000 : 10000;
}

}  // namespace quay
