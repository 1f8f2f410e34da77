#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "platform/errors/errors.h"
#include "platform/settings/settings.h"
#include "records/session_files.h"
#include "session/environment.h"
#include "tests/support/printed_reports.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

bool has_session_files(const std::filesystem::path& directory) {
  return record_file_exists(directory, "ROTA2345.ttl");
}

TEST(Session, LastsFromTheFirstEntryToTheLastExit) {
  TestHost host(2024);
  VOXDllEntry(&host.control);
  EXPECT_TRUE(has_session_files(host.practice.directory()));
  EXPECT_TRUE(return_data_is_open());
  EXPECT_EQ(VOXDllEntry(&host.control), 2);
  EXPECT_EQ(VOXDllExit(&host.control), 1);
  EXPECT_TRUE(return_data_is_open());
  EXPECT_EQ(VOXDllExit(&host.control), 0);

  EXPECT_FALSE(has_session_files(host.practice.directory()));
  const std::string history = file_contents(host.practice.directory() / "voxr.htm");
  EXPECT_NE(history.find("KELP1005.TTL, Count = 0"), std::string::npos);
  EXPECT_EQ(vox_env, nullptr);
  EXPECT_EQ(VOXDllExit(&host.control), 0);  // one too many
}

TEST(Session, NeedsAConfiguration) {
  TestHost host(2024);
  const auto configuration = config_read();
  set_configuration(std::nullopt);
  const ReportedErrors errors;
  EXPECT_EQ(VOXDllEntry(&host.control), -1);
  EXPECT_EQ(TTVOXWinMain(&host.control), 0);
  EXPECT_EQ(PersonalTaxCalcBlackBoxFactory(&host.control), nullptr);
  EXPECT_EQ(errors.all().size(), 3u);
  set_configuration(configuration);
  EXPECT_EQ(host.screen.messages.at(0), "Failure to read configuration file");
}

TEST(Session, IsOverWhenTheHostFailsAtItsBeginning) {
  TestHost host(2024);
  host.control.selection_taken = [](const ttdllctl&) -> int { throw std::runtime_error("the host's own trouble"); };
  const ReportedErrors errors;
  EXPECT_EQ(VOXDllEntry(&host.control), -1);
  EXPECT_EQ(errors.all().at(0).text, "the host's own trouble");
  EXPECT_EQ(vox_env, nullptr);
  EXPECT_FALSE(has_session_files(host.practice.directory()));
}

TEST(Session, BearsAChangeToNoSelection) {
  TestHost host(2024);
  host.in_session([&] {
    host.control.selection = nullptr;
    TTVOXCurChange(&host.control);
    EXPECT_FALSE(host_selection().client_selected);
  });
}

TEST(Session, SelectionIsTakenOver) {
  struct Case {
    HostSelectionBlock selected;
    HostSelection taken;
  };
  const Case cases[] = {
      {{"BAKER01", "OTHER", 2024, 1}, {"BAKER01   ", TestHost::kClient, 2024, true, true}},
      {{"OTHER", "BAKER01", 2024, 2}, {"BAKER01   ", TestHost::kClient, 2024, true, true}},
      {{"ABC", "", 0, 1}, {"ABC       ", -1, 0, true, false}},
      {{"ABCDEFGHIJKL", "", 2024, 1}, {"ABCDEFGHIJ", -1, 2024, true, true}},
      {{"   ", "BAKER01", 2024, 1}, {}},
  };
  TestHost host(2024);
  for (const auto& [selected, expected] : cases) {
    SCOPED_TRACE(selected.first_reference);
    host.selection = selected;
    VOXDllEntry(&host.control);
    const HostSelection taken = host_selection();
    EXPECT_EQ(taken.client_reference, expected.client_reference);
    EXPECT_EQ(taken.client_id, expected.client_id);
    EXPECT_EQ(taken.tax_year, expected.tax_year);
    EXPECT_EQ(taken.client_selected, expected.client_selected);
    EXPECT_EQ(taken.year_selected, expected.year_selected);
    VOXDllExit(&host.control);
  }
}

TEST(Session, FollowsTheHostsSelection) {
  TestHost host(2024);
  host.selection.tax_year = 1999;
  EXPECT_EQ(TTVOXCurChange(&host.control), 0);  // without a session
  EXPECT_TRUE(host.menu.empty());
  VOXDllEntry(&host.control);
  TTVOXCurChange(&host.control);
  EXPECT_EQ(host.menu, (std::map<int, bool>{{3005, true}, {3006, true}}));
  host.selection = {"", "", 2000, 1};
  TTVOXCurChange(&host.control);
  EXPECT_EQ(host.menu, (std::map<int, bool>{{3005, false}, {3006, false}}));
  EXPECT_FALSE(host_selection().client_selected);
  VOXDllExit(&host.control);
}

HostEvent stop_request(int reason, std::uint32_t data) {
  return {HostEvent::kStopRequest, reason, data};
}

TEST(ReportWindow, EndsWhenTheHostSaysSo) {
  struct Case {
    std::deque<HostEvent> events;
    int answer;
    std::size_t refusals;
  };
  const Case cases[] = {
      {{{HostEvent::kQuit}}, 0, 0},
      {{stop_request(4, 0x00070001)}, 7, 0},
      {{{HostEvent::kHandled}, stop_request(4, 1), stop_request(3, 3005), stop_request(4, 0x00020001)}, 2, 2},
      {{stop_request(0, 0), stop_request(4, 0x00030002)}, 0, 1},
  };
  for (const Case& test : cases) {
    TestHost host(2024);
    host.events = test.events;
    EXPECT_EQ(TTVOXWinMain(&host.control), test.answer);
    const auto refusals =
        std::count(host.passed_on.begin(), host.passed_on.end(), RegisterWindowMessage("VOX_STOPPROC"));
    EXPECT_EQ(static_cast<std::size_t>(refusals), test.refusals);
    host.passed_on.clear();
    host.send(1024);
    EXPECT_EQ(host.passed_on.size(), 1u) << "the host has its window back";
  }
}

int selections_taken = 0;

TEST(ReportWindow, TakesOverASelectionThatChanges) {
  TestHost host(2024);
  selections_taken = 0;
  host.control.selection_taken = [](const ttdllctl&) { return ++selections_taken; };
  host.events = {stop_request(3, 3010), stop_request(3, 3000), stop_request(3, 3005)};
  TTVOXWinMain(&host.control);
  EXPECT_EQ(selections_taken, 3);  // the first at the beginning
}

TEST(ReportWindow, LeavesNothingOpenWhenItsLoopFails) {
  TestHost host(2024);
  const ReportedErrors errors;
  EXPECT_THROW(host.in_session([] { throw std::runtime_error("the host's own trouble"); }), std::runtime_error);
  EXPECT_EQ(errors.all().at(0).text, "the host's own trouble");
  EXPECT_EQ(vox_env, nullptr);
  EXPECT_FALSE(has_session_files(host.practice.directory()));
  host.passed_on.clear();
  host.send(1024);
  EXPECT_EQ(host.passed_on.size(), 1u);
}

}  // namespace
}  // namespace quay
