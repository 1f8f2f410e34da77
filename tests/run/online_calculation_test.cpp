#include "run/online_calculation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/environment.h"
#include "engine/output/form_year.h"
#include "records/fields/capital_gains.h"
#include "records/main_return.h"
#include "run/computation_run.h"
#include "run/online_switch.h"
#include "session/make_helper.h"
#include "store/trade_figures.h"
#include "tests/support/client_year.h"
#include "tests/support/program_run.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

using namespace Telemetry::TaxCalc;

// A service that is there, with every toggle on but those that a test names.
class OnlineService {
 public:
  OnlineService() {
    OnlineCalculation& service = online_calculation();
    service.is_connected = [this] { return connected; };
    service.is_enabled = [this](const std::string& toggle) {
      asked.push_back(toggle);
      return std::none_of(off.begin(), off.end(), [&](const std::string& name) { return toggle.ends_with(name); });
    };
    service.calculate = [this](const PMCO_INT_REF&, int) { return answer; };
    service.log = [this](std::string_view text) { log.emplace_back(text); };
  }
  ~OnlineService() { online_calculation() = {}; }

  bool connected = true;
  std::vector<std::string> off;
  std::optional<std::string> answer;
  std::vector<std::string> asked;  // toggles
  std::vector<std::string> log;
};

struct SwitchCase {
  const char* name;
  int tax_year;
  TriggerSourceId trigger;
  int run_kind;
  std::vector<std::int32_t> pages;  // fields of the main return that say which there are
  int averaging_years;
  std::vector<std::string> off;
  bool offline;
};

void average_profits_over(int years, int tax_year) {
  using namespace PersonalTax::Data;
  const PMCO_INT_REF client{PMCO_INT_REF::kClient, ClientYear::kClient};
  TradeData trade;
  trade.involved = client;
  trade.business_reference = {PMCO_INT_REF::kBusiness, 0};
  trade.business.kind = BusinessData::kSoleTrade;
  trade.kind = 2;
  trade.started = tax_year_start(tax_year);
  for (const int period : {7 - years, years}) {  // the trade that matters is the second
    SoleTradeTaxYearData year;
    year.set_AveragingAdjustment(mm_buffer(100, 0, period == years ? mm_buffer::kComputed : 0));
    year.set_Averaging_period(period);
    SoleTradeTaxYearDA(client, tax_year, InvolvementsDA(client).Write(trade).number).Write(year);
  }
}

TEST(IntelligentSwitch, ChoosesByCommandConnectionAndIncome) {
  constexpr std::int32_t kTrade = 30030, kForeign = 30060, kProperty = 30050;
  const SwitchCase cases[] = {
      {"black box", 2024, kBlackBox, kWhatIfRun, {}, 0, {}, true},
      {"another command", 2024, TriggerSourceId(2), kReportWindow, {}, 0, {}, true},
      {"return", 2024, kTaxReturn, kReportWindow, {}, 0, {}, true},
      {"what-if run", 2024, kTaxComputation, kWhatIfRun, {}, 0, {}, true},
      {"repayment claim", 2024, kRepaymentClaim, kReportWindow, {}, 0, {}, false},
      {"tax computation", 2024, kTaxComputation, kReportWindow, {}, 0, {}, false},
      {"averaging without a trade's pages", 2021, kTaxComputation, kReportWindow, {}, 5, {}, false},
      {"over five years", 2021, kTaxComputation, kReportWindow, {kTrade}, 5, {}, true},
      {"over two years", 2021, kTaxComputation, kReportWindow, {kTrade}, 2, {}, false},
      {"over two years, once", 2020, kTaxComputation, kReportWindow, {kTrade}, 2, {}, true},
      {"all off", 2024, kTaxComputation, kReportWindow, {}, 0, {"IsOnlineTaxCalcAvailable"}, true},
      {"a year off", 2022, kTaxComputation, kReportWindow, {}, 0, {"2022.MainTaxCalculationEnabled"}, true},
      {"an earlier year", 2021, kTaxComputation, kReportWindow, {}, 0, {"MainTaxCalculationEnabled"}, false},
      {"property off", 2024, kTaxComputation, kReportWindow, {kProperty}, 0, {"2024.IsLandAndPropertyEnabled"}, true},
      {"no property", 2024, kTaxComputation, kReportWindow, {kForeign}, 0, {"2024.IsLandAndPropertyEnabled"}, false},
  };
  for (const SwitchCase& test : cases) {
    SCOPED_TRACE(test.name);
    ClientYear year(test.tax_year);
    OnlineService service;
    service.off = test.off;
    Record& main_return = main_return_areas().main_return;
    for (const std::int32_t page : test.pages) {
      page == kTrade ? main_return.set_integer(page, 1) : main_return.set_yes(page, true);
    }
    if (test.averaging_years) average_profits_over(test.averaging_years, test.tax_year);
    current_client().run_kind = test.run_kind;
    EXPECT_EQ(IntelligentSwitch(current_client(), test.trigger, tax_data()).UseOfflineCalculation(), test.offline);
  }
}

TEST(IntelligentSwitch, AsksNoMoreThanItNeeds) {
  ClientYear year(2024);
  OnlineService service;
  Record& main_return = main_return_areas().main_return;
  main_return.set_integer(30030, 1);
  main_return.set_yes(30060, true);
  const auto decide = [] {
    return IntelligentSwitch(current_client(), kTaxComputation, tax_data()).UseOfflineCalculation();
  };

  service.off = {"IsSelfEmploymentEnabled"};
  EXPECT_TRUE(decide());
  EXPECT_EQ(service.asked.back(), "Tax-Individual.Computation.2024.IsSelfEmploymentEnabled");
  EXPECT_EQ(service.log,
            std::vector<std::string>{"Intelligent Switch - Falling back to Offline Tax Calculation due to "
                                     "Tax-Individual.Computation.2024.IsSelfEmploymentEnabled Feature Toggle"});

  service.connected = false;
  service.asked.clear();
  EXPECT_TRUE(decide());
  EXPECT_TRUE(service.asked.empty());
  EXPECT_EQ(service.log.back(),
            "Intelligent Switch - Falling back to Offline Tax Calculation due to Lack of Network Connection");
}

