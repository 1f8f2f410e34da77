#include "prepare/other_income.h"

#include <gtest/gtest.h>

#include "prepare/foreign/foreign_income.h"
#include "prepare/main_return_step.h"
#include "records/session_files.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

TEST(OtherIncome, OfAJointSourceCountsByShare) {
  ClientYear year(2010);
  year.put(59, 1, 0, {{2550, "Occasional work"}, {2554, 1}, {10526, "Y"}, {10528, 40}});
  year.put(60, 1, 1, {{2600, 1000}, {2601, 100}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30403, 400}, {30402, 40}, {30401, 360}, {30400, "Y"}});
  expect_fields(main_return_areas().other_income_kind_1, {{43500, 400}});
  EXPECT_EQ(tax_data().OtherIncomeTexts1, std::vector<std::string>{"Occasional work"});
}

TEST(OtherIncome, ReceiptsOfAnEndedTradeMayBelongToAnEarlierYear) {
  ClientYear year(2010);
  year.put(59, 1, 0, {{2550, "Old trade"}, {2554, 5}});
  year.put(60, 1, 1, {{2600, 300}, {2601, 30}, {2602, 2010}});
  year.put(60, 1, 2, {{2600, 200}, {2601, 20}, {2602, 2009}});
  year.put(59, 2, 0, {{2550, "Older trade"}, {2554, 5}});
  year.put(60, 2, 1, {{2600, 50}, {2602, 2008}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30403, 300}, {30402, 30}});
  EXPECT_EQ(tax_data().OtherIncomeItems, (std::vector<std::pair<std::int32_t, double>>{{2009, 200}, {2008, 50}}));
  EXPECT_EQ(tax_data().OtherIncomeValue1, 2009);
  EXPECT_EQ(tax_data().OtherIncomeValue2, 2);
  EXPECT_EQ(tax_data().SundryFigures.by_number()[11], 250);
  EXPECT_EQ(tax_data().OtherIncomeTexts1, std::vector<std::string>{"Old trade"});
}

TEST(OtherIncome, LossesAreUsedUpToTheIncomeUntil2007) {
  struct Case {
    int tax_year;
    double used, carried_forward;
  };
  for (const Case& expected : {Case{1999, 600, 500}, Case{2005, 600, -250}, Case{2008, 800, 50}}) {
    SCOPED_TRACE(expected.tax_year);
    ClientYear year(expected.tax_year);
    year.put(59, 1, 0, {{2550, "Occasional work"}, {2554, 1}});
    year.put(60, 1, 1, {{2600, 600}});
    year.put(103, 0, 0, {{9050, 500}, {9051, 800}, {9052, 50}});
    year.run(PrepareMainReturnData);
    expect_fields(main_return_areas().main_return,
                  {{30404, 500}, {30405, expected.used}, {30406, expected.carried_forward}});
  }
}

TEST(OtherIncome, LossOfTheYearIsNoIncome) {
  ClientYear year(2024);
  year.put(59, 1, 0, {{2550, "Occasional work"}, {2554, 1}});
  year.put(60, 1, 1, {{2600, -250.40}});
  year.put(60, 1, 2, {{2600, 100}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30403, 100}});
  expect_fields(main_return_areas().other_income_kind_1, {{43500, -150.40}});
  EXPECT_EQ(tax_data().ForeignLloydsFigures.by_number()[4], 151);
}

TEST(OtherIncome, SavingsKindsAreLeftToSavings) {
  ClientYear year(2010);
  year.put(59, 1, 0, {{2550, "Discounted bond"}, {2554, 9}});
  year.put(60, 1, 1, {{2600, 75}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30403, 0}, {30114, 75}, {30400, ""}});
}

TEST(OtherIncome, ThatPaidTaxJoinsTheStoredMainReturn) {
  ClientYear year(2010);
  year.put(59, 1, 0, {{2550, "Occasional work"}, {2554, 1}});
  year.put(60, 1, 1, {{2600, 400}, {2601, 40}});
  year.put(94, 1, 0, {{8300, "Royalties"}, {8301, "of a book"}, {8313, "FRA"}, {8312, "Y"}});
  year.put(95, 1, 1, {{8350, 1000}, {8351, 150}, {8354, 50}});
  year.run(PrepareMainReturnData);
  year.run(PrepareForeignIncomeData);
  const Record stored = year.practice().get_return({ClientYear::kClient, 1}, fac_layout_30400_82());
  expect_fields(stored, {{30403, 1400}, {30402, 90}, {30401, 1310}, {30400, "Y"}});
  EXPECT_EQ(tax_data().OtherIncomeTexts2, std::vector<std::string>{"Royalties of a book"});
  const Record source =
      year.practice().get_return({ClientYear::kClient, 35, 150000, 100004, 1}, fac_layout_35100_204());
  expect_fields(source, {{35100, "FRA"},
                         {35105, 1000},
                         {35110, 50},
                         {35115, 150},
                         {35120, 1000},
                         {35135, 'Y'},
                         {35140, "4"},
                         {35180, "Other Income"},
                         {35190, 4}});
  expect_fields(main_return_areas().main_return, {{30060, "Y"}, {30061, "Y"}});
}

}  // namespace
}  // namespace quay
