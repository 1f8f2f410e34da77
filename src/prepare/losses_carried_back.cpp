#include "prepare/losses_carried_back.h"

#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "records/fields/calculation_details.h"

namespace quay {
namespace {

bool has_tax_of_earlier_years() {
  using namespace calculation_details;
  return IsMegaSet(read_year_record(kRecord).money(kEarlierYearsOverpaid));
}

}  // namespace

void warn_of_loss_carried_back(const std::string& source, SavedTax saved, const mm_buffer& loss) {
  if (!is_positive(loss) || has_tax_of_earlier_years()) return;
  warn_about_return(strprintf(
      "%s:  £%.0f of the loss relieves earlier years, but the tax that it saves them is missing. Work it out%s, "
      "less what was already reclaimed, and enter it as \"earlier_years_tax_overpaid\", be it 0.",
      source.c_str(), loss.amount, saved == SavedTax::kIncomeTaxAndClass4 ? ", with any Class 4" : ""));
}

void warn_of_receipts_carried_back(const mm_buffer& receipts) {
  if (!is_positive(receipts) || has_tax_of_earlier_years()) return;
  warn_about_return(strprintf(
      "Receipts of £%.0f after a trade ended are taxed in an earlier year, but the tax that they add to it is missing. "
      "Work it out, and enter it as a negative \"earlier_years_tax_overpaid\", be it 0.",
      receipts.amount));
}

}  // namespace quay
