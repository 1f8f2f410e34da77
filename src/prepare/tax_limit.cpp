#include "prepare/tax_limit.h"

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "records/session_files.h"

namespace quay {
namespace {

bool is_checked() {
  constexpr int kLastYear = 2000;
  return current_client().tax_year <= kLastYear;
}

double expected_tax(TaxedAmount kind, double amount, double rate) {
  const double base = kind == TaxedAmount::AfterTax ? amount / (100 - rate) : amount / 100;
  return ttround(base * rate, 2, kTruncate);
}

bool exceeds_tolerance(double tax, double expected) {
  constexpr double kTolerated = 0.50;
  return is_above(tax - expected, kTolerated);
}

void EnforceTaxLimit(mm_buffer& tax, double expected) {
  if (is_above(tax, expected) && !exceeds_tolerance(tax.amount, expected)) tax.amount = expected;
}

void TaxLimitException(std::string_view box, const mm_buffer& tax, double expected) {
  if (!exceeds_tolerance(tax.amount, expected)) return;
  warn_about_return(
      strprintf("Box %.*s is not the expected tax due figure of £%.2f. This will cause ELS rejections, so send "
                "this clients return by post.",
                static_cast<int>(box.size()), box.data(), expected));
}

}  // namespace

void check_tax_limit(Record& area, std::string_view box, TaxedAmount kind, MoneyField amount, MoneyField tax,
                     TaxedIncome income) {
  if (is_checked()) {
    check_tax_limit(area, box, kind, amount, tax, GetTaxLimitRate(current_client().tax_year, income));
  }
}

void check_tax_limit(Record& area, std::string_view box, TaxedAmount kind, MoneyField amount, MoneyField tax,
                     double rate) {
  if (!is_checked()) return;
  const double expected = expected_tax(kind, area.amount(amount), rate);
  mm_buffer deducted = area.money(tax);
  EnforceTaxLimit(deducted, expected);
  TaxLimitException(box, deducted, expected);
  area.set_money(tax, deducted);
}

double GetTaxLimitRate(int tax_year, TaxedIncome income) {
  constexpr int kYearOfOwnRates = 2000;
  if (tax_year != kYearOfOwnRates) return year_rates().GetTaxPercents()[kStartingRate];
  return year_rates().GetTaxPercents()[income == TaxedIncome::Interest ? kSavingsRate : kDividendOrdinaryRate];
}

}  // namespace quay
