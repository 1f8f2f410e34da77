#include "forms/working_sheets/sheet_lines.h"

#include <stdexcept>

#include "engine/client/current_client.h"
#include "forms/core/return_print.h"

namespace quay::forms {
namespace {

struct AmountOf {
  const SheetFigures& sheet;

  mm_buffer operator()(std::monostate) const { return {}; }
  mm_buffer operator()(mm_buffer WorkingSheetFigures::*line) const { return sheet.figures.*line; }
  mm_buffer operator()(mm_buffer WorkingSheetSA151Record::*line) const { return sheet.sa151.*line; }
  mm_buffer operator()(mm_buffer WorkingSheetSA154Record::*line) const { return sheet.sa154.*line; }
  mm_buffer operator()(mm_buffer TaxDuePaymentsRecord::*line) const { return sheet.due.*line; }
  mm_buffer operator()(mm_buffer (*work_out)(const SheetFigures&)) const { return work_out(sheet); }
};

bool is_heading(const SheetLine& line) {
  return std::holds_alternative<std::monostate>(line.amount);
}

}  // namespace

SheetFigures::SheetFigures() : rates(GetRates(current_client().tax_year)) {
  if (!read_result(figures) || !read_result(sa151) || !read_result(sa154) || !read_result(due)) {
    throw std::runtime_error("the last computation left no working sheets");
  }
}

WorkingSheet::WorkingSheet(std::initializer_list<std::initializer_list<SheetLines>> pages) {
  for (const auto& page : pages) {
    std::vector<SheetLine>& lines = lines_.emplace_back();
    for (const SheetLines list : page) lines.insert(lines.end(), list.begin(), list.end());
    std::vector<BoxRow>& rows = rows_.emplace_back();
    for (const SheetLine& line : lines) {
      rows.push_back(is_heading(line) ? heading(line.caption)
                                      : BoxRow{static_cast<int>(rows.size()), line.years, line.caption});
    }
  }
  for (const std::vector<BoxRow>& rows : rows_) {
    const int before = static_cast<int>(parts_.size());
    parts_.push_back({before + 1, static_cast<ReturnPage>(static_cast<int>(ReturnPage::WorkingSheet1) + before), rows});
  }
}

void WorkingSheet::print(ReturnPrint& print) const {
  const SheetFigures figures;
  Form form = print.form();
  for (std::size_t page = 0; page < parts_.size(); ++page) {
    for (std::size_t entry = 0; entry < lines_[page].size(); ++entry) {
      const SheetLine& line = lines_[page][entry];
      if (is_heading(line) || (line.is_filled && !line.is_filled(figures))) continue;
      form[parts_[page].boxes].money(static_cast<int>(entry), std::visit(AmountOf{figures}, line.amount));
    }
  }
  print.print(form);
}

}  // namespace quay::forms
