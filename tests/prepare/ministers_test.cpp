#include "prepare/employment/ministers.h"

#include <gtest/gtest.h>

#include "prepare/income_source.h"
#include "records/main_return.h"
#include "store/migration_results.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

const Record& page() {
  return tax_data().MinistersRecordCopy;
}

TEST(Ministers, ServicesStopAtATenth) {
  const struct {
    int tax_year;
    double heating, made_good, adjustment, expenses, net;
  } cases[] = {
      {2010, 2500, 0, -750, 0, 19250}, {2010, 1000, 0, 750, 0, 18500},   {2010, 2500, 2000, -2500, 0, 17500},
      {2006, 2500, 0, 750, 0, 19250},  {2002, 2500, 0, 750, 750, 19250},
  };
  for (const auto& given : cases) {
    ClientYear year(given.tax_year);
    year.put(106, 0, 0, {{9502, 17500}, {9508, given.heating}});
    year.put(109, 0, 0, {{9610, given.made_good}});
    year.run(PrepareMinistersOfReligionData);
    expect_fields(page(), {{31508, given.adjustment}, {31509, given.expenses}, {31510, given.net}, {31515, given.net}});
    expect_fields(main_return_areas().main_return, {{30091, "Y"}});
  }
}

TEST(Ministers, BenefitsCountFrom8500) {
  for (const auto& [benefits, taxed] : {std::pair(499.99, 7700.0), std::pair(500.0, 8500.0)}) {
    ClientYear year(2024);
    year.put(106, 0, 0, {{9502, 7700}, {9510, 300}});
    year.put(107, 0, 0, {{9550, benefits}});
    year.run(PrepareMinistersOfReligionData);
    expect_fields(page(), {{31501, 300}, {31503, 8000}, {31506, benefits}, {31507, taxed}});
    using namespace PersonalTax::Data;
    const auto kept = data_of<MigrationMoRCarBenefitCalcDA>({PMCO_INT_REF::kClient, ClientYear::kClient}, 2024);
    EXPECT_TRUE(is_equal(kept.GetCarBenefit(), benefits));
  }
}

TEST(Ministers, OtherClientsGetAnEmptyRecordAndNoPages) {
  ClientYear year(2024);
  year.run(PrepareMinistersOfReligionData);
  expect_fields(year.practice().get_return({ClientYear::kClient, 14}, fac_layout_31501_220()), {{31515, 0}});
  EXPECT_FALSE(main_return_areas().main_return.yes(30091));
}

TEST(Ministers, LumpSumIsASourceBesideThoseOfEmployments) {
  ClientYear year(2024);
  year.put(111, 0, 0, {{304, 20000}, {306, 500}, {317, 'Y'}, {320, "USA"}});
  year.run([] {
    Record employment(fac_layout_35100_204());
    employment.set_text(35140, "E1");
    WriteIncomeSourceRecord(employment, 0, kEmploymentSource, 1);
    PrepareMinistersOfReligionData();
  });
  const auto source = [&](int number) {
    return year.practice().get_return({ClientYear::kClient, 35, 0, 100001, number}, fac_layout_35100_204());
  };
  expect_fields(source(1), {{35140, "E1"}});
  expect_fields(source(1000), {{35140, "MoR2"}, {35100, "USA"}, {35105, 0}, {35115, 500}, {35190, 16}});
}

}  // namespace
}  // namespace quay
