#include "session/report_options.h"

#include "engine/client/current_client.h"
#include "engine/environment.h"

namespace quay {

std::function<bool(std::string_view, ReportOptions&)> choose_report_options;
std::function<bool(std::int32_t, int)> may_be_final;

bool ShowReportOptions(std::string_view title, ReportOptions& options) {
  constexpr int kFirstYearOfAllocation = 2019;
  const CurrentClientContext& client = current_client();
  const EnvironmentSwitches* switches = environment();
  const bool asks =
      choose_report_options && !(switches && (switches->no_print_dialogs || switches->skip_report_options));
  if (asks && !choose_report_options(title, options)) return false;
  if (client.tax_year < kFirstYearOfAllocation) options.allocation_of_allowances = false;
  return options.status != ReportOptions::kFinal || !may_be_final || may_be_final(client.client_id, client.tax_year);
}

}  // namespace quay
