#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "platform/dates/dates.h"
#include "platform/text/text.h"
#include "tests/support/page_sums.h"
#include "tests/support/program_run.h"

// Runs the text files in every `tests/*/pages`. tests/host/pages/README.md tells how to read and write one.

namespace quay {
namespace {

struct Command {
  std::string line;      // "$ quayvoxr report tax-computation ..."
  std::string expected;  // what it prints
};

struct PageFile {
  std::string head;  // what the test is about
  std::vector<std::string> clients;
  std::vector<Command> commands;
};

PageFile read_page_file(const std::filesystem::path& path) {
  PageFile file;
  std::ifstream input(path);
  std::string* part = &file.head;
  for (std::string line; std::getline(input, line);) {
    if (line.starts_with("$ ")) {
      part = &file.commands.emplace_back(Command{line, ""}).expected;
      continue;
    }
    if (line.starts_with("{") && file.commands.empty()) part = &file.clients.emplace_back();
    *part += line + "\n";
  }
  return file;
}

void write_page_file(const std::filesystem::path& path, const PageFile& file) {
  std::ofstream output(path);
  output << file.head;
  for (const std::string& client : file.clients) output << client;
  for (const Command& command : file.commands) {
    output << command.line << "\n" << command.expected << (&command == &file.commands.back() ? "" : "\n");
  }
}

std::string without_last_blank_lines(std::string text) {
  text.erase(text.find_last_not_of(" \n") + 1);
  return text + "\n";
}

// A warning's further lines are indented.
std::string warnings_in(const std::string& messages) {
  std::string warnings;
  bool is_warning = false;
  for (const std::string& line : split(messages, '\n')) {
    is_warning = line.starts_with("Warning: ") || (is_warning && line.starts_with("  "));
    if (is_warning) warnings += std::string(strip_tail(line)) + "\n";
  }
  return warnings;
}

std::vector<std::string> page_files() {
  std::vector<std::string> files;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("tests")) {
    const bool is_page = entry.path().parent_path().filename() == "pages" && entry.path().extension() == ".txt";
    if (is_page) files.push_back(entry.path());
  }
  std::sort(files.begin(), files.end());
  return files;
}

class PrintedPage : public testing::TestWithParam<std::string> {
 protected:
  // What a person at the terminal would read of the answer: other messages than warnings only of a command that fails.
  std::string run(const std::vector<std::string>& arguments) {
    const auto answer = program_.run(arguments);
    return answer.printed + (answer.is_done ? warnings_in(answer.messages) : answer.messages);
  }

  ProgramInPractice program_;
  FixedClock clock_{{date_to_int(1, 10, 2026)}};
};

TEST_P(PrintedPage, IsAsExpected) {
  const bool writes = std::getenv("WRITE_PAGES");
  PageFile file = read_page_file(GetParam());
  ASSERT_FALSE(file.commands.empty()) << "no line begins with \"$ quayvoxr\"";
  const auto import = program_.import(file.clients);
  ASSERT_TRUE(import.is_done) << import.messages;
  const bool has_sums = file.head.find("Not added up:") == std::string::npos;
  bool has_changed = false;
  for (Command& command : file.commands) {
    std::vector<std::string> words = split(CollapseSpaces(trim(command.line)), ' ');
    words.erase(words.begin(), words.begin() + 2);
    const std::string printed = without_last_blank_lines(run(words));
    if (has_sums && words.front() == "report") {
      EXPECT_EQ(wrong_sums(printed.substr(0, printed.find("Warning: "))), std::vector<std::string>())
          << GetParam() << ": " << command.line;
    }
    has_changed |= printed != without_last_blank_lines(command.expected);
    if (!writes) {
      EXPECT_EQ(printed, without_last_blank_lines(command.expected)) << GetParam() << ": " << command.line;
    }
    command.expected = printed;
  }
  if (has_changed && writes) write_page_file(GetParam(), file);
}

INSTANTIATE_TEST_SUITE_P(Pages, PrintedPage, testing::ValuesIn(page_files()), [](const auto& file) {
  std::string name = std::filesystem::path(file.param).stem();
  std::replace_if(
      name.begin(), name.end(), [](unsigned char letter) { return !std::isalnum(letter); }, '_');
  return name;
});

}  // namespace
}  // namespace quay
