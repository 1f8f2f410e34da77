#pragma once

#include <cstdint>
#include <functional>

namespace quay {

// Somebody else may import a client again at any moment, and figures of two versions of the client must never meet.

// Does the work, and starts it again when require_one_state() breaks it off because the client has changed. False when
// it was broken off for good, by an error that was reported.
bool from_one_state(std::int32_t client_id, const std::function<void()>& work);
// The same for the current client, who is opened anew for each further attempt. Answers whether there are figures.
bool compute_from_one_state(const std::function<bool()>& compute);

// For the moment when the work has read everything and shown nothing. Throws, to the innermost from_one_state(), when
// the client has changed or an error was reported since the work began. Outside of such work it does nothing.
void require_one_state();

}  // namespace quay
