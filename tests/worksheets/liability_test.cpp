#include "tests/worksheets/worksheet_year.h"

namespace quay {
namespace {

TEST(Liability, TaxCreditsAndTaxReliefAtSource) {
  const struct {
    const char* what;
    double pay, uk_dividends, foreign_dividends, gifts;
    double due;
  } cases[] = {
      // Tax year 2006: allowance 4,895; 10 percent on 2,090, then 22 percent; dividends at 10 percent.
      {"dividends bring their tax with them", 0, 10000, 0, 0, 0},
      {"but for those from abroad", 0, 0, 10000, 0, 510.50},
      {"allowances go against those first", 0, 10000, 5000, 0, 10.50},
      {"credits of untaxed dividends aren't repaid", 4895, 0, 0, 0, 0},
      {"who pays no tax owes what charities reclaimed", 4895, 0, 0, 780, 220},
      {"who pays enough doesn't", 20000, 0, 0, 780, 3072.30},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(2006);
    year.put_run_record(2, fac_layout_31005_356(), {{31010, expected.pay}}, 1);
    year.put_run_record(7, fac_layout_35000_207(), {{35006, expected.foreign_dividends}});
    year.fill_main_return({{30134, expected.uk_dividends}, {30626, expected.gifts}});
    year.work_out();
    expect_amount(year.result<LiabilityResult>().total_due, expected.due);
  }
}

TEST(Liability, EarlierYearsAreSettledWithThisOne) {
  const struct {
    double paid_too_much, through_code, reclaimed;
    double underpaid, overpaid, balancing_payment;
  } cases[] = {{-300, 0, 0, 300, 0, 1300}, {250, 50, 0, 0, 300, 700}, {0, 0, 400, 0, 0, 600}};
  for (const auto& expected : cases) {
    WorksheetYear year(2006);
    year.put(40002, 0, 0, {{7856, expected.paid_too_much}, {7860, expected.through_code}, {7859, expected.reclaimed}});
    year.work_out(1000);
    const auto payments = year.result<PaymentsResult>();
    expect_amount(payments.earlier_years_underpaid, expected.underpaid);
    expect_amount(payments.earlier_years_overpaid, expected.overpaid);
    expect_amount(payments.balancing_payment, expected.balancing_payment);
    EXPECT_EQ(year.result<NextYearPaymentsResult>().tax_reclaimed_now, expected.reclaimed != 0);
  }
}

// The tax of a non-resident is limited to what it is without allowances, and without interest but for its own tax.
TEST(Liability, LimitOfANonResident) {
  WorksheetYear year(2006);
  const ForeignTaxReliefRun non_resident(false);
  year.put_run_record(2, fac_layout_31005_356(), {{31010, 20000.0}}, 1);
  year.fill_main_return({{30101, 1000}});
  year.work_out();
  expect_amount(year.result<IncomeResult>().taxable_income, 16105);
  foreign_tax_relief().ClosePass();

  ASSERT_TRUE(foreign_tax_relief().in_limit_pass());
  foreign_tax_relief().AddNonResidentAmountA(1000);
  year.work_out();
  const auto income = year.result<IncomeResult>();
  expect_amount(income.taxable_income, 20000);
  expect_amount(income.taxable_savings, 0);
  expect_amount(year.result<AllowancesResult>().total, 0);
  EXPECT_NEAR(foreign_tax_relief().GetNormalLiability(), 3272.30, 0.001);
  EXPECT_NEAR(foreign_tax_relief().GetLimitedLiability(), 4149.20, 0.001);
}

}  // namespace
}  // namespace quay
