#include "engine/environment.h"

#include "platform/errors/errors.h"
#include "platform/host/host_window.h"
#include "platform/screen/screen.h"

namespace quay {
namespace {

EnvironmentSwitches*& current() {
  static EnvironmentSwitches* switches = nullptr;
  return switches;
}

}  // namespace

EnvironmentSwitches* environment() {
  return current();
}

void use_environment(EnvironmentSwitches* switches) {
  current() = switches;
}

bool run_is_told() {
  return !current() || current()->is_told;
}

bool CheckVoxEnv() {
  if (!current()) screen().message("NULL", "vox_env");
  return current() != nullptr;
}

void FatalConfigMessage(const char* text) {
  screen().message("ORYX", text);
  throw FatalSetupError(text);
}

void SetRecalculateFigures(int value) {
  if (current()) current()->recalculate_figures = value != 0;
}

void SetNoPrintDialogs(int value) {
  if (current()) current()->no_print_dialogs = value != 0;
}

void SetSkipReportOptions(int value) {
  if (current()) current()->skip_report_options = value != 0;
}

void SetAutomailLetterRequest(int value) {
  if (current()) current()->automail_letter = value;
}

int IsAutomailLetterRequested() {
  return current() ? current()->automail_letter.value_or(0) : 0;
}

void DisableRecalculate() {
  if (current()) current()->drill_down.requested = false;
  host_window().send(RegisterWindowMessage("DISABLE_RECALCULATE"));
}

}  // namespace quay
