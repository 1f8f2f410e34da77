#include "tests/support/program_run.h"

#include <gtest/gtest.h>

#include <fstream>

#include "host/commands/program.h"
#include "platform/settings/settings.h"
#include "return/captions.h"
#include "return/entry_store.h"

namespace quay {
namespace {

// Of the return that was filled last, also of those that say nothing and so aren't printed.
void expect_captions_of_return() {
  constexpr int kNoYear = 0;
  for (const ReturnEntry& entry : CElectronicTaxReturnDataAccess::instance().entries()) {
    EXPECT_TRUE(entry.is_opening() || find_caption(path_of_caption(entry.group, entry.element, kNoYear)))
        << entry.group << ' ' << entry.element << " needs a line in data/return/captions.txt";
  }
}

}  // namespace

ProgramInPractice::~ProgramInPractice() {
  set_configuration(std::nullopt);
}

ProgramInPractice::Answer ProgramInPractice::run(std::vector<std::string> arguments) {
  arguments.insert(arguments.begin(), {"--practice", folder_ / "practice"});
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  const int status = run_program(arguments);
  expect_captions_of_return();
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
