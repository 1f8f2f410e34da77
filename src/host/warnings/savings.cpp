#include "host/warnings/file_warnings.h"
#include "platform/text/text.h"
#include "rules/rates.h"

namespace quay {
namespace {

// The vouchers tell the income before and after tax. "other_income" has the property income of investment trusts.
struct TaxedList {
  const char *list, *income;
  TaxPercentEntry rate = kSavingsRate;
};
constexpr TaxedList kTaxedLists[] = {
    {"unit_trust_interest", "gross"},
    {"purchased_annuities", "gross"},
    {"gilt_interest", "gross"},
    {"securities_interest", "gross"},
    {"private_loan_interest", "gross"},
    {"lloyds_unit_trust_interest", "gross"},
    {"other_income", "amount", kPropertyRate},
};

}  // namespace

void warn_of_savings_after_tax(FileWarnings& warnings, const JsonValue& year) {
  const auto percents = GetRates(std::stoi(year.name)).GetTaxPercents();
  for (const auto& [list, word, rate] : kTaxedLists) {
    for (const JsonValue& entry : entries_of(year, list)) {
      const double income = pounds_in(entry, word), tax = pounds_in(entry, "tax_deducted");
      if (!is_tax_on_more(income, tax, percents[rate])) continue;
      warnings.add(*entry.member(word),
                   strprintf("the tax is that on a larger income, so this looks like the income after tax. Enter that "
                             "before tax, £%.2f",
                             income + tax));
    }
  }
}

}  // namespace quay
