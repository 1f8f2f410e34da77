#include "forms/core/continuation_sheets.h"

#include <algorithm>
#include <utility>

#include "engine/output/report_output.h"
#include "engine/output/sheet_heading.h"
#include "engine/output/text_output.h"
#include "forms/sections.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"

namespace quay::forms {
namespace {

// In the order in which they are printed.
constexpr std::string_view kPrefixes[] = {"M", "E", "S", "SE", "P", "L", "F", "T", "CG", "NR"};

void print_title(std::string_view title) {
  rp_columnheadingon();
  rp_print("%s\n", title);
  rp_columnheadingoff();
  rp_flushlb();
}

}  // namespace

std::string ContinuationSheets::add(FormSection section, std::string_view title, std::function<void()> body) {
  const std::string_view prefix = sheet_prefix(section);
  const int order = static_cast<int>(std::ranges::find(kPrefixes, prefix) - std::begin(kPrefixes));
  const int number = static_cast<int>(std::ranges::count(sheets_, order, &Sheet::order)) + 1;
  const std::string name = std::string(prefix) + strprintf("%02dA", number);
  sheets_.insert(std::ranges::upper_bound(sheets_, order, {}, &Sheet::order),
                 {order, name, std::string(title), std::move(body)});
  return name;
}

std::string ContinuationSheets::add(FormSection section, std::string_view title, std::vector<std::string> lines) {
  return add(section, title, [lines = std::move(lines)] {
    for (const std::string& line : lines) Text2Output(line, {});
  });
}

void ContinuationSheets::print() const {
  int count = 0;
  for (const Sheet& sheet : sheets_) {
    if (rp_userquit()) break;
    screen().progress(100, strprintf("Printing Sheet %d (%s)", ++count, sheet.name.c_str()));
    CountPagesAdded(1);
    rp_throwpage();
    rp_selectset(0);
    rp_setheader(PrintClientHeader);
    SetClientHeaderCallback([title = sheet.name + " - " + sheet.title](bool first_page) {
      print_title(first_page ? title : title + " (cont.)");
      if (!first_page) repeat_sheet_heading();
    });
    sheet.body();
    SetSheetHeadingPrinter(nullptr);
  }
}

}  // namespace quay::forms
