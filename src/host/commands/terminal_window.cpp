#include <algorithm>
#include <cctype>
#include <functional>
#include <iostream>
#include <map>
#include <utility>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "host/commands/host_session.h"
#include "host/commands/output_file.h"
#include "host/commands/program.h"
#include "host/commands/reports_menu.h"
#include "module/report_window.h"
#include "platform/report/report_writer.h"
#include "platform/screen/screen.h"
#include "platform/text/printable.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "records/clients.h"
#include "rules/tax_years.h"
#include "session/hooks.h"
#include "session/report_options.h"

namespace quay {
namespace {

// Nothing when there is nobody to answer any more.
std::optional<std::string> ask(const std::string& question) {
  std::cerr << printable(question) << " " << std::flush;
  std::string answer;
  if (!std::getline(std::cin, answer)) return std::nullopt;
  answer = trim(answer);
  return answer.size() == 1 ? lower_case(answer) : answer;  // a key, with Caps Lock as well
}

std::string without_keys(std::string_view menu_text) {
  return replace_all(std::string(menu_text), "&", "");
}

struct FoundClient {
  std::string reference, name;
  std::int32_t id;
};

std::string name_of(std::int32_t client_id) {
  const auto record = read_client(client_id);
  return record ? std::string(trim(record->forenames + " " + record->surname)) : "";
}

// Those whose reference or name has the text in it; only the one whose reference it is, when there is one.
std::vector<FoundClient> find_clients(const std::string& text) {
  std::vector<FoundClient> found;
  for (const ClientOfPractice& client : clients_of_practice()) {
    const std::string name = name_of(client.id);
    if (equal_ignoring_case(client.reference, text)) return {{client.reference, name, client.id}};
    if (lower_case(client.reference + " " + name).find(lower_case(text)) == std::string::npos) continue;
    found.push_back({client.reference, name, client.id});
  }
  return found;
}

// What was typed since the last command. When somebody else changes the client meanwhile, the report asks again, and
// Enter keeps it.
struct Chosen {
  std::string options;
  std::map<std::string, std::string> files;  // by client and report
  std::optional<std::string> file_of_batch;  // for all its clients
};
Chosen& chosen() {
  static Chosen since_last_command;
  return since_last_command;
}

// The host's frame window on a terminal: a line is a key press.
class TerminalWindow : public HostWindow {
 public:
  explicit TerminalWindow(HostSession& host) : host_(host) {}

  HostEvent next_event() override {
    if (host_.selection().tax_year == 0) return choose_client();
    show_menu();
    const auto answer = ask("Number of a report, c for another client, y for another year, q to quit:");
    if (!answer || *answer == "q") return {HostEvent::kQuit};
    if (*answer == "c") return choose_client();
    if (*answer == "y") return choose_year(host_.selection().first_reference);
    for (std::size_t i = 0; i < offered_.size(); ++i) {
      if (*answer != std::to_string(i + 1) && *answer != offered_[i]->word) continue;
      chosen() = {};
      send(kCommandMessage, static_cast<std::uint32_t>(offered_[i]->command));
      return {};
    }
    std::cerr << "There is no such report.\n";
    return {};
  }
  void enable_command(int command, bool enabled) override { is_greyed_[command] = !enabled; }
  void handle_waiting_events() override {}
  void pass_on_key() override {}

 private:
  // Asks until `choose` takes an answer: what is typed after a slip is meant for no report of the client before.
  HostEvent ask_until_chosen(std::string question,
                             const std::function<std::optional<HostEvent>(const std::string& typed)>& choose) {
    const HostSelectionBlock& before = host_.selection();
    if (before.tax_year != 0)
      question += strprintf("; Enter goes back to %s, tax year %d", before.first_reference.c_str(), before.tax_year);
    while (true) {
      const auto answer = ask(question + "; q to quit):");
      if (!answer || *answer == "q") return {HostEvent::kQuit};
      if (answer->empty()) return {};
      if (const auto event = choose(*answer)) return *event;
    }
  }

  HostEvent choose_client() {
    return ask_until_chosen("\nClient (reference, or a part of the name",
                            [this](const std::string& typed) { return find_client(typed); });
  }

