#pragma once

#include <cstdint>
#include <optional>

#include "platform/suite/suite.h"

namespace quay {

// What creates the environment says how it is to work. The same numbers are the run kinds of the current client.
enum RunMode : int {
  kGainsRun = 0,
  kReportWindow = 1,
  kRepaymentClaimRun = 2,
  kSchedulesRun = 3,
  kShortRun = 4,  // only the steps that the planner needs, and no tax figure
  kStandaloneRun = 6,
  kWhatIfRun = 8  // of the black box, and of earlier years for averaging
};

// The switches by which entry points and commands tell steps and reports how to work. They live as long as the engine
// has a user.
struct EnvironmentSwitches {
  int mode = kGainsRun;
  Telemetry::TaxCalc::TriggerSourceId trigger_source = Telemetry::TaxCalc::kWorkingSheets;

  bool recalculate_figures = false;  // the next run computes even when nothing has changed
  bool no_print_dialogs = false;
  bool skip_report_options = false;
  bool batch_printing = false;         // returns of several clients, one after the other
  std::optional<int> automail_letter;  // a letter that was asked for
  bool is_told = true;                 // other modules hear of a run, and its workings are left in files

  struct DrillDown {
    bool requested = false;  // the next print shows where a figure comes from, and always computes
    std::uint32_t page_mask = 0;
    int form_year = 0;
  } drill_down;
};

EnvironmentSwitches* environment();                   // null while the engine has no user
void use_environment(EnvironmentSwitches* switches);  // by whoever owns it

bool run_is_told();  // true without an environment

// For what can't work without one: tells the user, and answers false.
bool CheckVoxEnv();
// For what can't work at all: tells the user, and throws FatalSetupError.
[[noreturn]] void FatalConfigMessage(const char* text);

// Without an environment these do nothing.
void SetRecalculateFigures(int value);
void SetNoPrintDialogs(int value);
void SetSkipReportOptions(int value);
void SetAutomailLetterRequest(int value);
int IsAutomailLetterRequested();  // the value asked for, or 0

// Ends a drill-down, and tells the host.
void DisableRecalculate();

}  // namespace quay
