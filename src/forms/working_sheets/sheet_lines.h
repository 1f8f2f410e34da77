#pragma once

#include <initializer_list>
#include <span>
#include <string_view>
#include <variant>
#include <vector>

#include "forms/core/rows.h"
#include "rules/tax_band_table.h"
#include "worksheets/results.h"

// The working sheets of the years before 2000 are lists of amounts that the run has worked out.
namespace quay::forms {

// Of the current client's last run. Throws when that left none.
struct SheetFigures {
  SheetFigures();

  WorkingSheetFigures figures;
  WorkingSheetSA151Record sa151;
  WorkingSheetSA154Record sa154;
  TaxDuePaymentsRecord due;
  ThreeRates rates;
};

struct SheetLine {
  using Amount = std::variant<std::monostate, mm_buffer WorkingSheetFigures::*, mm_buffer WorkingSheetSA151Record::*,
                              mm_buffer WorkingSheetSA154Record::*, mm_buffer TaxDuePaymentsRecord::*,
                              mm_buffer (*)(const SheetFigures&)>;

  std::string_view caption;
  Amount amount = {};                                // none: a heading
  bool (*is_filled)(const SheetFigures&) = nullptr;  // none: always
  std::string_view years = "";                       // as in the label of a BoxRow
};
inline constexpr std::string_view kUntil1997 = "1998:-", kUntil1998 = "1999:-", kFrom1999 = "- 1999:";

using SheetLines = std::span<const SheetLine>;

class WorkingSheet {
 public:
  // Each page is one list of lines, or several.
  explicit WorkingSheet(std::initializer_list<std::initializer_list<SheetLines>> pages);

  std::span<const PagePart> parts() const { return parts_; }
  void print(ReturnPrint& print) const;

 private:
  std::vector<std::vector<SheetLine>> lines_;  // by page, like the next two
  std::vector<std::vector<BoxRow>> rows_;
  std::vector<PagePart> parts_;
};

}  // namespace quay::forms
