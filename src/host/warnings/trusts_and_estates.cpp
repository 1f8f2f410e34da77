#include <algorithm>
#include <cmath>

#include "host/entries/certificates.h"
#include "host/warnings/file_warnings.h"
#include "platform/money/money.h"
#include "rules/rates.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

// Percent of the income before tax, by the kind that an entry says.
double usual_tax(std::string_view kind, const RatesData& rates) {
  if (kind == "taxed_at_22_percent") return 22;
  if (kind == "dividends_taxed_at_7_5_percent") return 7.5;
  if (kind.ends_with("dividends")) return rates.GetTaxPercents()[kDividendOrdinaryRate];
  const bool is_savings = kind.ends_with("savings") && kind != "non_savings";
  return rates.GetTaxPercents()[is_savings ? kSavingsRate : kBasicRate];
}

bool looks_like_net(std::string_view list, const JsonValue& entry, const RatesData& rates) {
  const double gross = pounds_in(entry, "gross"), tax = pounds_in(entry, "tax_deducted");
  if (is_zero(tax)) return false;
  const JsonValue* kind = entry.member("kind");
  const bool may_be_discretionary = !kind || (list == "trust_income" && rates.tax_year() < kFirstYearOfDividendRates);
  return (kind && is_tax_on_more(gross, tax, usual_tax(text_in(entry, "kind"), rates))) ||
         (may_be_discretionary && is_tax_on_more(gross, tax, rates.GetTaxPercents()[kTrustRate]));
}

// The income of other trusts bears less tax. Until 2007 that of settlements stood beside it.
bool is_of_discretionary_trust(std::string_view list, const JsonValue& entry, const RatesData& rates) {
  if (list != "trust_income" || rates.tax_year() < kFirstYearOfNewReturn) return false;
  const double tax = pounds_in(entry, "tax_deducted");
  const double at_trust_rate = pounds_in(entry, "gross") * rates.GetTaxPercents()[kTrustRate] / 100;
  return !is_zero(tax) && std::abs(tax - at_trust_rate) <= tax / 100;
}

}  // namespace

void warn_of_trusts_and_estates(FileWarnings& warnings, const JsonValue& year) {
  const RatesData rates = GetRates(std::stoi(year.name));
  for (const char* list : kCertifiedLists) {
    for (const JsonValue& entry : entries_of(year, list)) {
      if (is_of_discretionary_trust(list, entry, rates)) {
        warnings.add(*entry.member("tax_deducted"),
                     "is that of a discretionary trust. The return has a box for its payments: enter them among "
                     "\"discretionary_trusts\"");
      }
      if (!looks_like_net(list, entry, rates)) continue;
      warnings.add(
          *entry.member("gross"),
          "the tax is that on a larger income, so this looks like the income after tax. Then say \"net\" in place of "
          "\"gross\"");
    }
  }
}

}  // namespace quay
