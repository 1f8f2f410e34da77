#include <utility>

#include "forms/gains/disposal_table.h"
#include "forms/gains/gains_designs.h"
#include "forms/gains/gains_information.h"

namespace quay::forms::gains {

void PrintCapitalGains1999Section(ReturnPrint& print) {
  YearOfDisposals year = read_disposals();
  Form form = print.form();
  form[ReturnPage::CapitalGains1999_1].copy(year.summary);
  print.print(form, 1, 1);

  RowNotes notes("See Add Info Note");
  for (DisposalRows* rows : {&year.gains, &year.mixed_use, &year.losses}) notes.take_from(*rows);
  print_facing_pages(print, ReturnPage::CapitalGains1999_2, std::move(year), notes);

  Lines lines = notes_of_year();
  add_paragraph(lines, notes.lines());
  add_paragraph(lines, trusts_of_gains(), "NOTES FOR BOX 8.4");
  print_information(print, 4, ReturnPage::CapitalGains1999_4, std::move(lines));
}

}  // namespace quay::forms::gains
