#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// The year's income in a few totals, for planning the next years. Key {client, type}, like the two below.
namespace quay::planner_page {

inline constexpr ReturnRecordType kRecord{11};
inline constexpr auto& layout = fac_layout_42000_263;

inline constexpr MoneyField kOrdinaryAccountInterest{42000};  // of National Savings, before its exemption
inline constexpr MoneyField kTaxedInterest{42001};
inline constexpr MoneyField kTaxOnInterest{42002};
inline constexpr MoneyField kUntaxedInterest{42004};
inline constexpr AnswerField kHasUntaxedBankInterest{42006};
inline constexpr NumberField kHasSavings{42007};  // 1 or 0
inline constexpr MoneyField kGiltsAndAnnuities{42024};
inline constexpr MoneyField kTaxOnGiltsAndAnnuities{42025};

inline constexpr MoneyField kStatePensions{42008};
inline constexpr NumberField kStatePensionCount{42009};
inline constexpr MoneyField kStateBenefits{42010};
inline constexpr NumberField kOtherPensionCount{42012};
inline constexpr MoneyField kOtherPensions{42014};
inline constexpr MoneyField kTaxOnOtherPensions{42016};
inline constexpr MoneyField kForeignTaxOnPensions{42018};

inline constexpr MoneyField kPropertyIncome{42020};
inline constexpr MoneyField kPropertyExpenses{42022};
inline constexpr NumberField kPropertyIncomeRows{42023};
inline constexpr MoneyField kRentARoomReceipts{42032};
inline constexpr NumberField kRentARoomShared{42034};  // 1 or 0, like the next
inline constexpr NumberField kHasRentARoom{42036};

inline constexpr MoneyField kOtherIncome{42027};
inline constexpr MoneyField kTaxOnOtherIncome{42028};
inline constexpr MoneyField kForeignDividends{42046};
inline constexpr MoneyField kUkTaxOnForeignDividends{42047};
inline constexpr MoneyField kForeignTaxOnDividends{42048};

inline constexpr MoneyField kEmploymentIncome{42038};
inline constexpr MoneyField kTaxOnEmployment{42040};
inline constexpr MoneyField kEmploymentDeductions{42042};
inline constexpr MoneyField kLumpSums{42044};
inline constexpr NumberField kLatestEmployer{42045};  // the number of the business

}  // namespace quay::planner_page

// Other income that counts as earnings for pension contributions.
namespace quay::casual_earnings_page {

inline constexpr ReturnRecordType kRecord{12};
inline constexpr auto& layout = fac_layout_43500_10;

inline constexpr MoneyField kTotal{43500};

}  // namespace quay::casual_earnings_page

// Relief for accrued income: the part of it that each kind of other savings bears.
namespace quay::savings_deduction_page {

inline constexpr ReturnRecordType kRecord{13};
inline constexpr auto& layout = fac_layout_43100_100;

inline constexpr MoneyField kTaxedLoans{43101};
inline constexpr MoneyField kUntaxedLoans{43102};
inline constexpr MoneyField kTaxedGilts{43103};
inline constexpr MoneyField kUntaxedGilts{43104};
inline constexpr MoneyField kAnnuities{43105};
inline constexpr MoneyField kTaxedOtherIncome{43106};
inline constexpr MoneyField kUntaxedOtherIncome{43107};
inline constexpr MoneyField kTaxedSecurities{43108};
inline constexpr MoneyField kUntaxedSecurities{43109};

}  // namespace quay::savings_deduction_page
