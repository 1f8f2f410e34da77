#pragma once

#include <string>
#include <string_view>

#include "engine/income/assessment_basis.h"
#include "platform/money/money.h"
#include "prepare/year_sources.h"

namespace quay {

// Untaxed income of a source that began before 6 April 1994 was taxed a year late until 1997. Where a source's record
// holds what decides it:
struct BasisFields {
  DateField began, ceased;
  MoneyField prior_year_income;
  AnswerField taxpayer_election, revenue_election;
};

struct AssessedIncome {
  mm_buffer amount;
  AssessmentBasis basis;
};

// `income` is the client's part of the year's income. The description names the source in warnings.
AssessedIncome assess_income(const YearSource& source, const BasisFields& fields, const mm_buffer& income,
                             std::string_view description);

// Such a description of a bank account.
std::string describe_untaxed_account(const std::string& bank, const std::string& number);

}  // namespace quay
