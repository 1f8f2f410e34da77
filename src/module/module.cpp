#include "module/module.h"

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "engine/output/form_year.h"
#include "module/report_window.h"
#include "module/wiring.h"
#include "platform/errors/errors.h"
#include "platform/report/report_writer.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "records/file_manager.h"
#include "rules/tax_years.h"
#include "run/computation_run.h"
#include "run/run_key.h"
#include "session/environment.h"
#include "session/exported_entry.h"
#include "session/make_helper.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

int module_entries = 0;
ttdllctl control;  // the session's own copy of what the host handed over
std::optional<SessionInUse>& session_in_use = *new std::optional<SessionInUse>;

const ttdllctl& given(const ttdllctl* host) {
  if (!host) throw std::logic_error("the host gave no control block");
  return *host;
}

void take_selection(const HostSelectionBlock* selected) {
  HostSelection& selection = host_selection();
  selection = {};
  if (!selected || IsBlank(selected->first_reference)) return;
  constexpr std::size_t kReferenceWidth = 10;
  const std::string& reference =
      selected->reference_in_use == 1 ? selected->first_reference : selected->second_reference;
  selection.client_reference = cut_text(reference, kReferenceWidth);
  selection.client_reference.resize(kReferenceWidth, ' ');
  Open_KELP1005();
  selection.client_id = FindClientIdByReference(selection.client_reference).value_or(-1);
  Close_KELP1005();
  selection.client_selected = true;
  selection.tax_year = selected->tax_year;
  selection.year_selected = selection.tax_year != 0;
}

int SyncCurrentClient() {
  take_selection(control.selection);
  return control.selection_taken ? control.selection_taken(control) : 0;
}

int enter_module(const ttdllctl* host) {
  if (module_entries > 0) return ++module_entries;
  if (!config_read()) FatalConfigMessage("Failure to read configuration file");
  control = given(host);
  session_in_use.emplace(control.session, nullptr);
  session_globals().control = &control;
  New_VOX_Env(kReportWindow, control.session, nullptr);
  ConnectHelper(control.session, nullptr);
  InvalidateComputationCache();
  module_entries = 1;
  try {
    return SyncCurrentClient();
  } catch (...) {
    VOXDllExit(host);
    throw;
  }
}

// 0: the window goes on. Anything else ends it, and is its answer.
int AnswerStopRequest(int reason, std::uint32_t data) {
  constexpr int kSelect = 3, kEnd = 4;
  constexpr std::uint32_t kChooseClient = 3000, kChooseYear = 3010;
  const std::uint32_t detail = data & 0xFFFF;
  if (reason == kSelect && (detail == kChooseClient || detail == kChooseYear)) {
    SyncCurrentClient();
    InvalidateComputationCache();
  }
  return reason == kEnd && detail == 1 ? static_cast<int>(data >> 16) : 0;
}

int run_event_loop(HostWindow& window) {
  while (true) {
    const HostEvent event = window.next_event();
    if (event.kind == HostEvent::kClose || event.kind == HostEvent::kQuit) return 0;
    if (event.kind == HostEvent::kKey) window.pass_on_key();
    if (event.kind != HostEvent::kStopRequest || event.stop_reason == 0) continue;
    if (const int answer = AnswerStopRequest(event.stop_reason, event.stop_data)) return answer;
    window.send(RegisterWindowMessage("VOX_STOPPROC"));
  }
}

// The report window stands in the host's frame window while this lives.
class ReportWindow {
 public:
  explicit ReportWindow(const ttdllctl& host) : host_(host), window_(host_window()) {
    enter_module(&host);
    window_.procedure = ReportWindowProc;
    window_.send(kBegins);
  }
  ~ReportWindow() {
    window_.send(kEnds);
    window_.procedure = host_.frame_procedure;
    DisableRecalculate();
    VOXDllExit(&host_);
  }
  ReportWindow(const ReportWindow&) = delete;
  ReportWindow& operator=(const ReportWindow&) = delete;
  HostWindow& window() { return window_; }

 private:
  static constexpr std::uint32_t kBegins = 1024, kEnds = 1025;
  const ttdllctl& host_;
  HostWindow& window_;
};

void open_selected_client() {
  const HostSelection& selected = host_selection();
  if (selected.client_selected) OpenClient(selected.client_reference, selected.tax_year, kReportWindow);
}

}  // namespace

void LoadModule() {
  connect_rooms();
}

void UnloadModule() {
  tax_data().Reset();
  reset_engine();
}

int VOXDllEntry(const ttdllctl* host) try { return enter_module(host); } catch (...) {
  return failed_entry(-1);
}

int VOXDllExit(const ttdllctl*) try {
  if (module_entries == 0 || --module_entries > 0) return module_entries;
  DisconnectHelper(nullptr);
  Free_VOX_Env();
  session_in_use.reset();
  control = {};
  host_selection() = {};
  return 0;
} catch (...) {
  return failed_entry(0);
}

int TTVOXWinMain(const ttdllctl* host) try {
  ReportWindow report_window(given(host));
  rp_clearuserquit();
  return run_event_loop(report_window.window());
} catch (...) {
  return failed_entry(0);
}

int TTVOXCurChange(const ttdllctl* host) try {
  if (module_entries == 0) return 0;
  control.selection = given(host).selection;
  take_selection(control.selection);
  constexpr int kWorkingSheets[] = {3005, 3006};
  for (const int command : kWorkingSheets) {
    host_window().enable_command(command, host->selection && host->selection->tax_year < kFirstYearOfWorksheets);
  }
  return 0;
} catch (...) {
  return failed_entry(0);
}

struct PersonalTaxCalcBlackBox {};

PersonalTaxCalcBlackBox* PersonalTaxCalcBlackBoxFactory(const ttdllctl* host) try {
  if (computation_is_under_way()) return nullptr;
  enter_module(host);
  try {
    SetFacsformYear(host_selection().tax_year);
    open_selected_client();
  } catch (...) {
    VOXDllExit(host);
    throw;
  }
  static PersonalTaxCalcBlackBox box;
  return &box;
} catch (...) {
  return failed_entry(nullptr);
}

int PersonalTaxCalcRunComputation(PersonalTaxCalcBlackBox*, bool force) try {
  if (computation_is_under_way()) return 0;
  const HostSelection selected = host_selection();
  if (force) InvalidateComputationCache();
  const bool has_figures =
      selected.client_selected && MakeHelper(session_globals().session, nullptr, selected.client_reference,
                                             selected.tax_year, kWhatIfRun, Telemetry::TaxCalc::kBlackBox);
  if (has_figures) {
    open_selected_client();
  } else {
    tax_data().Reset();
    current_client() = {};
    InvalidateComputationCache();  // or no figures count as the last client's
  }
  return 0;
} catch (...) {
  return failed_entry(0);
}

int PersonalTaxCalcBlackBoxCleanup(PersonalTaxCalcBlackBox* box, const ttdllctl* host) {
  return box ? VOXDllExit(host) : module_entries;
}

}  // namespace quay
