#include "reports/report_frame.h"

#include <utility>

#include "engine/client/current_client.h"
#include "engine/output/report_output.h"
#include "platform/screen/screen.h"
#include "reports/layouts.h"

namespace quay {

bool print_on_its_own(ReportBlock block, const std::function<void()>& body, std::string_view file_name) {
  if (!OpenReport(block, file_name)) return false;
  const UnfinishedReport guard;
  body();
  return CloseReport();
}

bool refuse_report(const std::string& why) {
  screen().message("Personal Tax", why);
  return false;
}

void head_pages(std::string title, std::function<void()> print_column_headings) {
  SetClientHeaderCallback([title = std::move(title), headings = std::move(print_column_headings)](bool first_page) {
    rp_print("%a%s%s\n\n", kReportTitle, title, title_suffix(first_page));
    if (!headings) return;
    rp_columnheadingon();
    headings();
    rp_columnheadingoff();
  });
}

void print_pound_signs() {
  const ColumnsInUse columns(kComputationHeadingColumns);
  rp_print("@     £@     £\n", kFirstMoney, kSecondMoney);
}

void print_heading(ComputationReport& report, std::string_view heading, int attribute) {
  constexpr RP_COLUMN kAcrossThePage[] = {{kCaption, 80, 0}};
  const ReportColumns columns(report, kAcrossThePage);
  report.Print("%a%s\n", attribute, heading);
}

ComputationReport report_of_current_year() {
  return {current_client().client_id, current_client().tax_year, false};
}

}  // namespace quay
