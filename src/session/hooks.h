#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace quay {

struct ReportOptions;
struct ReturnPrintSelection;

// What the session needs of the host, of rooms above and of the suite's other modules. By default nobody answers.
struct SessionHooks {
  // How the host asks before a print: changes what the user wants otherwise, and answers false when the user cancels.
  std::function<bool(std::string_view title, ReportOptions& options)> choose_report_options;
  // What must hold before a client's year is printed as final.
  std::function<bool(std::int32_t client_id, int tax_year)> may_be_final;
  // How the host says where the electronic return goes, in place of the usual file. Nothing: cancelled.
  std::function<std::optional<std::filesystem::path>(const std::filesystem::path& usual)> choose_return_file;

  // Asks for the options and prints the selected sections.
  std::function<void(ReturnPrintSelection& selection)> print_tax_return_forms;
  // Whether a return needs the pages for additional information.
  std::function<bool(std::int32_t client_id, int tax_year)> additional_info_form_required;

  // After a print.
  std::function<void(std::int32_t client_id, int tax_year)> post_to_tax_account;
  std::function<void(std::int32_t client_id)> mark_for_data_mining;
  std::function<void(std::int32_t client_id, int tax_year)> declare_event;  // in the client's history; until 2007
  std::function<std::string(std::int32_t client_id, int tax_year)> internet_return_file;
  // The client's job: whether a final return moves it on, and the move.
  std::function<bool(std::int32_t client_id, int tax_year)> job_has_next_stage;
  std::function<void(std::int32_t client_id, int tax_year)> move_job_on;
};
SessionHooks& session_hooks();

}  // namespace quay
