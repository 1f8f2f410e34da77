#include "engine/client/current_client.h"

#include <gtest/gtest.h>

#include "engine/client/client_details.h"
#include "engine/client/year_records.h"
#include "platform/errors/errors.h"
#include "records/session_files.h"
#include "store/self_assessment.h"
#include "tests/support/clients.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

class CurrentClient : public testing::Test {
 protected:
  CurrentClient() { baker_.store(); }
  ~CurrentClient() override { reset_engine(); }

  Practice practice_;
  TestClient baker_;
};

TEST_F(CurrentClient, HasItsYearAndDetails) {
  ASSERT_TRUE(OpenClient("BAKER01   ", 2024, 1));
  const CurrentClientContext& current = current_client();
  EXPECT_EQ(current.client_id, 7);
  EXPECT_EQ(current.client.forenames, "Ann");
  EXPECT_EQ(current.client.date_of_birth, date_to_int(14, 3, 1975));
  EXPECT_EQ(GetClientUTR(), "1234567895");
  EXPECT_EQ(GetClientNINumber(), "AB123456C");
  EXPECT_EQ(current.year_start, date_to_int(6, 4, 2023));
  EXPECT_EQ(current.year_end, date_to_int(5, 4, 2024));
  EXPECT_EQ(current.next_year_start, date_to_int(6, 4, 2024));
  EXPECT_EQ(current.next_year_end, date_to_int(5, 4, 2025));
}

TEST_F(CurrentClient, IsNobodyWhenNotFound) {
  ASSERT_TRUE(OpenClient("BAKER01", 2024, 1));
  ReportedErrors errors;
  EXPECT_FALSE(OpenClient("NOBODY", 2024, 1));
  EXPECT_EQ(errors.all().size(), 1u);
  EXPECT_EQ(current_client().client_id, 0);
  EXPECT_EQ(current_client().client.surname, "");
  EXPECT_EQ(GetClientUTR(), "");
  EXPECT_EQ(FindClientIdByReference("NOBODY"), std::nullopt);
}

TEST_F(CurrentClient, KeepsNoDetailsOfTheLastOne) {
  TestClient smith;
  smith.reference = "SMITH";
  smith.record.id = 8;
  smith.details = {};
  smith.store();
  ASSERT_TRUE(OpenClient("BAKER01", 2024, 1));
  ASSERT_TRUE(OpenClient("SMITH", 2024, 1));
  EXPECT_EQ(GetClientUTR(), "");
  EXPECT_EQ(GetClientNINumber(), "");
}

TEST_F(CurrentClient, CanChangeItsReferenceButNotTakeAnother) {
  TestClient smith;
  smith.reference = "SMITH";
  smith.record.id = 8;
  smith.store();
  baker_.reference = "BAKER02";
  baker_.store();
  EXPECT_EQ(FindClientIdByReference("BAKER02"), 7);
  EXPECT_EQ(FindClientIdByReference("BAKER01"), std::nullopt);
  EXPECT_EQ(write_client("SMITH", baker_.record, baker_.details), status::Duplicate);
  EXPECT_EQ(FindClientIdByReference("BAKER02"), 7);
}

TEST_F(CurrentClient, NeedsARecordToBeSelfAssessedBefore1998) {
  EXPECT_TRUE(IsSelfAssessmentData(7, 1998));
  EXPECT_FALSE(IsSelfAssessmentData(7, 1997));
  practice_.put_year(1997, {8, 40009}, fac_layout_7600_412(), {});
  OpenYearFile(1997);
  EXPECT_FALSE(IsSelfAssessmentData(7, 1997));
  EXPECT_TRUE(IsSelfAssessmentData(8, 1997));
  CloseYearFile();
}

TEST_F(CurrentClient, HasSingleRecordsOfTheYear) {
  practice_.put_year(2024, {7, 40000}, {{7600, "N"}});
  ASSERT_TRUE(OpenClient("BAKER01", 2024, 1));
  OpenYearFile(2024);
  year_file()->key = {7, 32, 1, 0};
  Record residence(fac_layout_7600_412());
  EXPECT_TRUE(ReadResidenceRecord(residence));
  EXPECT_EQ(residence.text(7600), "N");
  Record foreign(fac_layout_8800_786());
  foreign.set_text(8800, "mine");
  EXPECT_FALSE(ReadYearRecord101(foreign));
  EXPECT_EQ(foreign.text(8800), "mine");
  EXPECT_EQ(year_file()->key, (Key{7, 32, 1, 0}));
  CloseYearFile();
}

TEST_F(CurrentClient, IsSelfAssessingUnlessTheYearSaysOtherwise) {
  ASSERT_TRUE(OpenClient("BAKER01", 2024, 1));
  EXPECT_TRUE(ClientIsSelfAssessing());
  PersonalTax::Data::MiscSelfData answer;
  answer.set_SelfAssessing(0);
  PersonalTax::Data::MiscSelfDA(current_client().int_ref(), 2024).Write(answer);
  EXPECT_FALSE(ClientIsSelfAssessing());
}

TEST_F(CurrentClient, HasOneYearThatThePracticeWorksOn) {
  const auto mark = [&](int year, std::int16_t flag) {
    RawRecord record(10);
    record.put_long(0, 7);
    record.put_long(4, year);
    record.put_short(8, flag);
    practice_.put_raw("kelp2006.ttl", record);
  };
  EXPECT_EQ(FindClientCurrentYear(7), std::nullopt);
  mark(2019, 2);
  mark(2022, 2);
  EXPECT_EQ(FindClientCurrentYear(7), 2022);
  mark(2020, 1);
  mark(2021, 1);
  EXPECT_EQ(FindClientCurrentYear(7), 2020);
}

TEST_F(CurrentClient, ContactHasOneAddressAndOneNumberToPrint) {
  const PMCO_INT_REF baker{PMCO_INT_REF::kClient, 7};
  ADDRESS_BLOCK address;
  address.postcode = "old";
  std::string phone = "old";
  EXPECT_FALSE(GetContactAddress(baker, address));
  EXPECT_EQ(address.postcode, "");

  ContactRecord contact{{{"1 Quay Street", "", "", "Bristol", "Avon"}, "BS1 4DJ"}, "England", {{"0117 1", false}}};
  ASSERT_EQ(write_contact(baker, contact), status::Ok);
  EXPECT_FALSE(GetContactPhone(baker, phone));
  EXPECT_EQ(phone, "old");
  contact.phones.push_back({"0117 2", true});
  ASSERT_EQ(write_contact(baker, contact), status::Ok);
  std::string country;
  EXPECT_TRUE(GetContactAddress(baker, address, &country));
  EXPECT_EQ(address.lines, contact.address.lines);
  EXPECT_EQ(address.postcode, "BS1 4DJ");
  EXPECT_EQ(country, "England");
  EXPECT_TRUE(GetContactPhone(baker, phone));
  EXPECT_EQ(phone, "0117 2");
}

}  // namespace
}  // namespace quay
