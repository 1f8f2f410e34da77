#include "engine/output/warnings_report.h"

#include <string>

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"

namespace quay {
namespace {

constexpr RP_COLUMN kTitleColumns[] = {{1000, 60, 0}, {1001, 20, 0, 10, 2, 2}};

constexpr std::string_view ExceptionKindTable[] = {"Computation exception",
                                                   "Tax Return exception",
                                                   "R40 exception",
                                                   "Draft return exception",
                                                   "Pension Planner exception",
                                                   "Capital Assets report exception",
                                                   "Data Mining exception",
                                                   "Stax mode"};

std::string_view heading_of(std::uint32_t code) {
  return code < std::size(ExceptionKindTable) ? ExceptionKindTable[code] : std::string_view();
}

void ExceptionReportHeader() {
  const ColumnsInUse columns(kTitleColumns);
  rp_columnheadingon();
  rp_print("@EXCEPTION REPORT@%t\n\n", 1000, 1001);
  rp_columnheadingoff();
}

void ExceptionReportFooter() {
  rp_print("Page %ld\n", rp_pageno());
}

void print_warning(const Warning& warning) {
  const CurrentClientContext& client = current_client();
  rp_print("%a%s\n", 11, warning.heading.empty() ? heading_of(warning.code) : warning.heading);
  if (warning.heading.empty() && !heading_of(warning.code).empty()) rp_flushlb();
  rp_print("CLIENT: %s %s\n", client.client_reference, ExceptionClientName(client.client));
  rp_print("TAX YEAR: %d\n", client.tax_year);
  for (const std::string& line : split(warning.text, '\n'))
    if (!line.empty()) rp_print("%s\n", line);
  rp_flushlb();
}

}  // namespace

void show_warnings() {
  for (const Warning& warning : read_warnings()) screen().warning(warning.text);
}

int excep_offer_report() {
  constexpr char kCancelled = 0;
  const std::int32_t highest = excep_count();
  if (highest == 0) return 1;
  show_warnings();
  const char answer =
      screen().question(strprintf("%d exceptions encountered. View exception report (Y/N)? ", highest), "&Yes|&No");
  if (answer == kCancelled) return 0;
  ReportBlock report{"Exception report"};
  if (answer == 'Y' && rp_selectoutput_withdefaultfilenames(report)) PrintExceptionReport(report);
  return 1;
}

bool PrintExceptionReport(const ReportBlock& report) {
  rp_openVV(report);
  rp_clearuserquit();
  rp_setheader(ExceptionReportHeader);
  rp_setfooter(ExceptionReportFooter);
  for (const Warning& warning : read_warnings()) {
    rp_bufferon();
    print_warning(warning);
    rp_bufferoff();
  }
  const bool written = rp_close();
  screen().status(written ? "Exception Report Completed." : "Exception Report Aborted!");
  return written;
}

}  // namespace quay
