#include "host/commands/program.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <iostream>

#include "platform/errors/errors.h"
#include "platform/files/whole_file.h"
#include "platform/records/record_file.h"
#include "platform/settings/settings.h"
#include "platform/text/printable.h"
#include "platform/text/text.h"
#include "records/file_names.h"

namespace quay {
namespace {

void print_help(const HostCommand& command) {
  std::cout << "quayvoxr [--practice DIR]" << (command.name.empty() ? "" : " ") << command.name
            << (command.operands.empty() ? "" : " ") << command.operands;
  for (const std::string_view option : command.needed_options) std::cout << " --" << option;
  for (const std::string_view option : command.options) std::cout << " [--" << option << "]";
  std::cout << "\n\n" << command.help << "\n";
}

void print_help() {
  constexpr std::size_t kColumn = 26;
  std::cout << "quayvoxr works out the tax of a practice's clients, and prints it.\n\n";
  for (const HostCommand& command : host_commands()) {
    std::string line = "  quayvoxr " + std::string(command.name) + " " + std::string(command.operands);
    line.resize(std::max(line.size() + 2, kColumn + 2), ' ');
    std::cout << line << command.purpose << "\n";
  }
  std::cout << "\n"
               "  --practice DIR   the practice's folder; without it, the folder \"practice\" in this one\n"
               "\n"
               "To begin, import the sample practice and look at a client's tax:\n"
               "\n"
               "  quayvoxr import data/sample-practice/*.json\n"
               "  quayvoxr clients\n"
               "  quayvoxr report tax-computation --client BAKER01 --year 2025\n"
               "\n"
               "quayvoxr COMMAND --help tells more of a command, and docs/guide.md goes from a client's papers to the "
               "return.\n";
}

const HostCommand* find_command(std::string_view name) {
  const auto commands = host_commands();
  const auto found = std::ranges::find(commands, name, &HostCommand::name);
  return found == commands.end() ? nullptr : &*found;
}

std::string_view first_word(std::string_view text) {
  return text.substr(0, text.find(' '));
}

struct CommandLine {
  const HostCommand* command = nullptr;  // null while none was named
  Request request;
};

// Options are written as "--name value" or "--name=value". Answers how many arguments the option takes.
std::size_t read_option(CommandLine& line, std::span<const std::string> arguments) {
  const std::string& written = arguments.front();
  const auto equals = written.find('=');
  const std::string name = written.substr(2, equals == std::string::npos ? equals : equals - 2);
  std::vector<std::string_view> known = {"practice DIR", "help"};
  if (line.command) {
    known.insert(known.end(), line.command->needed_options.begin(), line.command->needed_options.end());
    known.insert(known.end(), line.command->options.begin(), line.command->options.end());
  }
  const auto option = std::ranges::find(known, name, first_word);
  if (option == known.end()) throw WrongRequest("there is no option --" + name + " here");

  std::string& value = line.request.options[name];
  if (first_word(*option) == *option) {
    value = "yes";
    return 1;
  }
  if (equals != std::string::npos) {
    value = written.substr(equals + 1);
    return 1;
  }
  if (arguments.size() < 2 || arguments[1].starts_with("--"))
    throw WrongRequest("--" + std::string(*option) + " lacks its value");
  value = arguments[1];
  return 2;
}

CommandLine read_arguments(std::span<const std::string> arguments) {
  CommandLine line;
  while (!arguments.empty()) {
    const std::string& argument = arguments.front();
    std::size_t taken = 1;
    if (argument.starts_with("--")) {
      taken = read_option(line, arguments);
    } else if (line.command) {
      line.request.operands.push_back(argument);
    } else {
      line.command = find_command(argument);
      if (!line.command) throw WrongRequest("there is no command \"" + argument + "\"");
    }
    arguments = arguments.subspan(taken);
  }
  return line;
}

void require_practice(const std::filesystem::path& directory) {
  int answer = status::Ok;
  if (open_record_file(directory, file_name::kIndex, &answer)) return;
  if (answer == status::NoFile) {
    throw std::runtime_error("there is no practice in " + directory.string() +
                             "; import makes one, and quayvoxr --help tells how to begin");
  }
  throw std::runtime_error("the practice can't be opened: " + failure_reason(answer));
}

// Where the program was built, unless a setting names another folder. The checkout may have been moved since.
void require_data() {
  for (const std::filesystem::path& folder : {program_data_directory(), built_data_directory()}) {
    if (std::filesystem::is_directory(folder)) continue;
    throw std::runtime_error("the program's data is missing: there is no folder " + folder.string() +
                             "; build the program anew with scripts/demo, or name another folder in QUAYVOXR_DATA, as "
                             "docs/architecture.md tells");
  }
}

// The clients' affairs are for the practice alone: its owner, and the group if it was made where that may write.
void keep_from_others(const std::filesystem::path& practice) {
  const mode_t users_mask = umask(S_IRWXO);
  set_mask_of_reports(users_mask);
  std::error_code ignored;
  std::filesystem::path nearest = practice;
  while (!std::filesystem::exists(nearest, ignored)) nearest = nearest.parent_path();
  struct stat made {};
  const bool is_made = stat((practice / kPracticeFileName).c_str(), &made) == 0;
  const bool is_shared = is_made ? (made.st_mode & S_IRWXG) != 0 : is_shared_with_group(nearest, users_mask);
  if (!is_shared) umask(S_IRWXG | S_IRWXO);
}

int run_command(const CommandLine& line) {
  const std::string folder = line.request.option("practice", "practice");
  if (folder.empty()) throw WrongRequest("--practice DIR names the practice's folder");
  const std::filesystem::path practice = std::filesystem::absolute(folder);
  set_configuration(TK_CONF{practice, practice});
  require_data();
  keep_from_others(practice);
  const HostCommand* command = line.command ? line.command : find_command("");
  if (command->operands.empty() && !line.request.operands.empty()) {
    throw WrongRequest("\"" + line.request.operands.front() + "\" isn't expected here");
  }
  if (command->run != import_clients) require_practice(practice);
  const std::size_t errors_before = reported_error_count();
  const int answer = command->run(line.request);
  return answer == kDone && reported_error_count() != errors_before ? kFailed : answer;
}

int run_or_help(const CommandLine& line) {
  if (!line.request.options.contains("help")) return run_command(line);
  line.command ? print_help(*line.command) : print_help();
  return kDone;
}

}  // namespace

std::string Request::option(const std::string& name, const std::string& otherwise) const {
  const auto found = options.find(name);
  return found == options.end() ? otherwise : found->second;
}

std::string Request::client() const {
  const std::string reference = option("client");
  if (reference.empty()) throw WrongRequest("--client REF says for whom");
  return reference;
}

int Request::tax_year() const {
  const std::string year = option("year");
  const bool is_year = year.size() == 4 && std::ranges::all_of(year, [](char c) { return c >= '0' && c <= '9'; });
  if (!is_year) throw WrongRequest("--year YEAR says for which tax year, such as 2025 for 2024-25");
  return std::stoi(year);
}

int run_program(const std::vector<std::string>& arguments) {
  try {
    const int answer = run_or_help(read_arguments(arguments));
    if (!std::cout.flush()) throw std::runtime_error("what was asked for can't be written to the standard output");
    return answer;
  } catch (const WrongRequest& problem) {
    std::cerr << "quayvoxr: " << printable(problem.what()) << "\nquayvoxr --help tells what it can do.\n";
    return kWronglyAsked;
  } catch (const std::exception& failure) {
    std::cerr << "quayvoxr: " << printable(failure.what()) << "\n";
    return kFailed;
  }
}

}  // namespace quay
