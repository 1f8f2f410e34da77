#include "store/loans.h"
#include "tests/worksheets/worksheet_year.h"

namespace quay {
namespace {

double reduction(WorksheetYear& year) {
  year.work_out();
  return year.result<TaxByBandResult>().income_tax.amount -
         year.result<LiabilityResult>().tax_or_relief_to_cover.amount;
}

// Tax year 2003: the credit is 5,290, and 10,490 for a child born in the year, both at 10 percent.
TEST(ChildrensTaxCredit, ByTheChildAndTheIncome) {
  const DayNumber ten_years_old = date_to_int(6, 4, 1992);
  const struct {
    const char* what;
    double pay;
    FieldValues claim;
    double relief;
    std::size_t warnings;
  } cases[] = {
      {"a child of ten", 20000, {{9455, ten_years_old}}, 529, 0},
      {"born in the year", 20000, {{9455, date_to_int(1, 9, 2002)}}, 1049, 0},
      {"16 on the first day", 20000, {{9455, date_to_int(6, 4, 1986)}}, 0, 1},
      {"half each", 20000, {{9455, ten_years_old}, {9460, 1}}, 264.50, 0},
      {"tapered by two thirds of the income at higher rates", 37515, {{9455, ten_years_old}}, 329, 0},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(2003);
    year.put(30021, 0, 0, expected.claim);
    year.put_run_record(2, fac_layout_31005_356(), {{31010, expected.pay}}, 1);
    EXPECT_NEAR(reduction(year), expected.relief, 0.001);
    EXPECT_EQ(year.warnings().size(), expected.warnings);
  }
}

TEST(ForeignTaxCredit, OfTheClientsOwnFigureCountsWithEitherLetter) {
  for (const char* const answer : {"Y", "y", "N"}) {
    WorksheetYear year(2006);
    year.put(101, 0, 0, {{8812, answer}, {8813, 123.0}});
    year.put_run_record(2, fac_layout_31005_356(), {{31010, 30000.0}}, 1);
    EXPECT_NEAR(reduction(year), *answer == 'N' ? 0 : 123, 0.001) << answer;
  }
}

// A gain of 30,000 over ten years on top of income at the basic rate: only the slice of 3,000 counts for the rate.
TEST(TopSlicing, TaxesAGainAsTenYearsOfItsSlice) {
  const struct {
    const char* what;
    int tax_year, years;
    double lease_premium, relief;
  } cases[] = {{"sliced", 2006, 10, 0, 4541},
               {"one year isn't sliced", 2006, 1, 0, 0},
               {"a premium for a lease isn't income to slice", 2006, 10, 10000, 4541},
               {"2000 by its own form", 2000, 10, 0, 3572.55},
               {"2000 with a premium", 2000, 10, 10000, 3572.55}};
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(expected.tax_year);
    year.put(91, 1, 0, {{7202, 30000.0}, {7203, expected.years}});
    year.put_run_record(2, fac_layout_31005_356(), {{31010, 30000.0}}, 1);
    year.put_run_record(6, fac_layout_34010_595(), {{34125, expected.lease_premium}, {34230, expected.lease_premium}});
    year.fill_main_return({{30308, 30000}});
    year.work_out();
    expect_amount(GetTopSlicingResults().slices, 30000.0 / expected.years);
    expect_amount(GetTopSlicingResults().relief, expected.relief);
  }
}

TEST(StudentLoan, CountsUnearnedIncomeAbove2000InFull) {
  const struct {
    const char* what;
    int tax_year;
    double pay, interest;
    const char* collected_by_employer;
    double repayment;
  } cases[] = {
      {"interest of 2,000", 2005, 20000, 2000, "N", 900},
      {"a penny more", 2005, 20000, 2000.01, "N", 1080.01},
      {"from 2006 the threshold is 15,000", 2006, 20000, 0, "N", 450},
      {"the employer collects it", 2006, 20000, 0, "Y", 0},
      {"from 2020 all employments count", 2020, 35725, 0, "Y", 900},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(expected.tax_year);
    year.put(40012, 0, 0, {{9250, "Y"}, {9255, "Y"}});
    year.put_run_record(2, fac_layout_31005_356(), {{31010, expected.pay}, {31166, expected.collected_by_employer}}, 1);
    year.fill_main_return({{30101, expected.interest}});
    year.work_out();
    expect_amount(year.result<LiabilityResult>().student_loan, expected.repayment);
    EXPECT_EQ(tax_data().NicFigures[NicFigure::kHasStudentLoan], 1);
    EXPECT_EQ(tax_data().RateSelector, 2);
  }
}

TEST(StudentLoan, IsNobodysWithoutALoanRecord) {
  WorksheetYear year(2024);
  year.put_run_record(2, fac_layout_31005_356(), {{31010, 50000.0}}, 1);
  PersonalTax::Data::MiscPostgraduateLoanData loan;
  loan.set_Applied(true);
  PersonalTax::Data::MiscPostgraduateLoanDA(current_client().int_ref(), 2024).Write(loan);
  year.work_out();
  expect_amount(year.result<LiabilityResult>().student_loan, 0);
  EXPECT_EQ(tax_data().NicFigures[NicFigure::kHasStudentLoan], 0);
  EXPECT_EQ(tax_data().NicFigures[NicFigure::kHasPostgraduateLoan], 1);
}

TEST(StudentLoan, IsNobodysWhoseRecordSaysNo) {
  WorksheetYear year(2005);
  year.put(40012, 0, 0, {{9250, "N"}});
  year.put_run_record(2, fac_layout_31005_356(), {{31010, 50000.0}}, 1);
  year.work_out();
  expect_amount(year.result<LiabilityResult>().student_loan, 0);
}

TEST(ShareSchemes, TaxThatWasPaidIsRelievedAtTheHighestRates) {
  const struct {
    int tax_year;
    double pay, shares, paid, relief;
  } cases[] = {{2006, 20000, 1000, 5000, 220},
               {2006, 60000, 1000, 5000, 400},
               {2006, 60000, 1000, 100, 100},
               {2012, 200000, 1000, 5000, 500}};
  for (const auto& expected : cases) {
    WorksheetYear year(expected.tax_year);
    year.put_run_record(2, fac_layout_31005_356(), {{31010, expected.pay}}, 1);
    year.put_run_record(3, fac_layout_32010_906(), {{32165, expected.shares}, {32215, expected.paid}});
    year.work_out();
    expect_amount(year.result<AllowancesResult>().share_schemes_tax, expected.relief);
  }
}

}  // namespace
}  // namespace quay
