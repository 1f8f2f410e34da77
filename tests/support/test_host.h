#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "module/module.h"
#include "platform/screen/screen.h"
#include "tests/support/practice.h"

namespace quay {

// A host with a practice, a client and a frame window, for tests that go through the module's entries:
//
//   TestHost host(2025);                       // BAKER01 is selected
//   host.put(32, 1, 0, {{1301, "Northern"}});  // in the client's year
//   host.in_session([&] { host.command(3002); });
//   EXPECT_EQ(host.screen.messages, ...);
class TestHost : public HostWindow {
 public:
  explicit TestHost(int tax_year);
  ~TestHost();

  static constexpr std::int32_t kClient = 7;
  void put(int type, std::int32_t a, std::int32_t b, FieldValues values);
  // The rules of the client's year, in place of the program's own.
  void use_computation_file(const std::filesystem::path& file);

  // Inside a report window. Afterwards the session is over.
  void in_session(const std::function<void()>& work);
  // As a report command does. Of the selected client, or of another.
  int compute(std::string_view client_reference = "");
  void command(int id) { send(kCommandMessage, static_cast<std::uint32_t>(id)); }

  Practice practice;
  RecordingScreen screen;
  sess_data session{12345};
  HostSelectionBlock selection;
  ttdllctl control;

  std::deque<HostEvent> events;          // what the event loop meets; then it is closed
  std::vector<std::uint32_t> passed_on;  // messages that reached the host's own procedure
  std::map<int, bool> menu;              // commands that were enabled or not
  std::function<void()> while_waiting;   // in the middle of a run

  void enable_command(int command, bool enabled) override { menu[command] = enabled; }
  HostEvent next_event() override;
  void handle_waiting_events() override {
    if (while_waiting) while_waiting();
  }
  void pass_on_key() override { passed_on.push_back(HostEvent::kKey); }

 private:
  HostWindowInUse in_use_;
  std::function<void()> work_;
};

}  // namespace quay
