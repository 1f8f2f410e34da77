#include "prepare/reliefs/charitable_giving.h"

#include <gtest/gtest.h>

#include "platform/dates/dates.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

void prepare_gifts() {
  PrepareAnnualPaymentsAndGifts(main_return_areas());
  PrepareGiftAid(main_return_areas());
}

const Record& gift_boxes() {
  return main_return_areas().main_return;
}

TEST(AnnualPayments, CountAfterTax) {
  ClientYear year(2024);
  year.put(10025, 1, 0, {{3800, "Ann Baker"}});
  year.put(10026, 1, 1, {{3851, 100}, {3853, "G"}});
  year.put(10026, 1, 2, {{3851, 80.5}, {3853, "N"}});
  year.run(prepare_gifts);
  expect_fields(gift_boxes(), {{30616, 160.5}, {30600, "Y"}, {30609, 0}});
}

TEST(AnnualPayments, TellPatentRoyaltiesApartInTheirTime) {
  struct Case {
    int tax_year;
    DayNumber paid;
    int kind;
    double royalties;
  };
  const DayNumber first_day = date_to_int(5, 12, 2012);
  for (const Case& expected : {Case{2013, first_day, 1, 80}, Case{2013, first_day - 1, 1, 0},
                               Case{2013, first_day, 2, 0}, Case{2014, first_day + 200, 1, 0}}) {
    SCOPED_TRACE(expected.tax_year * 10 + expected.kind);
    ClientYear year(expected.tax_year);
    year.put(10025, 1, 0, {{3800, "Ann Baker"}});
    year.put(10026, 1, 1, {{3850, expected.paid}, {3851, 100}, {3853, "G"}, {3854, expected.kind}});
    year.put(166, 1, 0, {{11100, "Inventor"}});
    year.put(167, 1, 1, {{11111, 30}});
    year.run(prepare_gifts);
    expect_fields(gift_boxes(), {{30616, 80}});
    EXPECT_EQ(tax_data().Unrecorded.PatentRoyaltiesPaidNet.amount, expected.royalties);
    EXPECT_EQ(tax_data().Unrecorded.PatentRoyaltyPayments.amount, 30);
    std::string payees;
    for (const PatentRoyaltyPayment& payment : tax_data().ReliefRecordList2) payees += payment.payee;
    EXPECT_EQ(payees, expected.royalties > 0 ? "Ann Baker" : "");
  }
}

TEST(CharitableGiving, OfTheFirstYearsHasOneTotal) {
  ClientYear year(2000);
  year.put(10025, 1, 0, {{3800, "Ann Baker"}});
  year.put(10026, 1, 1, {{3851, 100.255}, {3853, "G"}});
  year.put(10015, 1, 0, {{3300, "Lifeboats"}, {3301, "C"}});
  year.put(10016, 1, 1, {{3350, 50}});
  year.put(10015, 2, 0, {{3300, "Somebody"}, {3301, "I"}});
  year.put(10016, 2, 1, {{3350, 7}});
  year.put(10040, 1, 0, {{9350, 20}, {9354, "S"}});
  year.run(prepare_gifts);
  expect_fields(gift_boxes(), {{30609, 170.25}, {30610, 0}, {30616, 0}, {30621, 0}, {30600, "Y"}, {30623, ""}});
}

TEST(CharitableGiving, OfSharesAndLandIsTheirValueWithCostsLessWhatWasReceived) {
  ClientYear year(2024);
  year.put(10040, 1, 0, {{9350, 1000}, {9351, 200}, {9352, 50.2}, {9354, "S"}});
  year.put(10040, 2, 0, {{9350, 3000}, {9354, "L"}, {9355, "F"}});
  year.run(prepare_gifts);
  expect_fields(gift_boxes(), {{30621, 851}, {30622, 3000}, {30627, 3000}, {30623, "Y"}, {30600, ""}});
}

TEST(GiftAid, CountsInTheYearThatWasChosen) {
  struct Case {
    int tax_year;
    int carried_back_to;
    DayNumber given;
    double in_year, brought_back, carried_back, net;
  };
  const Case cases[] = {
      {2010, 0, date_to_int(5, 4, 2010), 101, 0, 0, 100},
      {2010, 0, date_to_int(6, 4, 2010), 0, 101, 0, 100},
      {2002, 0, date_to_int(6, 4, 2002), 100.5, 0, 0, 100.5},
      {2010, 2009, date_to_int(5, 5, 2009), 101, 0, 101, 0},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(iso_date(expected.given));
    ClientYear year(expected.tax_year);
    year.put(10019, 1, 0, {{3500, "Lifeboats"}, {3502, 'Y'}, {3503, expected.carried_back_to}});
    year.put(10020, 1, 1, {{3550, 100.5}, {3551, expected.given}});
    year.run(prepare_gifts);
    expect_fields(gift_boxes(), {{30610, expected.in_year},
                                 {30617, 0},
                                 {30620, expected.brought_back},
                                 {30625, expected.carried_back},
                                 {30626, expected.net},
                                 {expected.tax_year < 2003 ? 30600 : 30623, "Y"}});
  }
}

TEST(GiftAid, TellsOneOffGiftsAndThoseOutsideTheUkApart) {
  for (const int tax_year : {2010, 2011, 2024, 2025}) {
    SCOPED_TRACE(tax_year);
    ClientYear year(tax_year);
    const DayNumber given = tax_year_start(tax_year);
    year.put(10019, 1, 0, {{3500, "Lifeboats"}, {3502, 'N'}});
    year.put(10020, 1, 1, {{3550, 100}, {3551, given}, {3553, "F"}});
    year.put(10020, 1, 2, {{3550, 10}, {3551, given}});
    year.put(10015, 1, 0, {{3300, "Shelter"}, {3301, "C"}, {3305, "F"}});
    year.put(10016, 1, 1, {{3350, 5}});
    year.run(prepare_gifts);
    const bool told = tax_year >= 2011 && tax_year <= 2024;
    expect_fields(gift_boxes(), {{30610, 115}, {30617, 110}, {30628, told ? 105 : 0}});
  }
}

}  // namespace
}  // namespace quay
