#include "worksheets/worksheets.h"

#include "engine/remembered_values.h"
#include "tests/worksheets/worksheet_year.h"

namespace quay {
namespace {

bool has_record(int type) {
  Record record(fac_layout_45000_760());
  return read_return_record(record, ClientYear::kClient, type);
}

TEST(Worksheets, OfASoleTrader) {
  WorksheetYear year(2006);
  year.put_run_record(4, fac_layout_33000_398(), {{33061, 30000.0}});
  year.work_out(2008.40);

  const auto by_band = year.result<TaxByBandResult>();
  expect_amount(by_band.at_starting_rate, 2090);
  expect_amount(by_band.at_basic_rate, 23015);
  expect_amount(by_band.income_tax, 5272.30);
  const auto liability = year.result<LiabilityResult>();
  expect_amount(liability.class_4, 2008.40);
  expect_amount(liability.total_due, 7280.70);
  const auto next_year = year.result<NextYearPaymentsResult>();
  expect_amount(next_year.fifth_of_total_tax, 1456.14);
  expect_amount(next_year.payment_on_account, 3640.35);
  mm_buffer remembered;
  EXPECT_TRUE(VOX_Env_Recall(kRememberedTotalTax, remembered));
  expect_amount(remembered, 7280.70);
}

TEST(Worksheets, EachYearHasItsRecords) {
  const struct {
    int tax_year;
    std::vector<int> written, not_written;
  } cases[] = {{2000, {110, 111, 112, 113, 115, 118, 117, 24}, {121, 122, 123, 124, 125}},
               {2001, {110, 111, 112, 113, 115, 118, 121, 122, 123, 124, 125}, {117, 24}},
               {2024, {110, 111, 112, 113, 115, 118, 121, 122, 123, 124, 125}, {117, 24}}};
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.tax_year);
    WorksheetYear year(expected.tax_year);
    year.work_out();
    for (const int type : expected.written) EXPECT_TRUE(has_record(type)) << type;
    for (const int type : expected.not_written) EXPECT_FALSE(has_record(type)) << type;
    expect_amount(year.result<TaxByBandResult>().income_tax, 0);
  }
}

TEST(Worksheets, AYearWithoutRatesIsAnErrorAndNotAnEmptyResult) {
  WorksheetYear year(2060);
  EXPECT_THROW(year.work_out(), MissingRate);
}

TEST(Worksheets, TotalAndTaxableIncomeOfCommonClients) {
  const FieldValues interest_and_dividends = {{30101, 500}, {30131, 2500}};
  const FieldValues pensions = {{30201, 9500}, {30212, 12000}};
  const struct {
    double pay;
    FieldValues main_return;
    double total_income, taxable_income;
  } cases[] = {{40000, {}, 40000, 27430},
               {0, pensions, 21500, 8930},
               {40000, interest_and_dividends, 43000, 30430},
               {120000, interest_and_dividends, 123000, 121930}};
  for (const int tax_year : {2024, 2025, 2026}) {
    for (const auto& expected : cases) {
      SCOPED_TRACE(expected.total_income);
      WorksheetYear year(tax_year);
      year.put_run_record(2, fac_layout_31005_356(), {{31010, expected.pay}}, 1);
      year.fill_main_return(expected.main_return);
      year.work_out();
      const auto income = year.result<IncomeResult>();
      expect_amount(income.total_income, expected.total_income);
      expect_amount(income.taxable_income, expected.taxable_income);
      expect_amount(income.taxable_non_savings + income.taxable_savings + income.taxable_dividends,
                    expected.taxable_income);
    }
  }
}

// The credit of dividends is set against the tax, not the gains.
TEST(Worksheets, GainsOf2000LeaveTheIncomeTaxAlone) {
  const auto balance = [](double gains) {
    WorksheetYear year(2000);
    year.put_run_record(2, fac_layout_31005_356(), {{31010, 40000.0}}, 1);
    year.fill_main_return({{30134, 1000}});
    year.put_run_record(100, fac_layout_65000_1359(), {{65009, gains}}, 2000);
    year.work_out();
    return year.result<TaxDuePaymentsRecord>().balance.amount;
  };
  EXPECT_GT(balance(0), 0);
  EXPECT_NEAR(balance(10000), balance(0), 0.001);
}

}  // namespace
}  // namespace quay
