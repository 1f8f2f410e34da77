#pragma once

#include <functional>

namespace quay {

// What the preparation steps need of rooms above. module/wiring.cpp fills them.
struct PrepareHooks {
  // Writes the notes of the printed main return that come from the client's details and not from a step.
  std::function<void()> write_main_return_notes;
  // Whether the electronic return is being produced.
  std::function<bool()> is_filing_electronically;
};
PrepareHooks& prepare_hooks();

}  // namespace quay
