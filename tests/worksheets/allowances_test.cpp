#include "engine/client/hmrc_service.h"
#include "store/marriages.h"
#include "store/people.h"
#include "tests/worksheets/worksheet_year.h"

namespace quay {
namespace {

using PersonalTax::Data::MarriagesData;
using PersonalTax::Data::MCATransferData;

constexpr std::int32_t kSpouse = 20;

struct Marriage {
  DayNumber married = date_to_int(1, 6, 1960);
  DayNumber spouse_born = date_to_int(1, 1, 1938);
  DayNumber separated = kNoDate;
  DayNumber widowed = kNoDate;
  std::int32_t spouse_gender = ClientRecord::kFemale;
};

// The client is partner A.
MarriagesData marry(const Marriage& details) {
  const PMCO_INT_REF spouse = {PMCO_INT_REF::kNonClient, kSpouse};
  PersonalTax::Data::PersonNonClientData person;
  person.set_DateOfBirth(details.spouse_born);
  person.set_Gender(details.spouse_gender);
  PersonalTax::Data::PersonNonClientDA(spouse).Write(person);
  MarriagesData marriage;
  marriage.set_PartnerA(current_client().int_ref());
  marriage.set_PartnerB(spouse);
  marriage.set_DateMarried(details.married);
  marriage.set_DateSeparated(details.separated);
  marriage.set_DateWidowed(details.widowed);
  PersonalTax::Data::MarriagesDA().Write(marriage);
  return marriage;
}

void share(const MarriagesData& marriage, const MCATransferData& transfer) {
  PersonalTax::Data::MCATransferDA(current_client().int_ref(), current_client().tax_year, marriage).Write(transfer);
}

void earn(WorksheetYear& year, double pay) {
  year.put_run_record(2, fac_layout_31005_356(), {{31010, pay}}, 1);
}

TEST(Allowances, ByAgeAndIncome) {
  const struct {
    const char* what;
    int tax_year;
    DayNumber born;
    double pay;
    double personal_allowance, age_addition;
  } cases[] = {
      {"65 on the last day of 2013", 2013, date_to_int(5, 4, 1948), 15000, 8105, 2395},
      {"a year later the age is 66", 2014, date_to_int(5, 4, 1949), 15000, 9440, 0},
      {"unknown date of birth", 2013, kNoDate, 15000, 8105, 0},
      {"income 2,000 above the limit", 2013, date_to_int(5, 4, 1940), 27400, 8105, 1395},
      {"the taper begins with whole pounds", 2024, date_to_int(5, 4, 1980), 100001, 12570, 0},
      {"the taper takes half", 2024, date_to_int(5, 4, 1980), 110000, 7570, 0},
      {"the taper takes all", 2024, date_to_int(5, 4, 1980), 130000, 0, 0},
      {"no taper before 2011", 2010, date_to_int(5, 4, 1980), 130000, 6475, 0},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(expected.tax_year);
    current_client().client.date_of_birth = expected.born;
    earn(year, expected.pay);
    year.work_out();
    const auto allowances = year.result<AllowancesResult>();
    expect_amount(allowances.personal_allowance, expected.personal_allowance);
    expect_amount(allowances.age_addition, expected.age_addition);
  }
}

TEST(Allowances, NonResidentsHaveThemOnlyWhenEntitled) {
  const struct {
    const char *resident, *entitled;
    double allowance;
  } cases[] = {{"Y", "N", 12570}, {"N", "N", 0}, {"N", "Y", 12570}};
  for (const auto& expected : cases) {
    WorksheetYear year(2024);
    year.put(40000, 0, 0, {{7600, expected.resident}, {7604, expected.entitled}});
    year.work_out();
    expect_amount(year.result<AllowancesResult>().total, expected.allowance);
  }
}

TEST(Allowances, OfMarriedCouples) {
  // Tax year 2006: 5,905 at 65, 5,975 at 75, at least 2,280.
  const DayNumber old = date_to_int(1, 1, 1934);
  const struct {
    const char* what;
    int tax_year;
    Marriage marriage;
    double pay;
    double allowance, abatement;
  } cases[] = {
      {"one partner is old enough", 2006, {.spouse_born = old}, 10000, 5905, 0},
      {"both were born too late", 2006, {}, 10000, 0, 0},
      {"high income takes the part above the least", 2006, {.spouse_born = old}, 90000, 2280, 3625},
      {"half a year of marriage", 2006, {date_to_int(6, 10, 2005), old}, 10000, 2953, 0},
      {"separated before the year", 2006, {.spouse_born = old, .separated = date_to_int(1, 1, 2005)}, 10000, 0, 0},
      {"every couple until 2000", 2000, {}, 10000, 1970, 0},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(expected.tax_year);
    current_client().client.date_of_birth = date_to_int(1, 1, 1945);
    marry(expected.marriage);
    earn(year, expected.pay);
    year.work_out();
    const auto allowances = year.result<AllowancesResult>();
    expect_amount(allowances.married_couples_allowance, expected.allowance);
    expect_amount(allowances.married_couples_allowance_abatement, expected.abatement);
  }
}

TEST(Allowances, PartnersShareAndTransferTheCouplesAllowance) {
  const struct {
    const char* what;
    int allocation, direction;
    double surplus;
    double own, transferred, relief;  // at 10 percent
  } cases[] = {
      {"half of the least amount goes to the wife", MCATransferData::kHalf, 0, 0, 4765, 0, 476.50},
      {"all of it", MCATransferData::kAll, 0, 0, 3625, 0, 362.50},
      {"what he gives away relieves only her", 0, MCATransferData::kFromClient, 1000, 5905, -1000, 490.50},
      {"he can't give more than he has", 0, MCATransferData::kFromClient, 9000, 5905, -9000, 0},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(2006);
    current_client().client.date_of_birth = date_to_int(1, 1, 1945);
    const MarriagesData marriage = marry({.spouse_born = date_to_int(1, 1, 1934)});
    MCATransferData transfer;
    transfer.set_Allocation(expected.allocation);
    transfer.set_Direction(expected.direction);
    transfer.set_SurplusMCA(expected.surplus);
    share(marriage, transfer);
    earn(year, 15000);
    year.work_out();
    const auto allowances = year.result<AllowancesResult>();
    expect_amount(allowances.married_couples_allowance, expected.own);
    expect_amount(allowances.married_couples_transfer_claimed, expected.transferred);
    EXPECT_EQ(tax_data().NicFigures[NicFigure::kCouplesAllowanceTransferred], expected.transferred);
    const double tax = year.result<TaxByBandResult>().income_tax.amount;
    expect_amount(year.result<LiabilityResult>().tax_or_relief_to_cover, tax - expected.relief);
  }
}

TEST(Allowances, TheComputationIsToldWhichPartnerHasTheCouplesAllowance) {
  for (const bool receives : {false, true}) {
    WorksheetYear year(2010);
    const MarriagesData marriage = marry({date_to_int(1, 6, 2006), date_to_int(1, 1, 1934)});
    MCATransferData transfer;
    transfer.set_Allocation(MCATransferData::kHalf);
    transfer.set_ClientReceives(receives);
    share(marriage, transfer);
    year.work_out();
    EXPECT_EQ(tax_data().AllowanceFigures[AllowanceFigure::kCouplesAllowance], receives ? 0 : 6965);
    EXPECT_EQ(tax_data().AllowanceFigures[AllowanceFigure::kAllocatedToPartner], 1335);
  }
}

TEST(Allowances, MarriageAllowanceStatusIsTheClientsUnlessHmrcIsAsked) {
  const struct {
    const char* what;
    int chosen;
    bool use_hmrc;
    std::optional<int> from_hmrc;
    int status;
    std::size_t warnings;
  } cases[] = {
      {"the same on both sides", 1, false, 1, 1, 0},
      {"a difference is warned about", 1, false, 2, 1, 1},
      {"HMRC's is wanted", 1, true, 2, 2, 0},
      {"HMRC has none", 1, true, std::nullopt, 0, 0},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(2024);
    current_client().run_kind = 1;
    const MarriagesData marriage = marry({.married = date_to_int(1, 6, 2015), .spouse_born = date_to_int(1, 1, 1985)});
    MCATransferData transfer;
    transfer.set_MarriageAllowanceStatus(expected.chosen);
    transfer.set_UseHmrcStatus(expected.use_hmrc);
    share(marriage, transfer);

    const HmrcService before = hmrc_service();
    hmrc_service().serves = hmrc_service().reports_differences = [](const PMCO_INT_REF&) { return true; };
    hmrc_service().ask_marriage_allowance = [&](std::string_view, int) {
      return HmrcService::MarriageAllowance{.status = expected.from_hmrc};
    };
    year.work_out();
    hmrc_service() = before;
    EXPECT_EQ(tax_data().MarriageAllowanceTransfer, expected.status);
    EXPECT_EQ(year.warnings().size(), expected.warnings);
  }
}

// Until 2000, for who brought up a child alone: 1,970 in that year.
TEST(Allowances, ForBringingUpAChildAlone) {
  const std::string shared =
      "APA claim: Allowance shared between two or more claimants, but days spent with other "
      "claimants not entered.";
  const struct {
    const char* what;
    FieldValues claim;
    double allowance;
    std::vector<std::string> warnings;
  } cases[] = {
      {"alone", {{4450, 1}}, 1970, {}},
      {"a percentage", {{4450, 1}, {4480, 40}}, 788, {}},
      {"days with both parents", {{4450, 1}, {4493, 73}, {4494, 292}}, 394, {}},
      {"days with the claimant only", {{4450, 1}, {4493, 200}}, 1970.0 * 200 / 365, {shared}},
      {"shared by three", {{4450, 1}, {4461, "Y"}, {4485, "Carl"}}, 1970.0 / 3, {}},
      {"no claim", {{4460, "Y"}}, 0, {}},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(2000);
    year.put(30002, 0, 0, expected.claim);
    year.work_out();
    expect_amount(year.result<AllowancesResult>().additional_personal_allowance, expected.allowance);
    EXPECT_EQ(year.warnings(), expected.warnings);
  }
}

TEST(Allowances, OfWidowsForTwoYears) {
  const struct {
    int tax_year;
    DayNumber widowed;
    double allowance;
  } cases[] = {{2000, date_to_int(6, 4, 1998), 1970},
               {2000, date_to_int(5, 4, 1998), 0},
               {2001, date_to_int(1, 1, 2000), 2000},
               {2001, date_to_int(1, 5, 2000), 0}};
  for (const auto& expected : cases) {
    SCOPED_TRACE(short_date(expected.widowed));
    WorksheetYear year(expected.tax_year);
    current_client().client.gender = ClientRecord::kFemale;
    marry({.widowed = expected.widowed, .spouse_gender = ClientRecord::kMale});
    year.work_out();
    expect_amount(year.result<AllowancesResult>().widows_bereavement_allowance, expected.allowance);
  }
}

}  // namespace
}  // namespace quay
