#include "module/batch_print.h"

#include <algorithm>
#include <exception>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "module/only_once.h"
#include "module/print_commands.h"
#include "platform/errors/errors.h"
#include "platform/report/report_writer.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "session/hooks.h"
#include "session/report_options.h"
#include "session/session_blocks.h"

namespace quay {
namespace {

constexpr const char* kTitle = "Batch Return Print";

// Also while no client is selected. 0: none.
int selected_year() {
  const ttdllctl* host = session_globals().control;
  return host && host->selection ? host->selection->tax_year : 0;
}

std::vector<ClientOfPractice> clients_with(int tax_year) {
  std::vector<ClientOfPractice> clients = clients_of_practice();
  std::erase_if(clients, [&](const ClientOfPractice& client) {
    return std::ranges::count(years_of_client(client.id), tax_year) == 0;
  });
  return clients;
}

bool print_return_in_batch(const ClientOfPractice& client, int tax_year, const ReportOptions& options) {
  const std::size_t written_before = rp_written();
  try {
    print_return_of({client.reference, client.id, tax_year, true, true}, options, Telemetry::TaxCalc::kTaxReturn);
  } catch (const FatalSetupError&) {
    throw;
  } catch (const std::exception& failure) {
    screen().message(kTitle, client.reference + ": " + failure.what());
  }
  return rp_written() > written_before;
}

}  // namespace

int BatchReturnPrint() {
  if (!CheckVoxEnv() || environment()->batch_printing) return 0;
  const int tax_year = selected_year();
  if (tax_year == 0) {
    screen().status("A tax year must be selected first");
    return 0;
  }
  const std::vector<ClientOfPractice> clients = clients_with(tax_year);
  if (clients.empty()) {
    screen().message(kTitle, strprintf("No client has data of tax year %d.", tax_year));
    return 0;
  }
  const OnlyOnce guard(environment()->batch_printing);
  ReportOptions options;
  const auto& choose = session_hooks().choose_report_options;
  if (choose && !choose(kTitle, options)) return 0;

  std::string failed;
  rp_clearuserquit();
  for (std::size_t i = 0; i < clients.size(); ++i) {
    const std::string& reference = clients[i].reference;
    if (!rp_userquit()) {
      screen().status(strprintf("Return %zu of %zu: %s", i + 1, clients.size(), reference.c_str()));
      if (print_return_in_batch(clients[i], tax_year, options)) continue;
    }
    failed += (failed.empty() ? "" : ", ") + reference;
  }
  if (!failed.empty()) exgen_error(0, "No return was printed for " + failed);
  return 0;
}

}  // namespace quay
