#include "worksheets/earlier_years.h"

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "platform/text/text.h"
#include "worksheets/amounts.h"

namespace quay {
namespace {

void note(int box_index, const std::string& text) {
  WriteBoxNote(text, kMainReturnNotes, 0, 0, box_index, ReturnPage::TaxCalculationQuestion18);
}

}  // namespace

EarlierYears read_earlier_years(const Record& calculation_details) {
  const mm_buffer overpaid = calculation_details.sum({7856, 7860});
  return {not_below_zero(mm_buffer() - overpaid), not_below_zero(overpaid), calculation_details.money(7859)};
}

void note_earlier_years(const EarlierYears& earlier) {
  if (is_above(earlier.overpaid, 0)) {
    note(12, strprintf("Tax overpaid for earlier years: £%.2lf", earlier.overpaid.amount));
  }
  if (ttdoubcmp(earlier.reclaimed_now, 0) != 0) {
    const int tax_year = current_client().tax_year;
    note(16, strprintf("Tax reclaiming now for %i-%i: £%.2lf", tax_year, tax_year + 1, earlier.reclaimed_now.amount));
  }
}

}  // namespace quay
