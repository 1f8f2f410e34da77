#pragma once

#include <cstdint>
#include <span>

namespace quay {

// The Reports menu and what its commands run.

struct ReportCommand {
  int first_tax_year, last_tax_year;
  const char* text;  // empty: has no menu item
  bool needs_client;
  int command;
  int (*handler)();               // null: the command is another module's
  const char* refusal = nullptr;  // what the user is told then
};
std::span<const ReportCommand> ReportMenuTable();

const ReportCommand* FindReportCommand(int command);                       // the first row; null when there is none
const ReportCommand* FindReportCommandForYear(int command, int tax_year);  // the first that covers the year

// Stands before the frame window's own procedure while the report window runs.
std::intptr_t ReportWindowProc(std::uint32_t message, std::uint32_t value, std::intptr_t source);

}  // namespace quay
