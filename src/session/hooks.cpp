#include "session/hooks.h"

namespace quay {

SessionHooks& session_hooks() {
  static SessionHooks hooks;
  return hooks;
}

}  // namespace quay
