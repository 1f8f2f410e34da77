#include "worksheets/earlier_years.h"

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "platform/text/text.h"
#include "records/fields/calculation_details.h"
#include "worksheets/amounts.h"

namespace quay {
namespace {

void note(int box_index, const std::string& text) {
  WriteBoxNote(text, kMainReturnNotes, 0, 0, box_index, ReturnPage::TaxCalculationQuestion18);
}

}  // namespace

EarlierYears read_earlier_years(const Record& details) {
  const mm_buffer overpaid =
      details.sum({calculation_details::kEarlierYearsOverpaid, calculation_details::kOverpaidByAveraging});
  return {not_below_zero(minus(overpaid)), not_below_zero(overpaid), details.money(calculation_details::kReclaimedNow)};
}

void note_earlier_years(const EarlierYears& earlier) {
  if (is_positive(earlier.overpaid)) {
    note(12, strprintf("Tax overpaid for earlier years: £%.2lf", earlier.overpaid.amount));
  }
  if (!is_zero(earlier.reclaimed_now)) {
    const int tax_year = current_client().tax_year;
    note(16, strprintf("Tax reclaiming now for %i-%i: £%.2lf", tax_year, tax_year + 1, earlier.reclaimed_now.amount));
  }
}

}  // namespace quay
