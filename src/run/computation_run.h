#pragma once

#include <map>
#include <string>

#include "platform/suite/suite.h"
#include "trading/adjustments.h"

namespace quay {

// Works out everything about the current client's tax year: the records of the return, the worksheets and tax_data().
// Returns at once when the last run still holds. The year files and the print files are open, there is an environment
// and a return-data file. `adjustments` may be null.
//
// False when there are no figures: the run failed, which the user was told, or another is under way. After a failure
// tax_data() and the return data are empty, but for warnings, and no later call takes them as current. An exception of
// a step passes on after the same.
bool RunFullComputation(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger);

// Whether the last run's figures serve such a command as well. The suite first brings in what its other modules have
// changed.
bool last_run_serves(Telemetry::TaxCalc::TriggerSourceId trigger);

// While a run lets the host handle its events, commands may come that want a run of their own. They can't have one, and
// must leave the current client alone.
bool computation_is_under_way();
// To the module that has asked for them (TaxData::SetTaxDataCallback). The run is under way until it has taken them.
void hand_over_figures();

// The boxes of the last run by name; empty when it had no computation file.
std::map<std::string, double> ComputedBoxValues();

}  // namespace quay
