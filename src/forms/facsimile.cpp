#include "forms/facsimile.h"

#include <bit>
#include <string>
#include <vector>

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "engine/output/report_output.h"
#include "engine/output/warnings.h"
#include "forms/core/page_frame.h"
#include "forms/core/return_print.h"
#include "forms/sections.h"
#include "platform/errors/errors.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "rules/tax_reference.h"
#include "session/print_records.h"
#include "session/progress_update.h"

namespace quay {
namespace {

using namespace forms;

constexpr const char* kTitle = "Tax Return";

void PersonalTaxMessage(std::string_view text) {
  screen().message("Personal Tax", text);
}

bool asks_for(const ReturnPrintSelection& selection, int section) {
  return selection.section_mask >> (section - 1) & 1;
}

std::vector<int> sections_of(const ReturnPrintSelection& selection) {
  std::vector<int> sections;
  for (int section = kMainReturn; section <= kCalculationSummary; ++section) {
    if (asks_for(selection, section)) sections.push_back(section);
  }
  return sections;
}

// Reports the first one that is missing.
bool year_has_all_forms(const ReturnPrintSelection& selection) {
  for (const int section : sections_of(selection)) {
    if (FindFormRow(section, GetFacsformYear()) >= 0) continue;
    exgen_error(3201, strprintf("Form not in table: Form %d, Year %d", section, GetFacsformYear()), 1);
    return false;
  }
  return true;
}

void check_tax_reference() {
  const std::string reference = StripSpacesAndHyphens(GetClientUTR());
  if (reference.empty() || (!ValidUTR(reference) && current_client().run_kind == kReportWindow))
    warn_about_print("The client has an invalid UTR, please check.");
}

class ShownProgress {
 public:
  ShownProgress() { screen().start_progress(kTitle); }
  ~ShownProgress() { screen().end_progress(); }
  ShownProgress(const ShownProgress&) = delete;
  ShownProgress& operator=(const ShownProgress&) = delete;
};

// On the open report. False when the user stopped it, or something couldn't be read.
bool PrintFacsimileSections(const ReturnPrintSelection& selection) {
  const ShownProgress progress;
  const std::size_t errors_before = reported_error_count();
  delete_printed_notes();
  excep_clear(kFacsimilePrint);
  check_tax_reference();

  ReturnPrint print(GetFacsformYear());
  const bool has_range = selection.section_count == 1 && selection.first_page > 0 && selection.last_page > 0;
  rp_setfooter(print_form_footer);
  for (const int section : sections_of(selection)) {
    if (rp_userquit()) break;
    print.print_section(find_section(section), selection.print_blank, has_range ? selection.first_page : 0,
                        has_range ? selection.last_page : 0);
  }
  print.sheets.print();
  return !rp_userquit() && reported_error_count() == errors_before;
}

void note_print(const ReturnPrintSelection& selection) {
  const auto flags = static_cast<std::uint8_t>((asks_for(selection, kMainReturn) ? CPT_TR : 0) |
                                               (asks_for(selection, kWorkingSheetSA151) ? CPT_COMP : 0));
  if (flags == 0 || selection.print_blank) return;
  update_cpt_latestX(flags, {current_client().client_id, current_client().tax_year, selection.status});
}

}  // namespace

void PrintFacsimileReturn(ReturnPrintSelection& selection) {
  selection.section_count = std::popcount(selection.section_mask);
  if (selection.section_count == 0) return;
  if (!year_has_all_forms(selection)) return PersonalTaxMessage("Report Aborted");
  if (!ShowReportOptions(kTitle, selection)) return;

  ReportBlock report{kTitle};
  const UnfinishedReport unless_closed;
  if (!OpenReport(report)) return;
  if (!PrintFacsimileSections(selection)) return PersonalTaxMessage("Report Aborted");
  PrintRecords records(selection.status);
  CloseReport([&](bool written) {
    if (written) note_print(selection);
    records.settle(written);
  });
  DisableRecalculate();
}

}  // namespace quay
