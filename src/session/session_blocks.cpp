#include "session/session_blocks.h"

#include <algorithm>
#include <vector>

#include "records/practice_files.h"

namespace quay {
namespace {

std::vector<SessionInUse*> sessions;  // the last one's blocks are in use

}  // namespace

SessionGlobals& session_globals() {
  static SessionGlobals globals;
  return globals;
}

SessionInUse::SessionInUse(const sess_data* session, const TK_CONF* configuration)
    : before_{session_globals(), config_read(), current_client()},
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
  const auto& before = before_.configuration;
  if (!before || !is_same_practice(before->data_directory, configuration_->data_directory)) {
    current_client() = before_.client;
  }
  set_configuration(before);
}

}  // namespace quay
