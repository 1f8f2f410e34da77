#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "reports/tax_computation/amounts_due.h"
#include "session/report_options.h"

namespace quay {

// The personal tax computation of the current client's year: the page that a practice sends to its
// client. It shows what the last run left. The year's files and the print files are open.

inline constexpr std::uint32_t kComputationReportCode = 0x58490002;  // in the log of final prints

// As a report of its own, with its options and output. True when it was written. Only then the client's records say so:
// a final computation is locked, and the figures of an interim or final one are kept as the client's totals.
bool PrintTaxComputationReport();

// Into the open report, whose caller holds a PrintRecords. Answers what tells the suite of the print once that report
// is written and its records are kept; nothing when there is nothing to print.
std::function<void()> AddTaxComputation(const ReportOptions& options);

// From now on every computation has its payments, whatever its options say.
void SetComputationReportDataMining(bool on);
// Prints nothing and keeps the same figures. False when there are none, as before 2000.
bool CaptureTaxComputation(const ReportOptions& options);
// Prints nothing and keeps nothing. Empty when the year has no computation.
std::optional<AmountsDue> amounts_due();

}  // namespace quay
