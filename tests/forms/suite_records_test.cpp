// Boxes that only the records of the suite's other modules fill: client files have no words for them.
#include <gtest/gtest.h>

#include "engine/output/warnings.h"
#include "records/session_files.h"
#include "store/marriages.h"
#include "tests/support/clients.h"
#include "tests/support/printed_reports.h"
#include "tests/support/printed_return.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

using testing::IsSubstring;

struct ReturnOfHost : TestHost {
  using TestHost::TestHost;
  void print() {
    constexpr int kPrintReturn = 3000;
    in_session([&] { command(kPrintReturn); });
  }
  PrintedReports reports;
  ObservedPages observed;
};

TEST(ReturnFromSuiteRecords, TheTaxOfficesTelephoneGetsABoxIn2002) {
  for (const int year : {2001, 2002}) {
    ReturnOfHost host(year);
    TestClient client;
    client.details.tax_office = {"034", ""};
    client.store();
    RawRecord office(301);
    office.put_text(0, 4, "034");
    office.put_text(4, 31, "Bath 1");
    office.put_text(76, 41, "Royal Mead");
    office.put_text(205, 9, "BA1 1AA");
    office.put_text(214, 21, "01225 1");
    host.practice.put_raw("kelp0502.ttl", office);
    host.print();
    EXPECT_PRED_FORMAT2(IsSubstring,
                        std::string("Officer in Charge\nBath 1\nRoyal Mead\nBA1 1AA") +
                            (year == 2001 ? "\nTelephone: 01225 1" : " Telephone=01225 1"),
                        host.observed.filled(kMainReturn, 1));
  }
}

TEST(ReturnFromSuiteRecords, ThreeClaimantsAndALandlordAbroadAreNotes) {
  ReturnOfHost host(1998);
  host.put(30002, 0, 0, {{4451, "Tom"}, {4461, "Y"}, {4481, "Ann"}, {4482, "1 Row"}, {4485, "Ben"}});
  host.put(10021, 1, 0, {{3600, "Paul"}, {3603, "R"}, {3605, "Lille"}});
  host.print();
  EXPECT_EQ(host.observed.filled(kMainReturn, 6), "16.0=X 16.16=Tom 16.21=33");
  EXPECT_EQ(host.observed.box(kMainReturn, "22.4"), "X");
  for (const char* note : {"NOTES FOR BOX 16.20", "Name   : Ann", "Claimant 3:-", "NOTES FOR BOX 22.4", "Lille."})
    EXPECT_PRED_FORMAT2(IsSubstring, note, host.reports.contents());
}

TEST(ReturnFromSuiteRecords, ACharityThatGetsAllOfTheRepaymentLeavesNoPayee) {
  ReturnOfHost host(2004);
  host.put(40007, 0, 0, {{8200, 1}, {8215, "3"}, {8217, "AB12CDG"}, {8218, "Y"}, {8219, "N"}});
  host.print();
  EXPECT_PRED_FORMAT2(IsSubstring, "19A.0=X 19A.1=X 19A.3=AB12CDG 19A.4=X 19A.5=X",
                      host.observed.filled(kMainReturn, 7));
  EXPECT_EQ(host.observed.box(kMainReturn, "19.0"), "X");
  EXPECT_EQ(host.observed.box(kMainReturn, "19B.0"), "");
}

TEST(ReturnFromSuiteRecords, EveryRunWarnsOfAnAllowanceForASpouseWhoIsNotOnFile) {
  for (const int year : {2004, 2012}) {
    TestHost host(year);
    TestClient client;
    client.record.gender = ClientRecord::kMale;
    client.record.date_of_birth = date_to_int(1, 1, 1930);
    client.store();
    std::string warnings;
    host.in_session([&] {
      PersonalTax::Data::MarriagesData marriage;
      marriage.set_PartnerA({PMCO_INT_REF::kClient, TestHost::kClient});
      marriage.set_PartnerB({PMCO_INT_REF::kNonClient, 99});
      marriage.set_DateMarried(date_to_int(1, 6, 1960));
      PersonalTax::Data::MarriagesDA().Write(marriage);
      host.compute();
      for (const Warning& warning : read_warnings()) warnings += warning.text;
    });
    EXPECT_PRED_FORMAT2(IsSubstring, "spouses' details", warnings) << year;
  }
}

TEST(ReturnFromSuiteRecords, ARunLeavesTheCouplesAllowanceForOtherModules) {
  constexpr std::int32_t kWife = 8;
  const DayNumber born_1930 = date_to_int(1, 1, 1930), born_1950 = date_to_int(1, 1, 1950);
  const DayNumber long_ago = date_to_int(1, 6, 1980), in_2012 = date_to_int(1, 6, 2011);
  const struct {
    int year;
    DayNumber wife_born, married;
    std::vector<int> marriage, allowance;
  } cases[] = {{2000, born_1950, long_ago, {}, {1, 0, 0, 0}},
               {2000, born_1930, long_ago, {}, {1, 0, 0, born_1930}},
               {2004, born_1950, long_ago, {}, {}},
               {2012, born_1930, in_2012, {kWife, in_2012}, {1, 0, in_2012, born_1930}}};
  const auto stored = [](const Layout& layout, int type, std::initializer_list<int> fields) {
    Record record(layout);
    std::vector<int> values;
    if (!read_return_record(record, TestHost::kClient, type)) return values;
    for (const int field : fields) values.push_back(record.integer(field));
    return values;
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.year);
    TestHost host(one.year);
    TestClient husband, wife;
    husband.record.gender = ClientRecord::kMale;
    husband.record.date_of_birth = born_1950;
    husband.store();
    wife.record.id = kWife;
    wife.reference = "BAKER02";
    wife.record.gender = ClientRecord::kFemale;
    wife.record.date_of_birth = one.wife_born;
    wife.store();
    host.in_session([&] {
      PersonalTax::Data::MarriagesData marriage;
      marriage.set_PartnerA({PMCO_INT_REF::kClient, TestHost::kClient});
      marriage.set_PartnerB({PMCO_INT_REF::kClient, kWife});
      marriage.set_DateMarried(one.married);
      PersonalTax::Data::MarriagesDA().Write(marriage);
      ASSERT_EQ(host.compute(), 1);
      EXPECT_EQ(stored(fac_layout_47000_8(), 120, {47000, 47005}), one.marriage);
      EXPECT_EQ(stored(fac_layout_50050_16(), 127, {50050, 50055, 50060, 50065}), one.allowance);
    });
  }
}

}  // namespace
}  // namespace quay
