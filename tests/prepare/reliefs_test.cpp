#include "prepare/reliefs/reliefs.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "platform/dates/dates.h"
#include "prepare/main_return_step.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

const Record& main_return() {
  return main_return_areas().main_return;
}

TEST(Reliefs, CountWhatTheirYearAllows) {
  struct Case {
    int tax_year;
    int type;
    FieldValues values;
    std::int32_t field;
    double relief;
  };
  const Case cases[] = {
      {1999, 10032, {{5950, 78.5}, {5952, "Y"}}, 30601, 78.5},  // vocational training
      {2001, 10032, {{5950, 78}}, 30601, 100},
      {2001, 10032, {{5950, 78}, {5952, "Y"}}, 30601, 0},
      {2000, 10003, {{2752, "N"}, {2766, 120.55}}, 30602, 120.55},  // interest
      {2000, 10003, {{2752, "Y"}, {2766, 120.55}}, 30602, 0},
      {2024, 10008, {{2852, "N"}, {2858, 150.2}}, 30603, 151},
      {2018, 10011, {{2952, "N"}, {2953, 8}, {2959, 150.2}}, 30603, 151},
      {2019, 10011, {{2952, "N"}, {2953, 8}, {2959, 150.2}}, 30603, 0},
      {2019, 10011, {{2952, "N"}, {2953, 8}, {2959, 150.2}}, 30631, 151},
      {2019, 10011, {{2952, "N"}, {2953, 7}, {2959, 150.2}}, 30603, 151},
      {2024, 10034, {{6352, 5000.1}, {6353, 2024}}, 30607, 5001},  // venture capital trusts
      {2024, 10034, {{6352, 5000.1}, {6353, 2023}}, 30607, 0},
      {2024, 10036, {{7407, 900}, {7408, 200}, {7409, 100}}, 30611, 600},  // losses
      {2007, 10037, {{7456, 99.999}}, 30611, 99.99},
      {2000, 30005, {{4651, 3}, {4652, 150}}, 30612, 150},  // death benefits
      {2024, 30005, {{4651, 2}, {4652, 150}}, 30612, 100},
      {2007, 30005, {{4651, 3}, {4652, 50}}, 30615, 22},
      {2009, 30005, {{4651, 3}, {4652, 50}}, 30615, 20},
      {2009, 30005, {{4651, 3}, {4652, 10.2}}, 30615, 11},
      {2014, 30005, {{4651, 3}, {4652, 50}}, 30615, 0},
      {1999, 30020, {{9200, 75}}, 30613, 75},  // bonus securities
      {1998, 30020, {{9200, 75}}, 30613, 0},
      {2024, 10044, {{10301, date_to_int(5, 4, 2024)}, {10302, 500}}, 30618, 500},  // community investment
      {2024, 10044, {{10301, date_to_int(5, 4, 2023)}, {10302, 500}}, 30614, 500},
      {2024, 10044, {{10301, date_to_int(5, 4, 2023)}, {10302, 500}}, 30619, 500},
      {2002, 10044, {{10301, date_to_int(5, 4, 2002)}, {10302, 500}}, 30619, 0},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(std::to_string(expected.type) + " in " + std::to_string(expected.tax_year));
    ClientYear year(expected.tax_year);
    year.put(expected.type, expected.type == 30020 ? 0 : 1, 0, expected.values);
    year.run(PrepareMainReturnData);
    const bool is_answered = expected.relief > 0 && expected.field != 30631;
    expect_fields(main_return(), {{expected.field, expected.relief}});
    if (is_answered) expect_fields(main_return(), {{30600, "Y"}});
  }
}

TEST(Reliefs, ForSharesLeaveOutWhatCountsInTheYearBefore) {
  ClientYear year(2015);
  for (const int company : {10028, 10045}) {
    year.put(company, 3, 0, {{4000, "Harbour Ventures"}, {4008, "HV1"}});
    year.put(company + 1, 3, 1, {{4052, 10000}, {4053, 4000}, {4054, 2015}});
    year.put(company + 1, 3, 2, {{4052, 700}, {4054, 2014}});
    year.put(company + 1, 8, 1, {{4052, 500}, {4054, 2015}});  // of a company without a record
  }
  year.run(PrepareMainReturnData);
  expect_fields(main_return(), {{30608, 6500}, {30629, 6500}, {30600, "Y"}});
  for (const auto* items : {&tax_data().ReliefItems1, &tax_data().ReliefItems2}) {
    ASSERT_EQ(items->size(), 2);
    const InvestmentReliefItem& first = items->front();
    EXPECT_EQ(first.carried_back, 4000);
    EXPECT_EQ(first.amount, 10000);
    EXPECT_EQ(first.company + first.reference, "Harbour VenturesHV1");
    EXPECT_EQ(items->back().company, "");
  }
}

TEST(Reliefs, ForSocialInvestmentsAreOfTheYearAndEndIn2023) {
  for (const int tax_year : {2023, 2024}) {
    SCOPED_TRACE(tax_year);
    ClientYear year(tax_year);
    std::vector<SocialInvestmentTaxReliefData> claims(2);
    for (int number = 0; number < 2; ++number) {
      claims[number].set_record_number(number + 1);
      claims[number].set_ClaimTaxYear(tax_year - number);
      claims[number].set_ClaimReliefAmount(1000.5);
      claims[number].set_ClaimCarryBack(300);
    }
    SocialInvestmentTaxReliefDA(current_client().int_ref(), tax_year).Write(claims);
    year.run(PrepareMainReturnData);
    expect_fields(main_return(), {{30630, tax_year == 2023 ? 701 : 0}});
    EXPECT_EQ(tax_data().ReliefRecordList.size(), tax_year == 2023 ? 1 : 0);
  }
}

