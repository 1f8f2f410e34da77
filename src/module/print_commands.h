#pragma once

#include <string_view>

#include "platform/suite/suite.h"

namespace quay {

struct HostSelection;
struct ReportOptions;

// Computes a client's year and prints its return. The options are a proposal to the user.
void print_return_of(const HostSelection& selected, const ReportOptions& options,
                     Telemetry::TaxCalc::TriggerSourceId trigger);

// Commands of the Reports menu whose work is done by the return's printer and by other modules. Their answers say
// nothing.
int PrintTaxReturnCommand();
int PrintTaxReturnWithoutDialogs();
int ProduceElectronicTaxReturn();
bool is_producing_electronic_return();
int PrintTaxCalculationWorkSheetSA151();
int PrintTaxCalculationWorkSheetSA154();
int ShowWorkSheetsNotValid();
void RunAllComputationsPrint();

// Of a command whose handler isn't built.
void tell_not_available(std::string_view command);

}  // namespace quay
