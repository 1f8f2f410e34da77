#include "records/fields/lloyds.h"
#include "records/fields/trusts.h"
#include "taxdata/foreign_tax_relief.h"
#include "worksheets/amounts.h"
#include "worksheets/run_records.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

constexpr double kDividendsForTaxCredit = 10;  // a tax credit was a tenth of the dividend before it

void of_dividends(Worksheet& sheet) {
  TaxPaidResult& paid = sheet.tax_paid;
  paid.partnership_dividend_tax = sheet.further.partnership_dividend_tax;
  paid.partnership_dividends = paid.partnership_dividend_tax.amount * kDividendsForTaxCredit;
  RoundUpForYear(paid.partnership_dividends);
  paid.stock_dividends = sheet.further.stock_dividends;
  paid.other_distributions = sheet.further.other_distributions;
  paid.notional_dividends = paid.partnership_dividends + paid.stock_dividends + paid.other_distributions;
  paid.taxable_dividends = sheet.income.taxable_dividends;
  paid.taxed_notional_dividends = smaller(paid.notional_dividends, paid.taxable_dividends);
  paid.notional_dividend_tax = sheet.tax(paid.taxed_notional_dividends, kDividendOrdinaryRate);
}

void of_basic_rate_paid(Worksheet& sheet) {
  TaxPaidResult& paid = sheet.tax_paid;
  paid.taxable_basic_rate_paid = sheet.income.taxable_basic_rate_paid;
  paid.basic_rate_paid = sheet.income.trust_basic_rate_paid + sheet.further.refunded_pension_contributions;
  paid.taxed_basic_rate_paid = smaller(paid.taxable_basic_rate_paid, paid.basic_rate_paid);
  paid.notional_basic_rate_tax = sheet.tax(paid.taxed_basic_rate_paid, kBasicRate);
  paid.basic_rate_paid_left = excess(paid.taxable_basic_rate_paid, paid.taxed_basic_rate_paid);
}

void of_lloyds(Worksheet& sheet) {
  using namespace lloyds_page;
  TaxPaidResult& paid = sheet.tax_paid;
  const auto records = read_run_records(lloyds_page::layout(), lloyds_page::kRecord);
  const bool has_lloyds = !records.empty();
  if (sheet.tax_year >= 2004) {
    if (has_lloyds) {
      const mm_buffer profit = records.front().money(kTaxableProfit);
      paid.lloyds_dividends = smaller(records.front().money(kDividendsWithNotionalTax), profit);
      paid.lloyds_limit = sheet.income.taxable_non_savings;
      paid.lloyds_profits = smaller(paid.lloyds_limit, profit);
    }
    paid.taxed_lloyds_dividends = smaller(paid.lloyds_dividends, paid.lloyds_limit);
  } else {
    if (has_lloyds) {
      paid.lloyds_dividends = records.front().money(kDividendsWithNotionalTax);
      paid.lloyds_other_income = records.front().money(kEarlierDividendsWithNotionalTax);
    }
    paid.lloyds_limit = smaller(paid.basic_rate_paid_left, paid.lloyds_dividends);
    paid.lloyds_dividend_tax = percent_of(paid.lloyds_limit, sheet.percent(kDividendOrdinaryRate));
    paid.lloyds_profits = excess(paid.basic_rate_paid_left, paid.lloyds_limit);
    paid.taxed_lloyds_dividends = smaller(paid.lloyds_profits, paid.lloyds_other_income);
  }
  paid.notional_lloyds_tax = sheet.tax(paid.taxed_lloyds_dividends, kDividendOrdinaryRate);
  paid.lloyds_profits_left = excess(paid.lloyds_profits, paid.taxed_lloyds_dividends);
}

}  // namespace

mm_buffer lloyds_dividends_with_credit(const Worksheet& sheet) {
  const Record lloyds = read_run_record(lloyds_page::layout(), lloyds_page::kRecord);
  return smaller(lloyds.money(lloyds_page::kDividends), sheet.tax_paid.lloyds_profits_left);
}

mm_buffer credits_within_foreign_sources(const Worksheet& sheet) {
  const Record trusts = read_run_record(trusts_page::layout(), trusts_page::kRecord);
  const mm_buffer of_estates =
      smaller(trusts.money(trusts_page::kNonPayableDividendRate), sheet.income.taxable_dividends);
  return sheet.tax(lloyds_dividends_with_credit(sheet) + of_estates, kDividendOrdinaryRate);
}

mm_buffer credit_on_excluded_dividends(const Worksheet& sheet) {
  return sheet.tax(foreign_tax_relief().GetNonResidentAmountD(), kStartingRate);
}

void work_out_notional_tax(Worksheet& sheet) {
  TaxPaidResult& paid = sheet.tax_paid;
  of_dividends(sheet);
  of_basic_rate_paid(sheet);
  of_lloyds(sheet);
  paid.lower_rate_paid = sheet.income.taxable_lower_rate_paid;
  paid.notional_lower_rate_tax = sheet.tax(paid.lower_rate_paid, kSavingsRate);
  if (foreign_tax_relief().in_limit_pass()) {
    const mm_buffer of_partnerships = smaller(paid.partnership_dividends, paid.taxable_dividends);
    paid.notional_tax = sheet.tax(of_partnerships, kDividendOrdinaryRate) + paid.notional_basic_rate_tax +
                        foreign_tax_relief().GetNonResidentAmountC();
  } else {
    paid.notional_tax = paid.notional_dividend_tax + paid.notional_basic_rate_tax + paid.lloyds_dividend_tax +
                        paid.notional_lloyds_tax + paid.notional_lower_rate_tax;
  }
}

}  // namespace quay
