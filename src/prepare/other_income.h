#pragma once

#include <string>
#include <string_view>

#include "platform/records/record.h"
#include "records/main_return.h"

namespace quay {

// Other taxable income with its tax and losses: question 13 of the main return.
void PrepareOtherIncome(MainReturnAreas& areas);

// Adds what a change of basis still brings after the end of a trade, with the trade's losses that meet it, in whole
// pounds. Like the trade's profit it is earned: ITTOIA 2005 s232(4).
void add_adjustment_income(const std::string& description, double amount, double losses_used, double losses_left);

// For the end of the foreign step: adds the sources that paid tax, with an income-source record for each, and stores
// the main return. Answers the number of sources.
int WriteOtherIncomeAndMainReturn(bool& relief_claimed);

// Income of a source that paid tax, of the client's share.
struct ForeignTaxedIncome {
  mm_buffer gross;
  mm_buffer tax;  // for which foreign tax credit relief may be claimed
  mm_buffer uk_tax;
};
void WriteOtherIncomeSourceRecord(std::string_view country, const ForeignTaxedIncome& income, bool claims_relief,
                                  int number);

// Of the current client's year. They share the trading allowance with all trades, and beside a trade's their expenses
// are part of it: ITTOIA 2005 Part 6A.
struct CasualEarnings {
  double income = 0, expenses = 0;
};
CasualEarnings casual_earnings();

// Other-income sources of some kinds count as savings.
bool is_savings_income(const Record& source);

// Interest that had accrued on securities when they changed hands: the year's charges less its reliefs. A balance of
// charges was once other income.
mm_buffer accrued_income();
inline constexpr int kFirstYearOfAccruedIncomeAsSavings = 1999;

}  // namespace quay
