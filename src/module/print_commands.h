#pragma once

#include "platform/suite/suite.h"

namespace quay {

struct HostSelection;
struct ReportOptions;

// Computes a client's year and prints its return. The options are a proposal to the user.
void print_return_of(const HostSelection& selected, const ReportOptions& options,
                     Telemetry::TaxCalc::TriggerSourceId trigger);

// Commands of the Reports menu whose work is done by the return's printer, or that may be told not to ask. Their
// answers say nothing.
int PrintTaxReturnCommand();
int PrintTaxReturnWithoutDialogs();
int ProduceElectronicTaxReturn();
bool is_producing_electronic_return();
int PrintTaxCalculationWorkSheetSA151();
int PrintTaxCalculationWorkSheetSA154();
int ShowWorkSheetsNotValid();
int RunAllComputationsPrint();

// Where that finds its printer: a suite may put its own in the place of ours.
inline constexpr const char* kReportsLibrary = "reptprnt.dll";
inline constexpr const char* kAllComputationsEntry = "AllComputationsWinMain";

}  // namespace quay
