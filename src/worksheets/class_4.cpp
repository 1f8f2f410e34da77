#include "rules/trades/class_4.h"

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "rules/tax_years.h"
#include "worksheets/amounts.h"
#include "worksheets/steps.h"

namespace quay {

void WarnClass4NicDeferral(const Worksheet& sheet) {
  const CurrentClientContext& client = current_client();
  const bool has_pension_age = IsNicExemptByStateRetirementAge(client.client.gender == ClientRecord::kFemale,
                                                               client.client.date_of_birth, sheet.tax_year);
  const bool has_trade = is_positive(sheet.income.self_employment + sheet.income.partnership_other);
  const double class_1_threshold = sheet.rates.GetNICs()[kClass1PrimaryThreshold];
  if (sheet.tax_year >= kFirstYearOfClass2InReturn || has_pension_age || !has_trade ||
      is_above(class_1_threshold, sheet.income.employment_total)) {
    return;
  }
  warn("Employment income exceeds the class 1 NI threshold so class 4 NI contributions may have been deferred.");
}

}  // namespace quay
