#include <unistd.h>

#include <filesystem>
#include <map>
#include <utility>

#include "engine/output/report_output.h"
#include "host/commands/host_session.h"
#include "host/commands/output_file.h"
#include "host/commands/program.h"
#include "host/commands/reports_menu.h"
#include "platform/report/report_writer.h"
#include "platform/screen/screen.h"
#include "session/hooks.h"
#include "session/report_options.h"

namespace quay {
namespace {

// Answers what the module asks about its reports. The first one goes to the file that was asked for, each further one
// beside it: tax.pdf, tax-2.pdf. In a batch the client is in the name: tax-BAKER01.pdf.
class RequestedReports {
 public:
  RequestedReports(ReportFormat format, std::filesystem::path file, const ReportOptions& options)
      : format_(format), file_(std::move(file)) {
    report_hooks().choose_output = [this](const ReportBlock&, std::string_view) { return next_output(); };
    session_hooks().choose_report_options = [options](std::string_view, ReportOptions& chosen) {
      chosen = options;
      return true;
    };
  }
  ~RequestedReports() {
    report_hooks().choose_output = nullptr;
    session_hooks().choose_report_options = nullptr;
  }
  RequestedReports(const RequestedReports&) = delete;
  RequestedReports& operator=(const RequestedReports&) = delete;

  bool is_any_written() const { return rp_written() > written_before_; }
  bool are_written() const { return begun() > 0 && rp_written() - written_before_ == begun(); }

 private:
  std::size_t begun() const { return asked_ - (reports_withdrawn() - withdrawn_before_); }

  std::filesystem::path next_file() {
    const std::filesystem::path first = file_of_client(file_);
    const std::size_t earlier =
        rp_written() - written_before_client_.try_emplace(first.string(), rp_written()).first->second;
    return earlier > 0 ? file_of_client(file_, "-" + std::to_string(earlier + 1)) : first;
  }

  std::optional<OutputChoice> next_output() {
    if (begun() > 0 && file_.empty() && format_ == ReportFormat::kPdf)
      return std::nullopt;  // one PDF can't follow another
    ++asked_;
    const std::filesystem::path file = next_file();
    const std::string objection = objection_to_report_file(file);
    if (objection.empty()) return OutputChoice{format_, file};
    screen().message("quayvoxr", objection);
    return std::nullopt;
  }

  const ReportFormat format_;
  const std::filesystem::path file_;
  const std::size_t written_before_ = rp_written(), withdrawn_before_ = reports_withdrawn();
  std::size_t asked_ = 0;
  std::map<std::string, std::size_t> written_before_client_;
};

// The file that was asked for takes HMRC's document, and the entries for signature go to standard output.
class RequestedReturnFile {
 public:
  explicit RequestedReturnFile(const std::filesystem::path& file) {
    if (const std::string objection = objection_to_output(file); !objection.empty())
      throw std::runtime_error(objection);
    if (format_by_extension(file) != ReportFormat::kText) {
      throw WrongRequest(
          "HMRC's document is XML. The pages to sign go to the standard output, as a PDF too: --to return.xml --output "
          "pdf > return.pdf");
    }
    if (!file.empty()) session_hooks().choose_return_file = [file](const std::filesystem::path&) { return file; };
  }
  ~RequestedReturnFile() { session_hooks().choose_return_file = nullptr; }
  RequestedReturnFile(const RequestedReturnFile&) = delete;
  RequestedReturnFile& operator=(const RequestedReturnFile&) = delete;
};

// A frame window in which somebody chooses one command from the menu and leaves.
class OneCommand : public HostWindow {
 public:
  explicit OneCommand(int command) : command_(command) {}
  HostEvent next_event() override {
    if (command_ == 0) return {HostEvent::kQuit};
    send(kCommandMessage, static_cast<std::uint32_t>(std::exchange(command_, 0)));
    return {};
  }
  void enable_command(int, bool) override {}
  void handle_waiting_events() override {}
  void pass_on_key() override {}

 private:
  int command_;
};

ReportFormat format_from(const Request& request, const std::string& file) {
  if (!request.options.contains("output")) return format_by_extension(file);
  const std::string name = request.option("output");
  if (name == "text") return ReportFormat::kText;
  if (name == "pdf") return ReportFormat::kPdf;
  if (name == "csv") return ReportFormat::kCsv;
  throw WrongRequest("--output is text, pdf or csv");
}

bool yes_or_no(const Request& request, const std::string& option, bool otherwise) {
  const std::string answer = request.option(option, otherwise ? "yes" : "no");
  if (answer != "yes" && answer != "no") throw WrongRequest("--" + option + " is yes or no");
  return answer == "yes";
}

ReportOptions options_from(const Request& request) {
  ReportOptions options;
  const auto status = status_named(request.option("status", "draft"));
  if (!status) throw WrongRequest("--status is draft, interim or final");
  options.status = *status;
  options.payments_on_account = yes_or_no(request, "payments", options.payments_on_account);
  options.allocation_of_allowances = yes_or_no(request, "allocation", options.allocation_of_allowances);
  return options;
}

const MenuItem& item_from(const Request& request) {
  const MenuItem* item = request.operands.size() == 1 ? find_menu_item(request.operands.front()) : nullptr;
  if (item) return *item;
  throw WrongRequest("report needs the name of one report, such as tax-computation; report --help lists them");
}

}  // namespace

int print_report(const Request& request) {
  const MenuItem& item = item_from(request);
  const bool is_for_hmrc = item.word == "electronic-return";
  const std::string file = is_for_hmrc ? "" : request.option("to");
  const ReportFormat format = format_from(request, file);
  const ReportOptions options = options_from(request);
  if (format == ReportFormat::kPdf && file.empty() && isatty(STDOUT_FILENO)) {
    throw WrongRequest("a PDF needs --to FILE");
  }

  const RequestedReports reports(format, file, options);
  const RequestedReturnFile return_file(is_for_hmrc ? request.option("to") : "");
  HostSession host;
  if (item.word == "batch-returns") {
    if (request.options.contains("client")) throw WrongRequest("batch-returns is for all clients; leave --client out");
    host.select_year(request.tax_year());
  } else {
    host.select(request.client(), request.tax_year());
  }
  OneCommand window(item.command);
  HostWindowInUse in_use(window);
  TTVOXWinMain(host.control());

  if (reports.are_written()) return kDone;
  throw std::runtime_error(reports.is_any_written() ? "not every report was printed" : "no report was printed");
}

}  // namespace quay
