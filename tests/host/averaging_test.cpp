#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "engine/output/warnings.h"
#include "module/averaging_black_box.h"
#include "platform/errors/errors.h"
#include "platform/text/text.h"
#include "store/return_dates.h"
#include "taxdata/tax_data.h"
#include "tests/support/clients.h"
#include "tests/support/program_run.h"
#include "tests/support/test_host.h"
#include "trading/trades.h"

namespace quay {
namespace {

using nlohmann::json;

// A farm with accounts to 5 April of each year from `first_year`, all of which the practice holds.
json farmer(int first_year, const std::vector<int>& profits, const std::map<int, json>& claims) {
  json file = {{"client", {{"reference", "FARM01"}, {"surname", "Field"}, {"date_of_birth", "1970-01-01"}}}};
  json& trade = file["client"]["trades"] = {{"name", "Farm"}};
  int year = first_year;
  for (const int profit : profits) {
    trade["accounts"].push_back({{"from", strprintf("%d-04-06", year - 1)},
                                 {"until", strprintf("%d-04-05", year)},
                                 {"profit", profit},
                                 {"cash_basis", false}});
    json& words = file["years"][std::to_string(year)]["trades"] = {{"name", "Farm"}};
    if (claims.contains(year)) words.update(claims.at(year));
    ++year;
  }
  return file;
}

json two_years() {
  return {{"averaging", "two_years"}};
}
json five_years() {
  return {{"averaging", "five_years"}};
}

struct Outcome {
  double tax = 0, overpaid = 0;
  std::string messages;
};

Outcome outcome(const json& file, int year) {
  ProgramInPractice program;
  const auto imported = program.import({file.dump()});
  EXPECT_TRUE(imported.is_done) << imported.messages;
  const auto answer = program.run({"figures", "--client", "FARM01", "--year", std::to_string(year)});
  EXPECT_TRUE(answer.is_done) << answer.messages;
  return {json::parse(answer.printed).value("/results/9028"_json_pointer, 0.0),
          averaging_of_last_run().GetTaxOverpayment(), answer.messages};
}

// Between 13,000 and 50,000 each pound bears 29% from 2012 to 2022.
TEST(Averaging, ChangesTheTaxOfEarlierYears) {
  const json with_loss = {{"averaging", "two_years"}, {"loss_against_averaged_years", {{"one_year_back", 9000}}}};
  const struct {
    const char* name;
    json file;
    int year;
    double tax, overpaid;
    const char* says = "";
  } cases[] = {
      // 2021 stands at 32,000, and goes to 40,000.
      {"a year counts as averaged", farmer(2020, {40000, 24000, 48000}, {{2021, two_years()}, {2022, two_years()}}),
       2022, 8383.48, -2320},
      // 2018 and 2019 stand at 60,000 and go to 40,000; the others rise by 15,000.
      // 2018 saves 15,000 x 42% + 5,000 x 29%, and 2019 13,650 x 42% + 6,350 x 29%.
      {"five years over an earlier claim",
       farmer(2018, {100000, 20000, 25000, 25000, 30000}, {{2019, two_years()}, {2022, five_years()}}), 2022, 8383.48,
       7750 + 7574.50 - 8700},
      // 2021 had 2,000, and left 8,000 of the losses. It now bears tax on 21,000: 8,500 x 20% + 11,500 x 9% + 158.60.
      {"losses go to the higher profit",
       farmer(2021, {2000, 60000}, {{2021, {{"loss_brought_forward", 10000}}}, {2022, with_loss}}), 2022, 5773.48,
       -2893.60, "only £8000 can be"},
      {"unless they aren't entered",
       farmer(2021, {2000, 60000}, {{2021, {{"loss_brought_forward", 10000}}}, {2022, two_years()}}), 2022, 3453.48,
       -5213.60, "2021 can take £8000"},
      // 2021 falls to 35,000, sets 15,000 free, and saves 500 x 9% + 158.60. 2022 is taxed on 20,000.
      {"a lower profit sets losses free",
       farmer(2021, {60000, 10000}, {{2021, {{"loss_brought_forward", 50000}}}, {2022, two_years()}}), 2022, 2583.48,
       203.60, "2021 used £15000 more"},
      // Two averaged profits of 15,000 leave 10,000 of the losses for 2022.
      {"and they go on to later years",
       farmer(2020, {30000, 0, 40000}, {{2020, {{"loss_brought_forward", 40000}}}, {2021, two_years()}}), 2022, 5483.48,
       0},
      // The loss meets the trade's own 80,000, which has no cap. 2025 saves 58,203 - 19,432, and 80,000 x 2%.
      {"a loss against the averaged profit",
       farmer(2025, {160000, -80000}, {{2026, {{"averaging", "two_years"}, {"loss_against_income", 80000}}}}), 2026, 0,
       40371},
      {"an adjustment by hand makes no loss", farmer(2022, {500}, {{2022, {{"averaging_adjustment", -900}}}}), 2022, 0,
       0, "takes off more than the profit"},
      // The averaged 30,000 of 2021 takes all of the loss, so none is left for 2022.
      {"an earlier claim uses up losses",
       farmer(2020, {60000, 0, 40000}, {{2021, {{"averaging", "two_years"}, {"loss_brought_forward", 9000}}}}), 2022,
       8383.48, 0},
  };
  for (const auto& test : cases) {
    const Outcome got = outcome(test.file, test.year);
    EXPECT_NEAR(got.tax, test.tax, 0.001) << test.name;
    EXPECT_NEAR(got.overpaid, test.overpaid, 0.001) << test.name;
    EXPECT_NE(got.messages.find(test.says), std::string::npos) << test.name << ": " << got.messages;
  }
}

// 5,000 x (23% + 6%) in 1998, and x (22% + 7%) in 2002.
TEST(Averaging, TakesTheTaxOfOldYearsFromTheWorksheets) {
  for (const int year : {1999, 2003}) {
    EXPECT_NEAR(outcome(farmer(year - 1, {20000, 10000}, {{year, two_years()}}), year).overpaid, 1450, 0.001) << year;
  }
}

// 2021 goes from 60,000 to 40,000: 10,000 x (42% + 29%), and all of the charge on child benefit.
TEST(Averaging, MovesTheChildBenefitChargeButNoStudentLoan) {
  json file = farmer(2021, {60000, 20000}, {{2022, two_years()}});
  file["years"]["2021"].update({{"student_loan", "plan_1"},
                                {"postgraduate_loan", true},
                                {"child_benefit", {{"amount", 1000}, {"children", 1}}}});
  EXPECT_NEAR(outcome(file, 2022).overpaid, 7100 + 1000, 0.001);
  file = farmer(2002, {20000, 10000}, {{2003, two_years()}});
  file["years"]["2002"]["student_loan"] = "plan_1";
  EXPECT_NEAR(outcome(file, 2003).overpaid, 1450, 0.001);
}

// 2021 rises from below the small profits threshold: 52 weeks at 3.05.
TEST(Averaging, TellsOfClass2ThatItMoves) {
  const auto warnings = [](int earlier) {
    return outcome(farmer(2021, {earlier, 30000}, {{2022, two_years()}}), 2022).messages;
  };
  EXPECT_NE(warnings(2000).find("Class 2 of 2021 from £0.00 to £158.60"), std::string::npos);
  EXPECT_EQ(warnings(9000).find("Class 2 of"), std::string::npos);
}

// 2016 rises from 5,000 to 25,000: 14,400 x 20% less 212, and 16,940 x 9% + 145.60.
TEST(Averaging, CountsTheMarriageAllowanceOf2016) {
  json file = farmer(2016, {5000, 45000}, {{2017, two_years()}});
  file["client"]["marriage"] = {{"spouse_surname", "Field"}, {"date", "2000-01-01"}};
  file["years"]["2016"]["marriage_allowance"] = "received";
  EXPECT_NEAR(outcome(file, 2017).overpaid, -4338.20, 0.001);
}

TEST(Averaging, SaysWhyAClaimIsRefusedAndLeavesTheTax) {
  const struct {
    const char* says;
    const char* path;
    json value;
  } cases[] = {
      {"less than 25%", "/client/trades/accounts/1/profit", 30000},
      {"use of cash basis.", "/client/trades/accounts/1/cash_basis", true},
      {"use of cash basis. The claim reaches back to 2015", "/client/trades/accounts/0/cash_basis", true},
      {"first year of trading. The claim reaches back to 2015", "/client/trades/started", "2014-04-06"},
      {"final year of trading", "/client/trades/ended", "2016-04-05"},
      {"over 5 years in 2016", "/years/2016/trades/averaging", "five_years"},
      {"doesn't hold. The claim reaches back to 2015",
       "/years",
       {{"2016", {{"trades", {{"name", "Farm"}, {"averaging", "two_years"}}}}}}},
  };
  for (const auto& test : cases) {
    json file = farmer(2015, {40000, 10000}, {{2016, two_years()}});
    file[json::json_pointer(test.path)] = test.value;
    const Outcome refused = outcome(file, 2016);
    EXPECT_NE(refused.messages.find(test.says), std::string::npos) << refused.messages;
    EXPECT_EQ(refused.overpaid, 0);
    file["years"]["2016"]["trades"].erase("averaging");
    EXPECT_EQ(refused.tax, outcome(file, 2016).tax) << test.says;
  }
}

TEST(Averaging, LeavesNoOverpaymentBehindWhenTheTradeIsRemoved) {
  ProgramInPractice program;
  json file = farmer(2022, {60000, 10000}, {{2023, two_years()}});
  const auto shows_overpayment = [&] {
    EXPECT_TRUE(program.import({file.dump()}).is_done);
    const auto answer = program.run({"report", "tax-computation", "--client", "FARM01", "--year", "2023"});
    EXPECT_TRUE(answer.is_done) << answer.messages;
    return answer.printed.find("8,514.90") != std::string::npos;
  };
  EXPECT_TRUE(shows_overpayment());
  file["client"]["trades"] = {{"name", "Farm"}, {"removed", true}};
  file["years"] = json::object();
  EXPECT_FALSE(shows_overpayment());
}

TEST(Averaging, IsClaimedOrEnteredButNotBoth) {
  const auto answer = ProgramInPractice().import(
      {farmer(2023, {1}, {{2023, {{"averaging", "two_years"}, {"averaging_adjustment", 5}}}}).dump()});
  EXPECT_NE(answer.messages.find("can't have both"), std::string::npos) << answer.messages;
}

class AveragingInHost : public testing::Test {
 protected:
  void import(const json& file) {
    import_client_text(file.dump());
    host_.selection.first_reference = "FARM01";
  }
  auto runs() const { return std::ranges::count(host_.screen.steps, "100 Done"); }
  static Record entered_for(int year) { return trades_of(current_client().int_ref()).front().entered_for(year); }

