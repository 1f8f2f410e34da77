#include "prepare/employment/payroll_details.h"

#include "platform/text/text.h"

namespace quay {

std::string payer_with_reference(const std::string& name, const std::string& reference) {
  return reference.empty() ? name : name + " (" + reference + ")";
}

std::string differing_details(const PayrollDetails& hmrc, const PayrollDetails& ours, const char* number_is_called) {
  std::string lines;
  if (hmrc.started != kNoDate && hmrc.started != ours.started) lines += "\nStart Date: " + short_date(hmrc.started);
  if (hmrc.ended != kNoDate && hmrc.ended != ours.ended) lines += "\nEnd Date: " + short_date(hmrc.ended);
  if (!hmrc.payroll_number.empty() && !equal_ignoring_case(hmrc.payroll_number, ours.payroll_number)) {
    lines += std::string("\n") + number_is_called + ": " + hmrc.payroll_number;
  }
  return lines;
}

}  // namespace quay
