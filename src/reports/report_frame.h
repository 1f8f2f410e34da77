#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "reports/computation_report.h"

namespace quay {

// What the reports beside the tax computation have in common. A report's body prints into the open report, so that it
// serves its own command and the print of all computations alike.

// Opens a report, has the body printed, and closes it. True when it was written. A body that throws leaves no report.
bool print_on_its_own(ReportBlock block, const std::function<void()>& body, std::string_view file_name = {});

// Tells the user why there is no report. Answers false.
bool refuse_report(const std::string& why);

// From the next page on: the title with its suffix, and below it whatever heads the columns.
void head_pages(std::string title, std::function<void()> print_column_headings = {});
void print_pound_signs();  // over the money of kComputationColumns

// Across the page, whatever columns are selected.
void print_heading(ComputationReport& report, std::string_view heading, int attribute = kSubheading);

ComputationReport report_of_current_year();

}  // namespace quay