TEST(IntelligentSwitch, CountsForeignTaxOnGainsAsForeignPages) {
  ClientYear year(2024);
  OnlineService service;
  service.off = {"IsForeignIncomeEnabled"};
  tax_data().CapitalGainsSummaryCopy.set_money(gains_page::kForeignTaxCredit, 40);
  EXPECT_TRUE(IntelligentSwitch(current_client(), kTaxComputation, tax_data()).UseOfflineCalculation());
}

TEST(OnlineCalculation, ItsResultIsTaken) {
  TestHost host(2024);
  host.use_computation_file("tests/taxdata/computation_files/income_tax.xml");
  OnlineService service;
  service.answer =
      R"({"rates": {"basic": 20}, "calcOutput": {"studentLoan": 12, "niC2Amount": null, "extensions": {"totalITCGClass4due": 3486.5}}})";
  std::string saved;
  online_calculation().save_answer = [&](const std::string& answer, const PMCO_INT_REF&, int) { saved = answer; };
  host.in_session([&] {
    EXPECT_EQ(host.compute(), 1);
    EXPECT_EQ(saved, service.answer);
    EXPECT_EQ(tax_data().result(Result::kTotalLiability), 3486.5);
    EXPECT_EQ(tax_data().OnlineRates->at("basic"), 20);
    EXPECT_EQ(VOX_Get_OfflineCalc_Status(), 0);
    EXPECT_TRUE(ComputedBoxValues().empty());
  });
}

TEST(OnlineCalculation, IsNotForReturnsNorAdjustedProfits) {
  TestHost host(2024);
  host.use_computation_file("tests/taxdata/computation_files/income_tax.xml");
  host.put(24, 1, 0, {{950, "Loan to a friend"}});
  host.put(25, 1, 1, {{1000, 20'000.0}});
  OnlineService service;
  service.answer = R"({"calcOutput": {"extensions": {"totalITCGClass4due": 3486.5}}})";
  host.in_session([&] {
    const std::pair<TriggerSourceId, double> commands[] = {
        {kTaxComputation, 3486.5}, {kTaxReturn, 286}, {kWorkingSheets, 286}, {kTaxComputation, 3486.5}};
    SetFacsformYear(2024);
    for (const auto& [trigger, tax] : commands) {
      EXPECT_EQ(MakeHelper(&host.session, nullptr, "BAKER01", 2024, kReportWindow, trigger), 1);
      EXPECT_EQ(tax_data().result(Result::kTotalLiability), tax) << "as if it were the session's first";
    }
    EXPECT_EQ(std::ranges::count(host.screen.steps, "80 Calculating tax"), 3) << "both returns share a run";

    const PersonalTax::Adjustments trial;
    EXPECT_EQ(MakeHelper2(&host.session, nullptr, "BAKER01", 2024, kReportWindow, &trial, kTaxComputation), 1);
    EXPECT_EQ(tax_data().result(Result::kTotalLiability), 286);
  });
}

TEST(OnlineCalculation, IsForTheTaxComputationAlone) {
  OnlineService service;
  std::vector<int> years;
  online_calculation().calculate = [&](const PMCO_INT_REF&, int tax_year) {
    years.push_back(tax_year);
    return R"({"calcOutput": {"extensions": {"totalITCGClass4due": 3486.5}}})";
  };
  ProgramInPractice program;
  const auto imported = program.import({R"({"client": {"reference": "A", "surname": "Ames", "utr": "1234567895"},
      "years": {"2024": {"uk_properties": {"address": "1 Quay", "rent": 9000, "expenses": {
                             "kind": "residential_finance_costs", "amount": 12000}}},
                "2025": {"state_pension": {"amount": 32570}}}})"});
  ASSERT_TRUE(imported.is_done) << imported.messages;
  for (const char* report : {"tax-computation", "tax-return", "electronic-return", "all-computations"}) {
    const auto answer = program.run({"report", report, "--client", "A", "--year", "2025"});
    EXPECT_TRUE(answer.is_done) << answer.messages;
  }
  EXPECT_EQ(years, std::vector<int>{2025}) << "what 2024 leaves is the practice's own computation";
}

TEST(OnlineCalculation, AnUnusableAnswerFallsBackToTheRules) {
  const std::optional<std::string> answers[] = {
      std::nullopt,           "",   "no JSON", R"({"rates": {"basic": 20}})", R"({"calcOutput": {}})",
      R"({"calcOutput": 7})", "[1]"};
  for (const auto& answer : answers) {
    SCOPED_TRACE(answer.value_or("a failure"));
    TestHost host(2024);
    host.use_computation_file("tests/taxdata/computation_files/income_tax.xml");
    host.put(24, 1, 0, {{950, "Loan to a friend"}});
    host.put(25, 1, 1, {{1000, 20'000.0}});
    OnlineService service;
    service.answer = answer;
    host.in_session([&] {
      EXPECT_EQ(host.compute(), 1);
      EXPECT_EQ(tax_data().result(Result::kTotalLiability), 286);
      EXPECT_TRUE(tax_data().OnlineRates->is_null());
      EXPECT_EQ(VOX_Get_OfflineCalc_Status(), 1);
    });
    EXPECT_EQ(service.log.size(), answer ? 2u : 1u);
  }
}

}  // namespace
}  // namespace quay
