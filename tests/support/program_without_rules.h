#pragma once

#include <cstdlib>
#include <filesystem>

#include "tests/support/temporary_directory.h"

namespace quay {

// While it lives, the program is one that was installed without its computation files.
class ProgramWithoutRules {
 public:
  ProgramWithoutRules() {
    for (const auto& entry : std::filesystem::directory_iterator(std::filesystem::absolute("data"))) {
      std::filesystem::create_symlink(entry, directory / entry.path().filename());
    }
    setenv("QUAYVOXR_DATA", directory.path().c_str(), 1);
  }
  ~ProgramWithoutRules() { unsetenv("QUAYVOXR_DATA"); }

  const TemporaryDirectory directory;
};

}  // namespace quay
