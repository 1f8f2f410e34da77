#include "session/session_blocks.h"

#include <algorithm>
#include <vector>

#include "engine/client/current_client.h"

namespace quay {
namespace {

std::vector<SessionInUse*> sessions;  // the last one's blocks are in use

// However it is written.
bool is_same_practice(const std::optional<TK_CONF>& one, const std::optional<TK_CONF>& other) {
  std::error_code ignored;
  return one && other && std::filesystem::equivalent(one->data_directory, other->data_directory, ignored);
}

}  // namespace

SessionGlobals& session_globals() {
  static SessionGlobals globals;
  return globals;
}

SessionInUse::SessionInUse(const sess_data* session, const TK_CONF* configuration)
    : before_{session_globals(), config_read()},
      configuration_(configuration ? *configuration : before_.configuration) {
  sessions.push_back(this);
  session_globals().session = session;
  set_configuration(configuration_);
}

SessionInUse::~SessionInUse() {
  const auto opened_since = sessions.erase(std::ranges::find(sessions, this));
  if (opened_since != sessions.end()) {
    (*opened_since)->before_ = before_;
    return;
  }
  session_globals() = before_.globals;
  if (config_read() != configuration_) return;  // the host has chosen another practice
  if (!is_same_practice(configuration_, before_.configuration)) current_client() = {};
  set_configuration(before_.configuration);
}

}  // namespace quay
