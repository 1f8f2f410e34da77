#include "tests/support/program_run.h"

#include <gtest/gtest.h>

#include <fstream>

#include "host/program.h"
#include "platform/settings/settings.h"

namespace quay {

ProgramInPractice::~ProgramInPractice() {
  set_configuration(std::nullopt);
}

ProgramInPractice::Answer ProgramInPractice::run(std::vector<std::string> arguments) {
  arguments.insert(arguments.begin(), {"--practice", folder_ / "practice"});
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  const int status = run_program(arguments);
  return {status == kDone, testing::internal::GetCapturedStdout(), testing::internal::GetCapturedStderr()};
}

ProgramInPractice::Answer ProgramInPractice::import(const std::vector<std::string>& client_files) {
  std::vector<std::string> arguments = {"import"};
  for (const std::string& text : client_files) {
    arguments.push_back(folder_ / ("client-" + std::to_string(arguments.size()) + ".json"));
    std::ofstream(arguments.back()) << text;
  }
  return run(arguments);
}

}  // namespace quay
