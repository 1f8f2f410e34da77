#include "engine/output/report_output.h"

#include <utility>

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/engine_state.h"
#include "engine/output/practice_settings.h"
#include "engine/output/warnings_report.h"
#include "platform/text/text.h"
#include "records/fields/practice.h"
#include "records/file_manager.h"

namespace quay {
namespace {

constexpr RP_COLUMN kHeaderColumns[] = {{1000, 10, 1}, {1001, 30, 1}, {1002, 14, 1}, {1003, 22, 0}};
constexpr RP_COLUMN kFooterColumns[] = {{1000, 26, 0}, {1001, 26, 0, 10, 4, 4}, {1002, 26, 0, 10, 2, 2}};
constexpr int kOneColumn = 0;  // the layout that takes the whole width

void draw_line() {
  rp_printIBM(1, -1);
  rp_flushlb();
}

bool footers_have_the_time() {
  Record options(practice_report_options::layout());
  Open_KELP2000();
  KELP2000().key = {practice_report_options::kKind, 0};
  if (KELP2000().read(op::Equal, &options) != status::Ok) options.clear();
  Close_KELP2000();
  take_practice_settings(options);
  return options.yes(practice_report_options::kFooterHasTime);
}

void PrintReportFooter() {
  draw_line();
  const ColumnsInUse columns(kFooterColumns);
  rp_print("@%s", 1000, current_client().client_reference);
  if (footers_have_the_time()) {
    const ClockTime time = now();
    rp_print("@%s %s", 1002, Date2Text(time.day), strprintf("%02d:%02d", time.hour, time.minute));
  }
  rp_flushlb();
}

std::size_t withdrawn = 0;

void withdraw_unless(void (*require)()) {
  try {
    require();
  } catch (...) {
    rp_abandon();
    ++withdrawn;
    throw;
  }
}

}  // namespace

void withdraw_unless_sound() {
  withdraw_unless(require_one_state);
}

void PrintClientHeader() {
  const CurrentClientContext& client = current_client();
  {
    const ColumnsInUse columns(kHeaderColumns);
    rp_print("@CLIENT:@%s@TAX REF  :@%s\n", 1000, 1001, ClientName(client.client), 1002, 1003, GetClientUTR());
    rp_print("@YEAR  :@5 April %ld@NI NUMBER:@%s\n", 1000, 1001, client.tax_year, 1002, 1003, GetClientNINumber());
  }
  rp_selectset(kOneColumn);
  draw_line();
  PageHeading& heading = engine_state().page_heading;
  if (heading.print) heading.print(std::exchange(heading.is_first, false));
}

bool OpenReport(ReportBlock& report, std::string_view file_name) {
  rp_clearuserquit();
  ClearClientHeaderCallback();
  if (!rp_selectoutput_withdefaultfilenames(report, file_name)) return false;
  // The user took some time to answer, and the report reads more of the client.
  withdraw_unless(require_last_run);
  withdraw_unless_sound();
  rp_openVV(report);
  rp_selectset(kOneColumn);
  rp_setheader(PrintClientHeader);
  rp_setfooter(PrintReportFooter);
  return true;
}

bool CloseReport(const std::function<void(bool)>& settle) {
  withdraw_unless_sound();
  const bool written = rp_close();
  ClearClientHeaderCallback();
  if (settle) settle(written);
  excep_offer_report();
  return written;
}

std::size_t reports_withdrawn() {
  return withdrawn;
}

void SetClientHeaderCallback(std::function<void(bool)> print) {
  engine_state().page_heading = {std::move(print), true};
}

void ClearClientHeaderCallback() {
  engine_state().page_heading = {};
}

UnfinishedReport::~UnfinishedReport() {
  rp_abandon();
  ClearClientHeaderCallback();
}

}  // namespace quay