TEST(Reliefs, ForLossesBeforeIncorporationStandAloneFrom2024) {
  struct Case {
    int tax_year;
    double losses, apart;
  };
  for (const Case& expected : {Case{2013, 100, 0}, Case{2023, 351, 251}, Case{2024, 100, 250.5}}) {
    SCOPED_TRACE(expected.tax_year);
    ClientYear year(expected.tax_year);
    PreIncorporationLossesData loss;
    loss.set_Value(250.5);
    PreIncorporationLossesDA(current_client().int_ref(), expected.tax_year).Write({loss});
    year.put(10037, 1, 0, {{7456, 100}});
    year.run(PrepareMainReturnData);
    expect_fields(main_return(), {{30611, expected.losses}});
    EXPECT_EQ(tax_data().ReliefsMoney.amount, expected.apart);
  }
}

void put_maintenance(ClientYear& year, int arrangement, DayNumber paid, double amount) {
  year.practice().put("KELP2010.ttl", {ClientYear::kClient, 201, arrangement, paid}, fac_layout_2050_10(),
                      {{2050, amount}});
}

// An arrangement with a former spouse, and a payment under it.
void put_arrangement(ClientYear& year, int number, FieldValues arrangement, DayNumber paid, double amount) {
  year.put(10017, number, 0, arrangement);
  put_maintenance(year, number, paid, amount);
}

constexpr const char* kTooYoung =
    "Cannot claim relief for maintenance payments unless the client or\nex-spouse was born prior to 6/4/1935.";

TEST(Maintenance, UnderOldRulesIsLimitedByThePaymentOf1989) {
  ClientYear year(2000);  // limit 1,970
  const DayNumber agreed = date_to_int(1, 2, 1987);
  put_arrangement(year, 1, {{3404, agreed}, {3406, "O"}}, date_to_int(6, 4, 1999), 2500);
  put_maintenance(year, 1, date_to_int(5, 4, 1989), 1800);
  put_arrangement(year, 2, {{3404, agreed}, {3406, "O"}}, date_to_int(5, 4, 2000), 300);
  put_arrangement(year, 3, {{3404, agreed}, {3406, "N"}}, date_to_int(1, 5, 1999), 900);
  put_arrangement(year, 4, {{3404, agreed}, {3406, "N"}}, date_to_int(6, 4, 2000), 5000);  // of the next year
  year.run(PrepareMainReturnData);
  expect_fields(main_return(), {{30605, 1970}, {30606, 130}, {30604, 0}, {30600, "Y"}});
  EXPECT_EQ(year.warnings(),
            std::vector<std::string>{"Could not establish relief limit for old rules maintenance payment.\nNo payment "
                                     "entered for year ended 5/4/89."});
}

TEST(Maintenance, NeedsAnOldEnoughSpouseFrom2001) {
  const DayNumber last_birthday = date_to_int(5, 4, 1935);
  struct Case {
    DayNumber client_born, spouse_born, other_spouse_born;
    double relief;
    bool warned;
  };
  const Case cases[] = {
      {date_to_int(1, 5, 1940), kNoDate, kNoDate, 0, true},
      {date_to_int(1, 5, 1940), last_birthday + 1, last_birthday + 2, 0, true},
      {kNoDate, last_birthday, last_birthday, 1500, false},
      {kNoDate, last_birthday, last_birthday + 1, 1000, true},  // only for what the older one got
      {last_birthday, kNoDate, kNoDate, 1500, false},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(expected.relief);
    ClientYear year(2005);
    current_client().client.date_of_birth = expected.client_born;
    const DayNumber agreed = date_to_int(1, 2, 1990), paid = date_to_int(1, 5, 2004);
    put_arrangement(year, 1, {{3404, agreed}, {3415, expected.spouse_born}}, paid, 1000);
    put_arrangement(year, 2, {{3404, agreed}, {3415, expected.other_spouse_born}}, paid, 500);
    year.run(PrepareMainReturnData);
    const bool names_spouse = expected.spouse_born == last_birthday;
    expect_fields(main_return(), {{30604, expected.relief}, {30624, names_spouse ? last_birthday : 0}});
    const auto warnings = year.warnings();
    EXPECT_EQ(std::ranges::count(warnings, kTooYoung), expected.warned ? 1 : 0);
  }
}

TEST(Maintenance, IsRelievedUpToTheLimitFrom2001) {
  ClientYear year(2024);
  current_client().client.date_of_birth = date_to_int(1, 5, 1930);
  put_arrangement(year, 1, {{3404, date_to_int(1, 2, 1990)}}, date_to_int(1, 5, 2023), 9000);
  year.run(PrepareMainReturnData);
  expect_fields(main_return(), {{30604, 4010}});
}

TEST(Maintenance, TellsTheReturnOfTheAgreement) {
  ClientYear year(2005);
  year.put(10017, 1, 0, {{3400, "100% Smith"}, {3406, "N"}});
  year.put(10017, 2, 0, {{3404, date_to_int(1, 2, 1990)}, {3410, date_to_int(3, 4, 1995)}});
  year.run(PrepareMainReturnData);
  std::vector<std::string> notes;
  read_box_notes(kMainReturnNotes, 0, 0, [&](const BoxNoteLine& line) {
    EXPECT_EQ(line.page, ReturnPage::ReliefsQuestion15);
    EXPECT_EQ(line.box_index, 5);
    notes.push_back(line.text);
    return true;
  });
  EXPECT_EQ(notes, std::vector<std::string>{"Agreement or court order: 1/2/90 (Amendment: 3/4/95)"});
  EXPECT_EQ(year.warnings(),
            std::vector<std::string>{"Maintenance payments: 100% Smith\nDate of court order could not be shown on Tax "
                                     "Return - it has not been entered\n"});
}

}  // namespace
}  // namespace quay
