#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>

#include "engine/client/current_client.h"
#include "engine/remembered_values.h"

namespace quay {

// Below the client's name on each page of a report.
struct PageHeading {
  std::function<void(bool first_page)> print;
  bool is_first = false;
};

// Everything that the engine keeps from call to call, but for open files.
struct EngineState {
  CurrentClientContext client;
  HostSelection selection;
  int form_year = 0;
  int pages_added = 0;  // to printed returns, as continuation sheets
  bool warnings_on = true;
  bool has_mined_data = false;  // from then on every tax computation has its payments
  REMEMBER_STUFF<mm_buffer> remembered;
  std::map<int, double> test_data;
  PageHeading page_heading;
  std::string last_header;  // of a section
  void (*sheet_heading)() = nullptr;
  std::set<std::string> settings_refused;  // what the user was told of them
};

EngineState& engine_state();

}  // namespace quay
