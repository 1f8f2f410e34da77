#pragma once

#include <cstdint>
#include <string>

#include "engine/client/current_client.h"
#include "platform/host/host_window.h"
#include "platform/settings/settings.h"

namespace quay {

// What the host hands to this module, and to the other modules of the suite.

struct sess_data {
  std::uint16_t number = 0;  // tells the suite's sessions apart
};

struct HostSelectionBlock {
  std::string first_reference;  // up to 10 bytes; blank when no client is selected
  std::string second_reference;
  std::int32_t tax_year = 0;          // 0: none
  std::int32_t reference_in_use = 1;  // 1: the first one
};

struct ttdllctl {
  sess_data* session = nullptr;
  HostSelectionBlock* selection = nullptr;
  WindowProcedure frame_procedure;                    // the host's own, of its frame window
  int (*selection_taken)(const ttdllctl&) = nullptr;  // called whenever this module has taken over the selection
};

// The blocks of the session that is worked in. The configuration is the one of config_read().
struct SessionGlobals {
  const sess_data* session = nullptr;
  const ttdllctl* control = nullptr;
};
SessionGlobals& session_globals();

// Works in another session and practice while it lives, and leaves the outer one's as they were. A session that was
// opened since stays, and leaves them so in its turn. No client of a practice stays the current one in another.
class SessionInUse {
 public:
  SessionInUse(const sess_data* session, const TK_CONF* configuration);
  ~SessionInUse();
  SessionInUse(const SessionInUse&) = delete;
  SessionInUse& operator=(const SessionInUse&) = delete;

 private:
  struct Blocks {
    SessionGlobals globals;
    std::optional<TK_CONF> configuration;
    CurrentClientContext client;
  };
  Blocks before_;
  std::optional<TK_CONF> configuration_;
};

}  // namespace quay
