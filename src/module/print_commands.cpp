#include "module/print_commands.h"

#include <string>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/environment.h"
#include "platform/screen/screen.h"
#include "reports/report_command.h"
#include "session/hooks.h"
#include "session/return_print.h"
#include "session/sibling_modules.h"

namespace quay {
namespace {

constexpr const char* kReportsLibrary = "reptprnt.dll";

// While it lives a command can't start again: its dialogs let the host's events through.
class OnlyOnce {
 public:
  explicit OnlyOnce(bool& busy) : busy_(busy) { busy_ = true; }
  ~OnlyOnce() { busy_ = false; }
  OnlyOnce(const OnlyOnce&) = delete;
  OnlyOnce& operator=(const OnlyOnce&) = delete;

 private:
  bool& busy_;
};

bool producing_electronic_return = false;

struct OpenFiles {
  ~OpenFiles() { CloseYearAndPrintFiles(); }
};

void compute_and_print(const HostSelection& selected, const ReportOptions& options,
                       Telemetry::TaxCalc::TriggerSourceId trigger) {
  ReturnPrintSelection selection;
  const ReturnPrintAnswer answer = PrepareReturnPrint(selection, selected.client_reference, selected.tax_year, trigger);
  const OpenFiles files;
  static_cast<ReportOptions&>(selection) = options;
  if (answer == kPrintReturn) session_hooks().print_tax_return_forms(selection);
  if (answer == kNoSelfAssessmentData) {
    screen().message("Personal Tax", "Tax year data is NOT self assessment data!");
  }
}

// Where nobody is asked, the command says the status. That holds for one print.
int print_return(Telemetry::TaxCalc::TriggerSourceId trigger) {
  struct AskAgain {
    ~AskAgain() {
      SetNoPrintDialogs(0);
      SetSkipReportOptions(0);
    }
  } const afterwards;
  ReportOptions options;
  if (environment() && environment()->skip_report_options) options.status = ReportOptions::kInterim;
  if (environment() && environment()->no_print_dialogs) options.status = ReportOptions::kFinal;
  print_return_of(HostSelection(host_selection()), options, trigger);
  return 0;
}

}  // namespace

void print_return_of(const HostSelection& selected, const ReportOptions& options,
                     Telemetry::TaxCalc::TriggerSourceId trigger) {
  if (SelectFormYear(kMainReturn, selected.tax_year, false) < 0) return;
  from_one_state(selected.client_id, [&] { compute_and_print(selected, options, trigger); });
}

int PrintTaxReturnCommand() {
  static bool busy = false;
  if (busy) return 0;
  const OnlyOnce guard(busy);
  return print_return(Telemetry::TaxCalc::kTaxReturn);
}

int PrintTaxReturnWithoutDialogs() {
  static bool busy = false;
  if (busy) return 0;
  const OnlyOnce guard(busy);
  SetNoPrintDialogs(1);
  return print_return(Telemetry::TaxCalc::kReturnWithoutDialogs);
}

int ProduceElectronicTaxReturn() {
  constexpr int kCommand = 3001;
  if (producing_electronic_return) return 0;
  const OnlyOnce guard(producing_electronic_return);
  return run_report_command(kCommand);
}

bool is_producing_electronic_return() {
  return producing_electronic_return;
}

void RunAllComputationsPrint() {
  RunSiblingModule(kReportsLibrary, "AllComputationsWinMain");
}

void tell_not_available(std::string_view command) {
  screen().message("Personal Tax", std::string(command) + " is not available in this version.");
}

}  // namespace quay
