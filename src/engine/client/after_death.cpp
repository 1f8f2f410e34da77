#include "engine/client/after_death.h"

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "records/fields/return_details.h"

namespace quay {

std::string_view missing_signatory() {
  const bool has_died = current_client().client.date_of_death != kNoDate;
  if (!has_died || !read_year_record(signatory::kRecord).text(signatory::kName).empty()) return "";
  return "The client has died, and somebody else signs the return: enter the executor, say, as \"signatory\".";
}

std::string_view payments_after_death(int tax_year) {
  const DayNumber died = current_client().client.date_of_death;
  if (died == kNoDate || died > tax_year_end(tax_year)) return "";
  return "The client has died and will owe no tax for the next year, but payments on account of it are shown. Enter "
         "\"reduced_payments_on_account\" with an \"each\" of 0 and a \"reason\".";
}

}  // namespace quay
