#pragma once

#include "reports/computation_report.h"

namespace quay {

// Prints, source by source, the income of the current client's year on which loans are repaid, and answers it. The
// rules are those of data/computation/student_loans.rules.
mm_buffer print_loan_income(ComputationReport& report, std::string_view caption_of_total);

// A line with its figure in the second column, and there a dash when there is nothing.
void print_amount_or_dash(ComputationReport& report, std::string_view caption, const mm_buffer& amount, int attribute);

}  // namespace quay
