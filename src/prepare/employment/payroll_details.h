#pragma once

#include <string>

#include "platform/dates/dates.h"

namespace quay {

// Who pays the client through a payroll, as a warning names it: with the PAYE reference where it is known.
std::string payer_with_reference(const std::string& name, const std::string& reference);

struct PayrollDetails {
  DayNumber started = kNoDate, ended = kNoDate;
  std::string payroll_number;
};
// Those that HMRC holds and the practice has otherwise, each on a line of its own.
std::string differing_details(const PayrollDetails& hmrc, const PayrollDetails& ours, const char* number_is_called);

}  // namespace quay
