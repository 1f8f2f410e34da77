#include "session/report_options.h"

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "platform/records/record_file.h"
#include "platform/suite/suite.h"
#include "session/hooks.h"

namespace quay {

bool ShowReportOptions(std::string_view title, ReportOptions& options) {
  constexpr int kFirstYearOfAllocation = 2019;
  const CurrentClientContext& client = current_client();
  const EnvironmentSwitches* switches = environment();
  const SessionHooks& hooks = session_hooks();
  const bool asks =
      hooks.choose_report_options &&
      !(switches && (switches->no_print_dialogs || switches->skip_report_options || switches->batch_printing));
  const OthersMayWrite waiting;
  if (asks && !hooks.choose_report_options(title, options)) return false;
  if (client.tax_year < kFirstYearOfAllocation) options.allocation_of_allowances = false;
  return options.status != ReportOptions::kFinal || !suite().may_be_final ||
         suite().may_be_final(client.client_id, client.tax_year);
}

}  // namespace quay
