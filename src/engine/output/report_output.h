#pragma once

#include <functional>
#include <string_view>

#include "platform/report/report_writer.h"

namespace quay {

// How every report of the system begins and ends: the user says where it goes, each page names the client and the tax
// year, and at the end the client's warnings are offered.

// False when the user cancelled: then nothing is open.
bool OpenReport(ReportBlock& report, std::string_view file_name = {});
// True when the report was written. `settle` is told first, before the user is asked about warnings. Inside
// from_one_state(), a report is withdrawn unwritten when its client has changed or something of it couldn't be read.
bool CloseReport(const std::function<void(bool written)>& settle = {});
void withdraw_unless_sound();     // the same test by itself, before something beside the report is written
std::size_t reports_withdrawn();  // since the process began

// What stands below the client's name on each page: called with true on the first page after this call, later with
// false. Opening a report forgets the last one's.
void SetClientHeaderCallback(std::function<void(bool first_page)> print);
void ClearClientHeaderCallback();

// Client, year and references, as they stand at the top of each page.
void PrintClientHeader();

// A report that is still open when this ends, because something failed, is dropped with its heading.
class UnfinishedReport {
 public:
  UnfinishedReport() = default;
  ~UnfinishedReport();
  UnfinishedReport(const UnfinishedReport&) = delete;
  UnfinishedReport& operator=(const UnfinishedReport&) = delete;
};

}  // namespace quay
