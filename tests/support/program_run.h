#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "tests/support/temporary_directory.h"

namespace quay {

// The program quayvoxr with a practice of its own, worked as a person at the terminal would.
class ProgramInPractice {
 public:
  ~ProgramInPractice();

  struct Answer {
    bool is_done = false;
    std::string printed, messages;
  };
  Answer run(std::vector<std::string> arguments);
  Answer import(const std::vector<std::string>& client_files);            // their texts
  const std::filesystem::path& folder() const { return folder_.path(); }  // the practice is its "practice"

 private:
  TemporaryDirectory folder_;
};

}  // namespace quay
