#include "prepare/savings/dividends.h"

#include <gtest/gtest.h>

#include "platform/dates/dates.h"
#include "platform/suite/suite.h"
#include "prepare/main_return_step.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

constexpr std::int32_t kHolding = 31;

void put_holding_dividend(ClientYear& year, DayNumber date, int type, FieldValues values) {
  year.practice().put("kelp1213.ttl", {2090, ClientYear::kClient}, fac_layout_12000_4(), {{12000, 12002}});
  year.practice().put("kelp1213.ttl", {2020, ClientYear::kClient, kHolding, date, type, 1}, fac_layout_5000_120(),
                      values);
}

TEST(Dividends, OfTheYearGoToTheBoxesOfTheirKind) {
  ClientYear year(2012);
  year.put(37, 1, 0, {{1405, "C"}, {1400, 900}, {1401, 100}});
  year.put(90, 1, 0, {{7155, "N"}, {7150, 45.50}, {7151, 5.05}});
  year.put(37, 2, 0, {{1405, "S"}, {1400, 18}, {1401, 2}});
  year.put(39, 1, 0, {{1505, "C"}, {1500, 27.90}, {1501, 3.10}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30131, 900},
                                                  {30132, 100},
                                                  {30134, 1000},
                                                  {30147, 45},
                                                  {30148, 6},
                                                  {30149, 51},
                                                  {30138, 18},
                                                  {30139, 2},
                                                  {30140, 20},
                                                  {30135, 27},
                                                  {30136, 3.10},
                                                  {30137, 31},
                                                  {30100, "Y"}});
}

TEST(Dividends, BelowAPoundAreDroppedWithTheirCredit) {
  ClientYear year(2008);
  year.put(37, 1, 0, {{1405, "C"}, {1400, 0.60}, {1401, 0.07}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30131, 0}, {30132, 0}, {30134, 0}, {30100, ""}});
}

TEST(Dividends, OfHoldingsCountByDateAndShare) {
  ClientYear year(2012);
  year.practice().put("kelp1213.ttl", {2000, kHolding}, fac_layout_3000_461(),
                      {{3000, "Harbour Tools"}, {3070, "Y"}, {3080, 50}});
  put_holding_dividend(year, date_to_int(5, 4, 2012), 5035, {{5000, 10.01}, {5020, 1.11}});
  put_holding_dividend(year, date_to_int(6, 4, 2012), 5035, {{5000, 500}});
  year.put(37, 1, 0, {{1405, "C"}, {1400, 900}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30135, 5}, {30136, 0.56}, {30131, 0}});
}

TEST(Dividends, CloseCompanyLoansAreKeptApartFrom2020) {
  for (const auto& [tax_year, field] : {std::pair{2019, 30147}, std::pair{2020, 30150}}) {
    SCOPED_TRACE(tax_year);
    ClientYear year(tax_year);
    put_holding_dividend(year, date_to_int(1, 1, tax_year), 5034, {{5000, 300}, {5040, "N"}, {5080, "Y"}});
    year.run(PrepareMainReturnData);
    expect_fields(main_return_areas().main_return, {{field, 300}});
  }
}

TEST(Dividends, PerShareNeedTheNumberOfShares) {
  const DayNumber paid = date_to_int(1, 6, 2011);
  ClientYear year(2012);
  year.practice().put("kelp1213.ttl", {2000, kHolding}, fac_layout_3000_461(), {{3000, "Harbour Tools"}});
  put_holding_dividend(year, paid, 5031, {{5000, 5}, {5020, 0.5}, {5050, "Y"}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30131, 0}});
  ASSERT_EQ(year.warnings().size(), 1);
  EXPECT_EQ(
      year.warnings()[0],
      "Dividend of Harbour Tools on 01/06/2011: it was left out, because the number of shares held is not known.");

  suite().count_shares = [&](std::int32_t holding, DayNumber day) -> std::optional<double> {
    return holding == kHolding && day == paid - 1 ? 1000 : 0;
  };
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30131, 50}, {30132, 5}});
  suite() = {};
}

}  // namespace
}  // namespace quay
