#include "engine/client/spouse.h"

#include <gtest/gtest.h>

#include "store/people.h"
#include "tests/support/clients.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

using PersonalTax::Data::MarriagesDA;
using PersonalTax::Data::MarriagesData;

constexpr PMCO_INT_REF kAnn{PMCO_INT_REF::kClient, 7}, kBen{PMCO_INT_REF::kClient, 8},
    kCarl{PMCO_INT_REF::kNonClient, 3};

DayNumber mid(int year) {
  return date_to_int(1, 7, year);
}

class Spouse : public testing::Test {
 protected:
  static void marry(const PMCO_INT_REF& a, const PMCO_INT_REF& b, DayNumber date, DayNumber widowed = kNoDate,
                    int status = MarriagesData::kMarried) {
    MarriagesData marriage;
    marriage.set_PartnerA(a);
    marriage.set_PartnerB(b);
    marriage.set_DateMarried(date);
    marriage.set_DateWidowed(widowed);
    marriage.set_Status(status);
    MarriagesDA().Write(marriage);
  }

  Practice practice_;
};

TEST_F(Spouse, IsThePartnerOfTheLastMarriageByThen) {
  TestClient ben;
  ben.reference = "BEN";
  ben.record.id = kBen.id;
  ben.record.forenames = "Ben";
  ben.record.date_of_death = mid(2009);
  ben.store();
  PersonalTax::Data::PersonNonClientData carl;
  carl.set_Forenames("Carl");
  carl.set_DateOfDeath(mid(2020));
  PersonalTax::Data::PersonNonClientDA(kCarl).Write(carl);

  marry(kBen, kAnn, mid(2001));
  marry(kAnn, kCarl, mid(2010), mid(2019));

  EXPECT_EQ(GetSpouseData(kAnn.id, mid(1999)).status, SPOUSE_DATA::kNoMarriage);
  const SPOUSE_DATA first = GetSpouseData(kAnn.id, mid(2005));
  EXPECT_EQ(first.status, SPOUSE_DATA::kFound);
  EXPECT_EQ(first.spouse.forenames, "Ben");
  EXPECT_EQ(first.end_of_marriage, mid(2009));
  const SPOUSE_DATA second = GetSpouseData(kAnn.id, mid(2012));
  EXPECT_EQ(second.status, SPOUSE_DATA::kFound);
  EXPECT_EQ(second.spouse.forenames, "Carl");
  EXPECT_EQ(second.spouse.id, 0);
  EXPECT_EQ(second.end_of_marriage, mid(2019));
}

TEST_F(Spouse, MayBeMissing) {
  marry(kAnn, kBen, mid(2001));
  const SPOUSE_DATA spouse = GetSpouseData(kAnn.id, mid(2005));
  EXPECT_EQ(spouse.status, SPOUSE_DATA::kNotOnFile);
  EXPECT_EQ(spouse.spouse.id, kBen.id);
}

TEST_F(Spouse, NeedsMoreThanAnEmptyEntry) {
  marry(kAnn, {}, kNoDate, kNoDate, 1);
  EXPECT_EQ(GetSpouseData(kAnn.id, mid(2005)).status, SPOUSE_DATA::kNoMarriage);
}

}  // namespace
}  // namespace quay