  std::optional<HostEvent> find_client(const std::string& typed) {
    constexpr std::size_t kMost = 20;
    const std::vector<FoundClient> found = find_clients(typed);
    const bool is_one = found.size() == 1;
    if (is_one && !years_of_client(found.front().id).empty()) return choose_year(found.front().reference);
    if (is_one) std::cerr << "There is no tax year yet in the client file of\n";
    if (found.empty()) std::cerr << "There is no such client.\n";
    for (std::size_t i = 0; i < found.size() && i < kMost; ++i) {
      std::cerr << "  " << printable(found[i].reference + "  " + found[i].name) << "\n";
    }
    if (found.size() > kMost) std::cerr << "  and " << found.size() - kMost << " more\n";
    return std::nullopt;
  }

  HostEvent choose_year(const std::string& reference) {
    constexpr int kSelectionChanged = 3, kClientChosen = 3000;
    const std::vector<int> years = years_of_client(FindClientIdByReference(reference).value_or(0));
    std::string question = "Tax year (";
    for (const int year : years) question += (year == years.front() ? "" : ", ") + std::to_string(year);
    if (host_.selection().tax_year == 0) question += "; Enter asks for another client";
    return ask_until_chosen(question, [&](const std::string& typed) -> std::optional<HostEvent> {
      const auto year = std::ranges::find(years, typed, [](int known) { return std::to_string(known); });
      if (year == years.end()) {
        std::cerr << "There is no data of that tax year. 2024-25 is 2025.\n";
        return std::nullopt;
      }
      host_.select(reference, *year);
      TTVOXCurChange(host_.control());
      return HostEvent{HostEvent::kStopRequest, kSelectionChanged, kClientChosen};
    });
  }

  void show_menu() {
    const HostSelectionBlock& selection = host_.selection();
    const std::string name = name_of(FindClientIdByReference(selection.first_reference).value_or(0));
    std::cerr << printable(
        strprintf("\n%s, tax year %d: %s\n", selection.first_reference.c_str(), selection.tax_year, name.c_str()));
    offered_.clear();
    for (const MenuItem& item : reports_menu()) {
      const ReportCommand* command = FindReportCommandForYear(item.command, selection.tax_year);
      if (!command || !command->handler || is_greyed_[item.command]) continue;
      offered_.push_back(&item);
      std::cerr << strprintf("%4zu  %s\n", offered_.size(), without_keys(item.text).c_str());
    }
  }

