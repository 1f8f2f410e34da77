#include "prepare/trusts/trusts_and_estates.h"

#include <gtest/gtest.h>

#include "records/main_return.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

Record trusts_page_of(ClientYear& year) {
  year.run(PrepareTrustsAndEstatesData);
  return year.practice().get_return({ClientYear::kClient, 8}, fac_layout_37010_461());
}

bool has_pages() {
  return main_return_areas().main_return.yes(30070);
}

TEST(TrustsAndEstates, HaveRowsAndANoteForEachEstate) {
  ClientYear year(2024);
  year.put(155, 1, 0, {{10350, "Hill"}});
  year.put(156, 1, 1, {{10361, 1000}, {10362, 450}});
  year.put(157, 1, 0, {{10400, "Dale"}});
  year.put(158, 1, 1, {{10421, 100}, {10422, 20}, {10425, "B"}});
  year.put(158, 1, 2, {{10421, 200}, {10422, 40}, {10425, "S"}});
  year.put(158, 1, 3, {{10421, 800}, {10422, 70}, {10425, "D"}});
  year.put(55, 1, 0, {{2350, "Smith"}});
  year.put(56, 1, 1, {{2401, 200}, {2402, 40}, {2407, "B"}});
  year.put(56, 1, 2, {{2401, 50}, {2402, 10}, {2407, "B"}, {2405, 7}});
  year.put(102, 0, 0, {{8860, "Y"}});
  expect_fields(trusts_page_of(year), {{37035, 1000},
                                       {37030, 450},
                                       {37025, 550},
                                       {37010, 80},
                                       {37055, 160},
                                       {37070, 730},
                                       {37095, 250},
                                       {37090, 50},
                                       {37085, 200},
                                       {37205, 7},
                                       {37082, "Y"}});
  EXPECT_TRUE(has_pages());
  EXPECT_EQ(year.notes(57), std::vector<std::string>{"17: Estate name: Smith  Income received: £200.00"});
}

TEST(TrustsAndEstates, OtherClientsGetAnEmptyRecordAndNoPages) {
  ClientYear year(2024);
  expect_fields(trusts_page_of(year), {{37035, 0}, {37220, 0}});
  EXPECT_FALSE(has_pages());
}

TEST(TrustsAndEstates, SettlorsIncomeAsksForThePages) {
  ClientYear year(2010);
  tax_data().SettlorInterestedTrustTotals.set_GrossAmount(500);
  expect_fields(trusts_page_of(year), {{37035, 0}});
  EXPECT_TRUE(has_pages());
}

TEST(TrustsAndEstates, RowOfAnEstatesPaymentGoesByKindAndYear) {
  const struct {
    int tax_year;
    const char *rate, *at_lower_rate, *non_repayable;
    int gross_field;
  } cases[] = {
      {1999, "", "Y", "N", 37110},  {1999, "", "Y", "Y", 37155},  {1999, "", "N", "Y", 37170},
      {2006, "", "N", "N", 37095},  {2006, "", "Y", "N", 37125},  {2008, "S", "N", "Y", 37185},
      {2009, "S", "N", "Y", 37170}, {2022, "O", "N", "Y", 37185}, {2023, "O", "N", "N", 37095},
      {2023, "D", "Y", "N", 37230}, {2023, "D", "N", "N", 37140}, {2023, "D", "N", "Y", 37200},
  };
  for (const auto& given : cases) {
    SCOPED_TRACE(given.tax_year);
    ClientYear year(given.tax_year);
    year.put(55, 1, 0, {{2350, "Smith"}});
    year.put(56, 1, 1, {{2401, 100}, {2407, given.rate}, {2106, given.at_lower_rate}, {2404, given.non_repayable}});
    const Record page = trusts_page_of(year);
    for (const int field : {37095, 37110, 37125, 37140, 37155, 37170, 37185, 37200, 37230}) {
      expect_fields(page, {{field, field == given.gross_field ? 100 : 0}});
    }
  }
}

TEST(TrustsAndEstates, ForeignEstateStandsInTheTaxFigures) {
  ClientYear year(2026);
  year.put(55, 1, 0, {{2350, "Dupont"}, {2365, 'Y'}});
  year.put(56, 1, 1, {{2401, 1234.56}, {2402, 20}, {2411, 'Y'}});
  year.put(56, 1, 2, {{2401, 1000}, {2402, 30}, {2405, 150}, {2406, "Y"}, {2408, "FRA"}});
  expect_fields(trusts_page_of(year), {{37095, 0}, {37205, 0}});
  const auto& figures = tax_data().SundryFigures;
  EXPECT_DOUBLE_EQ(figures[SundryFigure::kForeignEstates], 2234.56);
  EXPECT_DOUBLE_EQ(figures[SundryFigure::kUkTaxOnForeignEstates], 30) << "not that of the relieved payment";
  EXPECT_DOUBLE_EQ(figures[SundryFigure::kEstatesRelievedAsForeignIncome], 1234);
  expect_fields(year.practice().get_return({ClientYear::kClient, 35, 150000, 55, 2}, fac_layout_35100_204()),
                {{35140, "T1"}, {35180, "Estates"}, {35100, "FRA"}, {35120, 1000}, {35115, 150}});
}

TEST(TrustsAndEstates, TrustsHadTwoRowsUntil1999) {
  ClientYear year(1999);
  year.put(54, 1, 0, {{2255, 100}, {2256, 20}, {2258, "Y"}});
  year.put(45, 1, 0, {{1850, "Hill"}});
  year.put(52, 1, 1, {{1901, 200}, {1902, 46}});
  expect_fields(trusts_page_of(year), {{37050, 100}, {37040, 80}, {37020, 200}, {37010, 154}});
}

}  // namespace
}  // namespace quay
