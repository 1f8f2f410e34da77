#pragma once

#include "platform/report/report_writer.h"

namespace quay {

void show_warnings();  // the text of each that the current client has

// When the current client has warnings, asks whether to print them, and does so. 0 when the user cancelled the
// question, else 1.
int excep_offer_report();

// Prints them to the chosen output. False when the report was not written.
bool PrintExceptionReport(const ReportBlock& report);

}  // namespace quay
