#pragma once

#include <functional>

#include "session/report_options.h"

namespace quay {

// What prints the current client's tax computation of a year before 2000 into the open report, from the working sheets
// of the last run. Nothing when that left none. The client's totals keep nothing of it.
std::function<void(const ReportOptions&)> tax_computation_before_2000();

}  // namespace quay