  TestHost host_{2022};
  const std::vector<int> profits_{20000, 40000, 20000, 40000, 20000};
};

TEST_F(AveragingInHost, RunsOnlyTheYearsOfThisYearsClaimAgain) {
  host_.in_session([&] {
    import(farmer(2018, profits_, {}));
    ASSERT_EQ(host_.compute("FARM01"), 1);
    EXPECT_EQ(runs(), 5);

    import(farmer(2018, profits_, {{2019, two_years()}, {2020, two_years()}, {2021, two_years()}, {
                                     2022,
                                     two_years()
                                   }}));
    ASSERT_EQ(host_.compute("FARM01"), 1);
    EXPECT_EQ(runs(), 5 + 7);
    EXPECT_EQ(current_client().tax_year, 2022);
    EXPECT_EQ(current_client().run_kind, kReportWindow);
    EXPECT_EQ(entered_for(2022).amount(351), 6250);
    EXPECT_EQ(entered_for(2022).money(351).flags, 0x10);
    EXPECT_EQ(entered_for(2021).amount(351), -7500);
  });
}

TEST_F(AveragingInHost, HasNoFiguresWhenAnEarlierYearFails) {
  import(farmer(2021, {40000, 20000}, {{ 2022, two_years() }}));
  host_.in_session([&] {
    host_.while_waiting = [&] {
      if (current_client().run_kind == kWhatIfRun) exgen_error(0, "A record can't be read");
    };
    EXPECT_EQ(host_.compute("FARM01"), 0);
    EXPECT_EQ(current_client().tax_year, 2022);
    EXPECT_EQ(current_client().run_kind, kReportWindow);
    EXPECT_EQ(tax_data().result(Result::kTotalLiability), 0);
    host_.while_waiting = {};
    EXPECT_EQ(host_.compute("FARM01"), 1);
    EXPECT_NEAR(tax_data().IncomeTaxResults[IncomeTaxFigure::kEarlierYearsOverpaid], 2900, 0.001);
  });
}

TEST_F(AveragingInHost, WarnsOfAFinalReturnThatAveragesTheYear) {
  for (const bool averages : {false, true}) {
    import(farmer(2022, {500, 600}, averages ? std::map<int, json>{{ 2023, two_years() }} : std::map<int, json>()));
    host_.in_session([&] {
      PersonalTax::Data::ReturnDatesData dates;
      dates.SetFinalReturnELS(tax_year_end(2024));
      PersonalTax::Data::ReturnDatesDA({PMCO_INT_REF::kClient, host_selection().client_id}, 2023).Write(dates);
      ASSERT_EQ(host_.compute("FARM01"), 1);
      EXPECT_EQ(std::ranges::any_of(read_warnings(),
                                    [](const auto& warning) { return warning.text.starts_with("A final return has"); }),
                averages);
    });
  }
}

TEST_F(AveragingInHost, BlackBoxTriesClaimsAndStoresNone) {
  import(farmer(2018, profits_, {}));
  FarmersAveraging* box = FarmersAveragingBlackBoxFactory(&host_.control);
  ASSERT_TRUE(FarmersAveragingBlackBoxProcessInvolvements(box, true));
  const auto& calc = *FarmersAveragingBlackBoxGetCalc(box);
  const std::int32_t farm = calc.GetInvolvements().at(0).number;
  const auto overpaid = [&] {
    FarmersAveragingBlackBoxRefreshCalculation(box);
    return calc.GetTaxOverpayment();
  };
  FarmersAveragingBlackBoxSetCalcAveraging(box, farm + 1, true);
  EXPECT_EQ(overpaid(), 0);
  FarmersAveragingBlackBoxSetCalcAveraging(box, farm, true);
  EXPECT_NEAR(overpaid(), 10000 * 0.29, 0.001);
  FarmersAveragingBlackBoxSetPeriodLength(box, farm, 5);
  EXPECT_NEAR(overpaid(), 8000 * 0.29, 0.001);
  const auto runs_so_far = runs();
  FarmersAveragingBlackBoxSetLossCarriedBack(box, farm, 2021, 0);
  overpaid();
  EXPECT_EQ(runs(), runs_so_far);
  EXPECT_EQ(entered_for(2022).money(351).flags, 0);

  ASSERT_EQ(host_.compute("FARM01"), 1);
  EXPECT_FALSE(FarmersAveragingBlackBoxProcessInvolvements(box, false));
  EXPECT_EQ(FarmersAveragingBlackBoxCleanup(box, &host_.control), 0);
  EXPECT_EQ(host_.screen.messages, std::vector<std::string>());
}

}  // namespace
}  // namespace quay
