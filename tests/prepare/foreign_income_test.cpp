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

}  // namespace
}  // namespace quay
