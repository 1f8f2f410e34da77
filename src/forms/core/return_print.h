#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "forms/core/form.h"
#include "records/record_types.h"

namespace quay::forms {

// One print of the current client's return. All that a print must remember lives here, so nothing of it can reach the
// next one.
class ReturnPrint {
 public:
  explicit ReturnPrint(int form_year) : form_year_(form_year) {}

  int form_year() const { return form_year_; }

  // An empty copy of the section under way, to fill and print.
  Form form() { return Form(*section_, form_year_, sheets); }
  // All its pages, or some. The subtitle tells copies apart: an employer, a period.
  void print(const Form& form, std::string_view subtitle = {});
  void print(const Form& form, int first_page, int last_page, std::string_view subtitle = {});

  // Only pages within the range are printed; a last page of 0 is no limit.
  void print_section(const ReturnSection& section, bool blank, int first_page = 0, int last_page = 0);

  ContinuationSheets sheets;
  bool Class4AdjustmentShown = false;  // it stands on the first page that has a box for it
  bool class_4_due_shown = false;      // likewise
  bool class_4_status_shown = false;   // likewise

 private:
  int form_year_;
  const ReturnSection* section_ = nullptr;
  int first_page_ = 0, last_page_ = 0;
};

// A record that the run left for the current client; all zero when there is none.
Record run_record(const Layout& layout, ReturnRecordType type, std::int32_t a = 0, std::int32_t b = 0,
                  std::int32_t c = 0);

// A warning that lasts until the next print.
void warn_about_print(std::string_view text);

// Whoever sets it sees each page as it is printed.
using PageObserver = std::function<void(FormSection section, const FormPage& page, std::string_view subtitle)>;
PageObserver& page_observer();

}  // namespace quay::forms
