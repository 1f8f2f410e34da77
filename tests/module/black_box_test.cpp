#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

#include "engine/client/current_client.h"
#include "module/averaging_black_box.h"
#include "platform/errors/errors.h"
#include "platform/settings/settings.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "records/practice_files.h"
#include "reports/data_mining.h"
#include "session/environment.h"
#include "session/hooks.h"
#include "session/make_helper.h"
#include "session/report_options.h"
#include "taxdata/tax_data.h"
#include "tests/support/clients.h"
#include "tests/support/printed_reports.h"
#include "tests/support/process.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

constexpr const char* kIncomeTaxRules = "tests/taxdata/computation_files/income_tax.xml";

std::size_t runs(const TestHost& host) {
  return static_cast<std::size_t>(std::count(host.screen.steps.begin(), host.screen.steps.end(), "100 Done"));
}

TEST(BlackBox, ComputesTheSelectedClientAsOftenAsAsked) {
  TestHost host(2024);
  host.use_computation_file(kIncomeTaxRules);
  host.put(24, 1, 0, {{950, "Loan to a friend"}});
  host.put(25, 1, 1, {{1000, 20'000.0}});
  PersonalTaxCalcBlackBox* box = PersonalTaxCalcBlackBoxFactory(&host.control);
  EXPECT_EQ(PersonalTaxCalcRunComputation(box, false), 0);
  EXPECT_EQ(tax_data().result(Result::kTotalLiability), 286);
  EXPECT_EQ(current_client().run_kind, kReportWindow);
  PersonalTaxCalcRunComputation(box, false);
  EXPECT_EQ(runs(host), 1u);
  PersonalTaxCalcRunComputation(box, true);
  EXPECT_EQ(runs(host), 2u);
  EXPECT_EQ(PersonalTaxCalcBlackBoxCleanup(box, &host.control), 0);
  EXPECT_EQ(vox_env, nullptr);
}

TEST(BlackBox, ComputesNothingWithoutAClient) {
  TestHost host(2024);
  host.selection = {};
  PersonalTaxCalcBlackBox* box = PersonalTaxCalcBlackBoxFactory(&host.control);
  EXPECT_EQ(PersonalTaxCalcRunComputation(box, true), 0);
  PersonalTaxCalcBlackBoxCleanup(box, &host.control);
  EXPECT_EQ(runs(host), 0u);
  EXPECT_EQ(host.screen.messages, std::vector<std::string>());
}

TEST(BlackBox, LeavesNoFiguresOfTheClientBefore) {
  const struct {
    const char* name;
    void (*change)(TestHost& host);
  } cases[] = {
      {"no client is selected", [](TestHost& host) { host.selection = {}; }},
      {"no such client", [](TestHost& host) { host.selection.first_reference = "NOBODY"; }},
      {"the year isn't there", [](TestHost& host) { host.selection.tax_year = 2020; }},
      {"the run fails", [](TestHost& host) { host.while_waiting = [] { throw std::runtime_error("a step failed"); }; }},
      {"it fails before the run",
       [](TestHost&) {
         suite().refresh_linked_records = [](std::int32_t, int) -> bool { throw std::runtime_error("no network"); };
       }},
  };
  for (const auto& [name, change] : cases) {
    SCOPED_TRACE(name);
    TestHost host(2024);
    const PrintedReports reports;
    host.use_computation_file(kIncomeTaxRules);
    host.put(24, 1, 0, {{950, "Loan to a friend"}});
    host.put(25, 1, 1, {{1000, 20'000.0}});
    const HostSelectionBlock selected = host.selection;
    host.in_session([&] {
      host.command(3002);
      const std::string bill = reports.contents();
      EXPECT_EQ(tax_data().result(Result::kTotalLiability), 286);
      PersonalTaxCalcBlackBox* box = PersonalTaxCalcBlackBoxFactory(&host.control);
      {
        const ReportedErrors errors;
        change(host);
        TTVOXCurChange(&host.control);
        PersonalTaxCalcRunComputation(box, host.while_waiting != nullptr);
      }
      EXPECT_EQ(tax_data().result(Result::kTotalLiability), 0);
      PersonalTaxCalcBlackBoxCleanup(box, &host.control);

      suite() = {};
      host.while_waiting = nullptr;
      host.selection = selected;
      TTVOXCurChange(&host.control);
      host.command(3002);
      EXPECT_EQ(reports.contents(), bill);
    });
  }
}

// The loss of 2024 takes a run of that year too, and so does averaging, which hands nothing over.
TEST(OtherModules, AreHandedTheFiguresOfTheYearAskedForOnce) {
  static std::vector<int> years;
  TestHost host(2025);
  import_client_text(R"({"client": {"reference": "T1", "surname": "Trader", "trades": {"name": "Shop", "accounts": [
      {"from": "2023-04-06", "until": "2024-04-05", "profit": -5000},
      {"from": "2024-04-06", "until": "2025-04-05", "profit": 20000}]}}, "years": {"2024": {}, "2025": {}}})");
  TaxData::SetTaxDataCallback([](TaxData&) { years.push_back(current_client().tax_year); });
  host.in_session([&] { EXPECT_EQ(host.compute("T1"), 1); });
  EXPECT_EQ(runs(host), 2u);
  EXPECT_EQ(years, std::vector{2025});

  host.selection = {"T1", "", 2025, 1};
  FarmersAveraging* averaging = FarmersAveragingBlackBoxFactory(&host.control);
  EXPECT_TRUE(FarmersAveragingBlackBoxProcessInvolvements(averaging, true));
  host.selection.tax_year = 2024;
  TTVOXCurChange(&host.control);
  PersonalTaxCalcBlackBox* box = PersonalTaxCalcBlackBoxFactory(&host.control);
  PersonalTaxCalcRunComputation(box, false);
  PersonalTaxCalcBlackBoxCleanup(box, &host.control);
  FarmersAveragingBlackBoxCleanup(averaging, &host.control);
  TaxData::SetTaxDataCallback(nullptr);
  EXPECT_EQ(years, (std::vector{2025, 2024}));
}

class PrintThatChangesALaterOne : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(HostWantsToHearOfIt, PrintThatChangesALaterOne, testing::Bool());

// The trade began in 2025, so only that year has workings of one.
TEST_P(PrintThatChangesALaterOne, IsAllThatOtherModulesHearOf) {
  static std::vector<int> years;
  years.clear();
  std::vector<int> in_use;
  TestHost host(2025);
  const PrintedReports reports;
  session_hooks().choose_report_options = [](std::string_view, ReportOptions& options) {
    options.status = ReportOptions::kFinal;
    return true;
  };
  import_client_text(R"({"client": {"reference": "T1", "surname": "Trader", "trades": {"name": "Shop",
      "started": "2024-04-06", "accounts": [{"from": "2024-04-06", "until": "2025-04-05", "profit": 20000}]}},
      "years": {"2024": {"uk_dividends": {"payer": "Quay plc", "amount": 40000}}, "2025": {}}})");
  const auto print = [&](int tax_year) {
    host.selection = {"T1", "", tax_year, 1};
    TTVOXCurChange(&host.control);
    host.command(3002);
  };
  const std::filesystem::path files = config_read().value().system_directory;
  host.in_session([&] {
    print(2025);
    std::filesystem::remove(files / "diag.vox");
    TaxData::SetTaxDataCallback([](TaxData&) { years.push_back(current_client().tax_year); });
    suite().mark_client_in_use = [&](std::int32_t, std::int32_t tax_year) { in_use.push_back(tax_year); };
    session_hooks().names_changed_prints = GetParam();
    print(2024);
    EXPECT_EQ(host.screen.warnings.back().starts_with("Since 2025 was printed"), GetParam());
    EXPECT_EQ(years, std::vector{2024});
    EXPECT_EQ(std::ranges::count(in_use, 2025), 0);
    EXPECT_NE(file_contents(files / "compfigs.txt").find("total income\t\t\t\t40000"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists(files / "diag.vox"));
    if (!GetParam()) {
      EXPECT_EQ(current_client().tax_year, 2024);
      EXPECT_EQ(tax_data().result(Result::kTotalIncomeOfAllSources), 40'000);
    }
    print(2025);
    EXPECT_EQ(years, (std::vector{2024, 2025}));
  });
  TaxData::SetTaxDataCallback(nullptr);
  suite() = {};
  session_hooks().choose_report_options = nullptr;
  session_hooks().names_changed_prints = false;
}

TEST(OtherModules, AreRefusedWhileARunIsUnderWay) {
  TestHost host(2024);
  host.use_computation_file(kIncomeTaxRules);
  host.put(24, 1, 0, {{950, "Loan to a friend"}});
  host.put(25, 1, 1, {{1000, 20'000.0}});
  TestClient other;
  other.reference = "OTHER";
  other.record.id = 8;
  other.store();
  for (const std::int32_t client : {TestHost::kClient, 8}) EXPECT_EQ(note_client_year(client, 2024), status::Ok);
  const auto call_them_all = [&] {
    host.selection = {"OTHER", "", 2024, 1};
    TTVOXCurChange(&host.control);
    EXPECT_EQ(PersonalTaxCalcBlackBoxFactory(&host.control), nullptr);
    EXPECT_EQ(FarmersAveragingBlackBoxFactory(&host.control), nullptr);
    EXPECT_EQ(pt_init_data_mining(), 0);
    EXPECT_EQ(pt_set_data_mining_year(8, 2024), 0);
    mm_buffer total = 5;
    EXPECT_EQ(VoxGetTotalTax_Fig_18_3(&total, &host.session, nullptr, 9, "OTHER", 2024)->amount, 0);
    Init_VOX(&host.session, nullptr, 9);
    EXPECT_EQ(Do_VOX_Helpers("OTHER", 2024), 0);
    Free_VOX();
  };
  host.while_waiting = call_them_all;
  mm_buffer total;
  EXPECT_EQ(VoxGetTotalTax_Fig_18_3(&total, &host.session, nullptr, 9, "BAKER01", 2024)->amount, 286);
  host.in_session([&] {
    EXPECT_EQ(host.compute("BAKER01"), 1);
    EXPECT_EQ(current_client().client_id, TestHost::kClient);
    EXPECT_EQ(tax_data().result(Result::kTotalLiability), 286);
  });

  // One that has begun before may go on when the run is done.
  host.while_waiting = nullptr;
  ASSERT_EQ(pt_init_data_mining(), 1);
  host.while_waiting = [] { EXPECT_EQ(pt_set_data_mining_year(8, 2024), 0); };
  EXPECT_EQ(pt_set_data_mining_year(TestHost::kClient, 2024), 1);
  EXPECT_EQ(current_client().client_id, TestHost::kClient);
  EXPECT_EQ(pt_free_data_mining(), 1);
}

TEST(OtherModules, MayWaitForAProcessThatWrites) {
  TestHost host(2025);
  import_client_text(R"({"client": {"reference": "REED01", "surname": "Reed"},
                         "years": {"2025": {"state_pension": {"amount": 22570}}}})");
  host.selection.first_reference = "REED01";
  const PrintedReports reports;
  static int waited = 0;
  static constexpr auto wait = [](std::int32_t, std::int32_t) {
    ++waited;
    const auto write = [] { return next_sequence_number(practice_directory(), 99) > 0 ? 0 : 1; };
    EXPECT_EQ(exit_status(start_process(write)), 0) << waited;
    return false;
  };
  struct : RecordingScreen {
    void status(std::string_view) override { wait(0, 0); }  // as on a terminal that is stopped
  } screen;
  const ScreenInUse in_use(screen);
  suite().refresh_linked_records = suite().ensure_taxpayer_status = wait;
  suite().mark_client_in_use = wait;
  host.in_session([&] { host.command(3002); });
  suite() = {};
  EXPECT_GE(waited, 7);
}

TEST(OtherModules, AreRefusedWhileOneTakesTheFigures) {
  static TestHost* current_host;
  static std::vector<int> answers;
  answers.clear();
  TestHost host(2025);
  current_host = &host;
  for (const auto& [reference, pension] : {std::pair("REED01", 22'570), {"OTHER", 32'570}}) {
    import_client_text(strprintf(R"({"client": {"reference": "%s", "surname": "Reed"},
        "years": {"2025": {"state_pension": {"amount": %d}}}})",
                                 reference, pension));
  }
  TaxData::SetTaxDataCallback([](TaxData&) {
    for (const char* reference : {"OTHER", "REED01"}) {
      answers.push_back(
          MakeHelper(&current_host->session, nullptr, reference, 2025, kWhatIfRun, Telemetry::TaxCalc::kBlackBox));
      Init_VOX(&current_host->session, nullptr, 9);
      answers.push_back(Do_VOX_Helpers(reference, 2025));
      Free_VOX();
    }
    throw std::runtime_error("the other module's own trouble");
  });
  const ReportedErrors errors;
  EXPECT_EQ(MakeHelper(&host.session, nullptr, "REED01", 2025, kWhatIfRun, Telemetry::TaxCalc::kBlackBox), 0);
  EXPECT_EQ(answers, std::vector<int>(4));
  EXPECT_EQ(tax_data().result(Result::kTotalLiability), 2000);
  TaxData::SetTaxDataCallback(nullptr);
  EXPECT_EQ(MakeHelper(&host.session, nullptr, "OTHER", 2025, kWhatIfRun, Telemetry::TaxCalc::kBlackBox), 1);
  EXPECT_EQ(tax_data().result(Result::kTotalLiability), 4000);
}

TEST(OtherModules, LeaveAReportAloneWhileItsUserIsAsked) {
  static constexpr auto retired = [](const char* reference, int pension) {
    return strprintf(R"({"client": {"reference": "%s", "surname": "Reed", "utr": "1234567895"},
                         "years": {"2024": {"uk_properties": {"address": "1 Quay", "expenses": {"kind": "repairs", "amount": 9000}}},
                                   "2025": {"state_pension": {"amount": %d}}}})",
                     reference, pension);
  };
  static constexpr auto average = [](TestHost& host) {
    FarmersAveraging* box = FarmersAveragingBlackBoxFactory(&host.control);
    EXPECT_TRUE(FarmersAveragingBlackBoxProcessInvolvements(box, true));
    FarmersAveragingBlackBoxCleanup(box, &host.control);
  };
  const struct {
    const char* name;
    void (*call)(TestHost& host);
  } calls[] = {
      {"none", [](TestHost&) {}},
      {"another client's total tax",
       [](TestHost& host) {
         mm_buffer total;
         EXPECT_EQ(VoxGetTotalTax_Fig_18_3(&total, &host.session, nullptr, 9, "OTHER", 2025)->amount, 5486);
       }},
      {"a client without that year",
       [](TestHost& host) {
         MakeHelper(&host.session, nullptr, "OTHER", 2020, kWhatIfRun, Telemetry::TaxCalc::kBlackBox);
       }},
      {"earlier years for averaging", average},
      {"the same after an import",
       [](TestHost& host) {
         import_client_text(retired("REED01", 22'570));
         average(host);
       }},
      {"a black box without a client",
       [](TestHost& host) {
         host.selection = {};
         TTVOXCurChange(&host.control);
         PersonalTaxCalcBlackBox* box = PersonalTaxCalcBlackBoxFactory(&host.control);
         PersonalTaxCalcRunComputation(box, true);
         PersonalTaxCalcBlackBoxCleanup(box, &host.control);
       }},
      {"another client's report",
       [](TestHost& host) {
         host.selection.first_reference = "OTHER";
         TTVOXCurChange(&host.control);
         host.command(3021);
       }},
  };
  for (const int command : {3000, 3001, 3002}) {
    std::string undisturbed;
    for (const auto& [name, call] : calls) {
      SCOPED_TRACE(strprintf("%s during %d", name, command));
      TestHost host(2025);
      import_client_text(retired("REED01", 22'570));
      import_client_text(retired("OTHER", 40'000));
      host.selection.first_reference = "REED01";
      const PrintedReports reports;
      const auto choose = report_hooks().choose_output;
      bool is_asked = false;
      report_hooks().choose_output = [&](const ReportBlock& report, std::string_view file) {
        if (!std::exchange(is_asked, true)) call(host);
        return choose(report, file);
      };
      host.in_session([&] { host.command(command); });
      report_hooks().choose_output = choose;
      if (undisturbed.empty()) undisturbed = reports.contents();
      EXPECT_TRUE(is_asked);
      EXPECT_EQ(reports.contents(), undisturbed);
    }
  }
}

}  // namespace
}  // namespace quay
