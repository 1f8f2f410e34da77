#include "forms/core/return_print.h"

#include <algorithm>
#include <limits>

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "forms/core/page_frame.h"
#include "forms/sections.h"
#include "platform/report/report_writer.h"
#include "platform/screen/screen.h"
#include "records/session_files.h"

namespace quay::forms {
namespace {

void ShowPrintProgress(FormSection section, std::string_view subtitle) {
  std::string text(SectionTitle(section));
  if (!subtitle.empty()) text += " (" + std::string(subtitle) + ")";
  screen().progress(100 * (section - 1) / kWorkingSheetSA154, text);
}

}  // namespace

void ReturnPrint::print_section(const ReturnSection& section, bool blank, int first_page, int last_page) {
  section_ = &section;
  first_page_ = first_page;
  last_page_ = last_page > 0 ? last_page : std::numeric_limits<int>::max();
  blank ? print(form()) : section.print(*this);
}

void ReturnPrint::print(const Form& form, std::string_view subtitle) {
  print(form, first_page_, last_page_, subtitle);
}

void ReturnPrint::print(const Form& form, int first_page, int last_page, std::string_view subtitle) {
  ShowPrintProgress(section_->number, subtitle);
  for (const FormPage& page : form.pages()) {
    if (page.number < std::max(first_page, first_page_) || page.number > std::min(last_page, last_page_)) continue;
    if (rp_userquit()) return;
    start_form_page(section_->number, page.number, subtitle, form_year_);
    taxi(page);
    if (page_observer()) page_observer()(section_->number, page, subtitle);
  }
}

Record run_record(const Layout& layout, ReturnRecordType type, std::int32_t a, std::int32_t b, std::int32_t c) {
  Record record(layout);
  read_return_record(record, current_client().client_id, type, a, b, c);
  return record;
}

void warn_about_print(std::string_view text) {
  excep_save(kTaxReturnWarning, kFacsimilePrint, text);
}

PageObserver& page_observer() {
  static PageObserver observer;
  return observer;
}

}  // namespace quay::forms
