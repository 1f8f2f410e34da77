#include "prepare/lloyds/lloyds.h"

#include <gtest/gtest.h>

#include "engine/client/year_records.h"
#include "records/main_return.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

const Record& prepared(ClientYear& year) {
  year.run(ComputeLloyds);
  return tax_data().LloydsRecordCopy;
}

void expect_loss_left(ClientYear& year, double expected) {
  static double left;
  year.run([] { left = read_year_record(147).amount(10102); });
  EXPECT_DOUBLE_EQ(left, expected);
}

TEST(Lloyds, ProfitBearsForeignTaxAndThenEarlierLosses) {
  for (const auto& [to_use, used] : {std::pair(1000, 1000), std::pair(7000, 5500)}) {
    ClientYear year(2010);
    year.put(145, 0, 0, {{10000, 10000}, {10008, 99}});
    year.put(146, 0, 0, {{10050, 3999.2}});
    year.put(151, 0, 0, {{10250, 500}, {10254, "N"}});
    year.put(147, 0, 0, {{10103, to_use}, {10104, to_use + 500}});
    expect_fields(prepared(year), {{49645, 10000},
                                   {49765, 4000},
                                   {49825, 500},
                                   {49935, 6000},
                                   {49945, 500},
                                   {49940, used},
                                   {49950, 5500 - used}});
    expect_fields(main_return_areas().main_return, {{30035, 1}});
    expect_loss_left(year, to_use + 500 - used);
  }
}

TEST(Lloyds, ClaimsStopAtTheLoss) {
  ClientYear year(2006);
  year.put(145, 0, 0, {{10008, 10000}});
  year.put(146, 0, 0, {{10061, 12000}});
  year.put(151, 0, 0, {{10251, 300}});
  year.put(147, 0, 0, {{10100, 1000}, {10101, 5000}, {10103, 70}});
  expect_fields(prepared(year), {{49905, 2000}, {49915, 2300}, {49920, 1000}, {49925, 1300}, {49930, 0}, {49940, 0}});
  expect_loss_left(year, 70);
}

TEST(Lloyds, ForeignTaxWithAClaimIsASource) {
  ClientYear year(2010);
  year.put(145, 0, 0, {{10000, 10000}, {10004, 499.5}});
  year.put(151, 0, 0, {{10254, "Y"}});
  expect_fields(prepared(year), {{49945, 0}, {49950, 10000}});
  expect_fields(year.practice().get_return({ClientYear::kClient, 35, 0, 100007, 0}, fac_layout_35100_204()),
                {{35140, "LU3"}, {35100, "LYD"}, {35115, 500}, {35120, 10000}, {35135, 'Y'}});
}

TEST(Lloyds, OtherClientsGetNoPagesAndNoLossRecord) {
  ClientYear year(2010);
  prepared(year);
  expect_fields(main_return_areas().main_return, {{30035, 0}});
  year.run([] { EXPECT_FALSE(find_year_record(147)); });
}

TEST(Lloyds, TaxOnInterestIsCheckedUntil2000) {
  for (const auto& [tax, kept] : {std::pair(20.4, 20.0), std::pair(20.6, 20.6)}) {
    ClientYear year(2000);
    year.put(119, 1, 0, {{1321, "Bank"}});
    year.put(127, 1, 1, {{1322, 80}, {1326, tax}});
    expect_fields(prepared(year), {{49215, kept}, {49220, 80 + kept}, {49270, kept}, {49595, 80 + kept}});
    EXPECT_EQ(year.warnings().size(), tax == kept ? 1u : 0u);
  }
}

TEST(Lloyds, DividendsFromBeforeTheirTaxChangedHaveRowsOfTheirOwn) {
  const auto put_dividends = [](ClientYear& year, int calendar_year, double earlier_credit, double later_credit) {
    year.put(136, 1, 0, {{1415, "C"}, {1410, 360}, {1411, earlier_credit}, {1412, date_to_int(5, 4, calendar_year)}});
    year.put(136, 2, 0, {{1415, "C"}, {1410, 900}, {1411, later_credit}, {1412, date_to_int(6, 4, calendar_year)}});
  };
  {
    ClientYear year(2000);
    put_dividends(year, 1999, 90, 100);
    expect_fields(prepared(year), {{49305, 360}, {49375, 450}, {49365, 90}, {49300, 900}, {49370, 1000}, {49360, 100}});
    EXPECT_TRUE(year.warnings().empty());
  }
  ClientYear year(2017);
  put_dividends(year, 2016, 40, 0);
  expect_fields(prepared(year), {{49305, 360}, {49375, 0}, {49300, 1260}, {49310, 40}, {49370, 1300}});
}

TEST(Lloyds, ForeignDividendsHadACreditOfANinth) {
  for (const auto& [has_none, gross] : {std::pair("N", 100), std::pair("Y", 90)}) {
    ClientYear year(2012);
    year.put(140, 1, 0, {{9800, "Acme"}, {9815, has_none}});
    year.put(143, 1, 1, {{9830, 80}, {9831, 10}});
    expect_fields(prepared(year), {{49540, gross - 10}, {49590, gross}, {49800, 10}, {49950, gross - 10}});
  }
}

}  // namespace
}  // namespace quay
