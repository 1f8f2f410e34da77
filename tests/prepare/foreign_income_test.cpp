#include "prepare/foreign/foreign_income.h"

#include <gtest/gtest.h>

#include "records/main_return.h"
#include "records/session_files.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

TEST(ForeignIncomeStep, WithoutForeignIncomeStoresOnlyTheMainReturn) {
  ClientYear year(2024);
  year.run(PrepareForeignIncomeData);
  Record foreign(fac_layout_35000_207());
  EXPECT_FALSE(read_return_record(foreign, ClientYear::kClient, 7));
  EXPECT_TRUE(read_return_record(main_return_areas().main_return, ClientYear::kClient, 1));
  expect_fields(main_return_areas().main_return, {{30060, ""}, {30061, ""}});
}

TEST(ForeignIncomeStep, NeedsItsPagesOnceASourceClaimedRelief) {
  ClientYear year(2024);
  main_return_areas().main_return.set_yes(30061, true);
  year.run(PrepareForeignIncomeData);
  expect_fields(main_return_areas().main_return, {{30060, "Y"}, {30061, "Y"}});
  year.practice().get_return({ClientYear::kClient, 7}, fac_layout_35000_207());
}

TEST(ForeignIncomeStep, RecordsWhetherIncomeMayBeTaxedWhenRemitted) {
  struct Case {
    const char *first, *second, *third;
    char answer;
  };
  for (const Case& given :
       {Case{"Y", "N", "N", 'Y'}, Case{"Y", "Y", "Y", 'Y'}, Case{"Y", "Y", "N", 'N'}, Case{"N", "N", "Y", 'N'}}) {
    SCOPED_TRACE(std::string(given.first) + given.second + given.third);
    ClientYear year(2024);
    year.put(40000, 0, 0, {{7600, given.first}, {7601, given.second}, {7602, given.third}});
    main_return_areas().main_return.set_yes(30061, true);
    year.run(PrepareForeignIncomeData);
    expect_fields(year.practice().get_return({ClientYear::kClient, 7}, fac_layout_35000_207()),
                  {{35050, given.answer}});
  }
}

TEST(ForeignIncomeStep, WritesADividendThatClaimsRelief) {
  ClientYear year(2012);
  year.put(26, 1, 0, {{1063, "D"}, {1062, "Y"}});
  year.put(27, 1, 1, {{1100, 1000.0}, {1101, 150.0}});
  year.run(PrepareForeignIncomeData);
  expect_fields(year.practice().get_return({ClientYear::kClient, 35, 150000, 26, 1}, fac_layout_35100_204()),
                {{35105, 1000}, {35115, 150}, {35120, 1000}, {35135, 'Y'}, {35190, 1}});
  expect_fields(year.practice().get_return({ClientYear::kClient, 7}, fac_layout_35000_207()),
                {{35006, 1000}, {35051, 1000}});
  expect_fields(main_return_areas().main_return, {{30060, "Y"}, {30061, "Y"}});
}

TEST(ForeignIncomeStep, DeductsForeignTaxAndUntil2017ATenthOfAPension) {
  for (const auto& [tax_year, taxable] : {std::pair{2017, 7500}, std::pair{2018, 8500}}) {
    ClientYear year(tax_year);
    year.put(28, 1, 0, {{1150, "A"}});
    year.put(29, 1, 1, {{1200, 10000.0}, {1201, 1500.0}});
    year.run(PrepareForeignIncomeData);
    expect_fields(year.practice().get_return({ClientYear::kClient, 35, 150000, 28, 1}, fac_layout_35100_204()),
                  {{35120, taxable}});
    expect_fields(year.practice().get_return({ClientYear::kClient, 7}, fac_layout_35000_207()), {{35015, taxable}});
    expect_fields(main_return_areas().main_return, {{30060, "Y"}, {30061, "N"}});
  }
}

TEST(ForeignIncomeStep, LeavesSmallSavingsToTheMainReturn) {
  struct Case {
    int tax_year;
    const char* kind;
    double gross, foreign_tax;
    const char *claim, *pages;
  };
  for (const Case& given :
       {Case{2025, "2", 500, 75, "N", ""}, Case{2025, "2", 501, 0, "N", "Y"}, Case{2012, "2", 200, 30, "Y", "Y"},
        Case{2025, "1", 2000, 0, "N", ""}, Case{2025, "1", 100, 1, "N", "Y"}, Case{2015, "1", 100, 0, "N", "Y"}}) {
    SCOPED_TRACE(std::to_string(given.tax_year) + " " + std::to_string(given.gross));
    ClientYear year(given.tax_year);
    year.put(26, 1, 0, {{1063, given.kind}, {1062, given.claim}});
    year.put(27, 1, 1, {{1100, given.gross}, {1101, given.foreign_tax}});
    year.run(PrepareForeignIncomeData);
    expect_fields(main_return_areas().main_return, {{30060, given.pages}});
  }
}

TEST(ForeignIncomeStep, AveragesTwoYearsOfAnOldSourceIn1997) {
  ClientYear year(1997);
  year.put(26, 1, 0, {{1063, "1"}, {1054, tax_year_start(1990)}, {1057, 600.0}, {1058, 60.0}, {1062, "Y"}});
  year.put(27, 1, 1, {{1100, 1000.0}, {1101, 100.0}});
  year.run(PrepareForeignIncomeData);
  expect_fields(year.practice().get_return({ClientYear::kClient, 35, 100000, 26, 1}, fac_layout_35100_204()),
                {{35105, 800}, {35115, 80}});
}

TEST(ForeignIncomeStep, PoolsThePropertiesOfTheOldReturnUnlessCountriesAndTaxDiffer) {
  for (const double foreign_tax : {0.0, 500.0}) {
    ClientYear year(2005);
    year.put(73, 1, 0, {{5805, "France"}, {5813, 300.0}, {5816, "Y"}});
    year.put(74, 1, 1, {{5852, 5000.0}, {5854, foreign_tax}});
    year.put(73, 2, 0, {{5805, "Spain"}});
    year.put(75, 2, 1, {{5862, 1000.0}, {5864, 5}});
    year.run(PrepareForeignIncomeData);
    const bool is_pooled = foreign_tax < 1;
    expect_fields(year.practice().get_return({ClientYear::kClient, 37, 1}, fac_layout_35400_506()),
                  {{35475, is_pooled ? 4000 : 5000}, {35527, is_pooled ? 2 : 0}});
    expect_fields(year.practice().get_return({ClientYear::kClient, 104}, fac_layout_35535_118()),
                  {{35540, 4000}, {35545, 300}, {35565, 3700}, {35575, is_pooled ? 1 : 3}});
    expect_fields(year.practice().get_return({ClientYear::kClient, 7}, fac_layout_35000_207()), {{35015, 3700}});
  }
}

}  // namespace
}  // namespace quay
