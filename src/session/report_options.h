#pragma once

#include <string_view>

namespace quay {

// What the user decides before something is printed.
struct ReportOptions {
  static constexpr char kFinal = 'F', kInterim = 'I', kDraft = 'U';  // a draft leaves no trace in the client's records
  char status = kDraft;
  bool payments_on_account = true;
  bool allocation_of_allowances = false;  // only from tax year 2019
};

// For the current client and year. False when nothing is to be printed.
bool ShowReportOptions(std::string_view title, ReportOptions& options);

}  // namespace quay