  HostSession& host_;
  std::vector<const MenuItem*> offered_;
  std::map<int, bool> is_greyed_;  // by command
};

// What somebody types by mistake, such as the number of a report, isn't meant as a file.
std::string objection_to_typed_file(const std::filesystem::path& file) {
  constexpr std::string_view kEndings[] = {".txt", ".pdf", ".csv"};
  if (std::ranges::any_of(file.string(), [](unsigned char key) { return std::iscntrl(key) != 0; }))
    return "An arrow or another such key has got into the name. Type it again; Backspace takes letters back";
  const std::string objection = objection_to_output(file);
  if (!objection.empty() || file.empty()) return objection;
  if (std::ranges::count(kEndings, lower_case(file.extension().string())) == 0)
    return file.string() + " isn't the name of a .txt, .pdf or .csv file";
  const std::filesystem::path folder = file.parent_path();
  std::error_code ignored;
  if (folder.empty() || std::filesystem::is_directory(folder, ignored)) return {};
  return "There is no folder " + folder.string();
}

// Those that the batch would replace from the current client on.
std::vector<std::filesystem::path> reports_replaced_by_batch(const std::string& typed) {
  std::vector<std::filesystem::path> replaced;
  const std::vector<ClientOfPractice> clients = clients_of_practice();
  auto client = std::ranges::find(clients, current_client().client_reference, &ClientOfPractice::reference);
  for (; client != clients.end(); ++client) {
    const std::filesystem::path file = file_of_client(typed, "", client->reference);
    if (replaces_report(file) && std::ranges::count(years_of_client(client->id), current_tax_year()) > 0)
      replaced.push_back(file);
  }
  return replaced;
}

// A report is replaced only by somebody who types the same name again: `asked` is the one that was asked about last.
std::string objection_to_replacing(const std::vector<std::filesystem::path>& reports, const std::string& typed,
                                   std::string& asked) {
  if (reports.empty() || typed == std::exchange(asked, typed)) return {};
  const bool is_one = reports.size() == 1;
  return reports.front().string() + (is_one ? " is" : strprintf(" and %zu more are", reports.size() - 1)) +
         " there already. Type " + typed + " again to replace " + (is_one ? "it" : "them") + ", or another name";
}

// All returns go to the terminal, or each into a file of its own.
std::optional<OutputChoice> ask_for_output_of_batch() {
  std::optional<std::string>& typed = chosen().file_of_batch;
  const std::string question =
      "Enter shows the returns here; or name a .txt, .pdf or .csv file, and each client gets one: return.pdf becomes " +
      file_of_client("return.pdf").string() + "; q ends the batch:";
  std::string asked;
  while (true) {
    const bool is_new = !typed;
    if (is_new) typed = ask(question);
    if (!typed || *typed == "q") {
      rp_stopbyuser();
      return std::nullopt;
    }
    const std::filesystem::path file = file_of_client(*typed);
    std::string objection = objection_to_typed_file(file);
    if (objection.empty() && is_new)
      objection = objection_to_replacing(reports_replaced_by_batch(*typed), *typed, asked);
    if (objection.empty()) return OutputChoice{format_by_extension(file), file};
    screen().message("", objection);
    typed.reset();
  }
}

// A report goes to the terminal, or into the file that is named, in the format of its extension.
std::optional<OutputChoice> ask_for_output(const ReportBlock& report, std::string_view) {
  if (environment()->batch_printing) return ask_for_output_of_batch();
  std::string& before = chosen().files[current_client().client_reference + '\n' + report.title];
  const std::string question = before.empty()
                                   ? "Enter shows \"" + report.title + "\" here; or name a .txt, .pdf or .csv file"
                                   : "Enter puts \"" + report.title + "\" into " + before +
                                         "; or name another .txt, .pdf or .csv file, or type - to see it here";
  std::string asked;
  while (true) {
    const auto answer = ask(question + "; q cancels:");
    if (!answer || *answer == "q") return std::nullopt;
    const std::string file = answer->empty() ? before : *answer == "-" ? "" : *answer;
    std::string objection = objection_to_typed_file(file);
    if (objection.empty() && file != before && replaces_report(file))
      objection = objection_to_replacing({file}, file, asked);
    if (objection.empty()) {
      before = file;
      return OutputChoice{format_by_extension(file), file};
    }
    screen().message("", objection);
  }
}

// Nothing when a word isn't known, or when there are two statuses.
std::optional<ReportOptions> options_from(const std::string& answer, ReportOptions options) {
  options.status = ReportOptions::kDraft;
  options.payments_on_account = true;
  options.allocation_of_allowances = false;
  int statuses = 0;
  for (const std::string& word : split(lower_case(replace_all(answer, ",", " ")), ' ')) {
    if (const auto status = status_named(word)) {
      options.status = *status;
      ++statuses;
    } else if (word == "no-payments") {
      options.payments_on_account = false;
    } else if (word == "allocation") {
      options.allocation_of_allowances = true;
    } else if (!word.empty()) {
      return std::nullopt;
    }
  }
  return statuses <= 1 ? std::optional(options) : std::nullopt;
}

bool ask_for_options(std::string_view, ReportOptions& options) {
  std::string& before = chosen().options;
  const bool is_batch = environment()->batch_printing;
  const std::string whose = " for " + std::string(is_batch ? "all clients" : trim(host_selection().client_reference)) +
                            strprintf(", tax year %d", host_selection().tax_year);
  std::string effect;  // on the tax account: none before 2000
  if (host_selection().tax_year >= kFirstYearOfWorksheets) {
    effect = strprintf(". Interim and final enter what is due in %s client's tax account", is_batch ? "each" : "the");
  }
  while (true) {
    const auto answer = ask((before.empty() ? "Enter prints a draft" : "Enter keeps \"" + before + "\"") + whose +
                            ". Or type draft, interim or final, and no-payments or allocation (of allowances) if "
                            "you like" +
                            effect + "; q cancels:");
    if (!answer || *answer == "q") return false;
    const std::string& typed = answer->empty() ? before : *answer;
    if (const auto typed_options = options_from(typed, options)) {
      options = *typed_options;
      before = typed;
      return true;
    }
    std::cerr << "That wasn't understood.\n";
  }
}

}  // namespace

int open_report_window(const Request&) {
  if (clients_of_practice().empty()) throw std::runtime_error("there are no clients yet; import some first");
  HostSession host;
  TerminalWindow window(host);
  HostWindowInUse in_use(window);
  report_hooks().choose_output = ask_for_output;
  session_hooks().choose_report_options = ask_for_options;
  TTVOXWinMain(host.control());
  report_hooks().choose_output = nullptr;
  session_hooks().choose_report_options = nullptr;
  return kDone;
}

}  // namespace quay
