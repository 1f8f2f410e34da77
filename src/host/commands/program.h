#pragma once

#include <map>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace quay {

// The program quayvoxr: it plays the host of this module. `arguments` are those after the program's name. Answers the
// exit status, which is 0 only when what was asked for was done.
int run_program(const std::vector<std::string>& arguments);

enum ExitStatus { kDone = 0, kFailed = 1, kWronglyAsked = 2 };

// What a command was called with.
struct Request {
  std::vector<std::string> operands;
  std::map<std::string, std::string> options;  // by name, without the hyphens

  std::string option(const std::string& name, const std::string& otherwise = "") const;
  // What --client and --year say. Throw WrongRequest without them.
  std::string client() const;
  int tax_year() const;
};

// The user asked for something that can't be meant: the message tells what.
class WrongRequest : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

struct HostCommand {
  std::string_view name;  // empty: what the program does without a command
  std::string_view operands;
  std::string_view purpose;
  std::string_view help;
  // "client REF"; an option without a value has no second word.
  std::vector<std::string_view> needed_options;
  std::vector<std::string_view> options;
  int (*run)(const Request& request);
};
std::span<const HostCommand> host_commands();

int import_clients(const Request& request);
int list_clients(const Request& request);
int print_figures(const Request& request);
int print_report(const Request& request);
int open_report_window(const Request& request);

}  // namespace quay
