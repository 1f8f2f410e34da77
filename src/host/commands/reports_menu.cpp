#include "host/commands/reports_menu.h"

#include <algorithm>
#include <string>

#include "session/report_options.h"

namespace quay {
namespace {

constexpr MenuItem kItems[] = {
    {3000, "&Self Assessment Tax Return", "tax-return"},
    {3001, "&Electronic Tax Return", "electronic-return"},
    {3012, "&R40 Tax Return", "r40"},
    {3017, "R40 Capital Gains Ta&x Return", "r40-capital-gains"},
    {3007, "&Batch Print SA Returns", "batch-returns"},
    {3011, "Schedules of &Data", "schedules-of-data"},
    {3009, "Transmit &Internet Return: All clients", "transmit-all"},
    {3023, "Transmit &Internet Return: Selected client", "transmit"},
    {3014, "A&ll Computations", "all-computations"},
    {3002, "Tax &Computation", "tax-computation"},
    {3003, "Tr&ade Computation", "trade-computation"},
    {3004, "Capital &Gains Computation", "capital-gains"},
    {3013, "&Foreign Tax Credit Relief", "foreign-tax-credit"},
    {3020, "Foreign Tax Credit Relief for Capital Gains", "foreign-tax-credit-gains"},
    {3021, "Student Loan Repaymen&t Computation", "student-loan"},
    {3022, "High Income Child Benefit Charge Computation", "child-benefit-charge"},
    {3024, "Capped Allowable Trading Losses and Reliefs", "capped-reliefs"},
    {3025, "Top Slicing Relief Computation", "top-slicing-relief"},
    {3026, "Farmers' / Creative Averaging Computation", "averaging"},
    {3027, "Residential Finance Costs Computation", "finance-costs"},
    {3028, "&AI Anomaly Detection", "anomaly-detection"},
    {3005, "Working Sheet SA151", "working-sheet-sa151"},
    {3006, "Working Sheet SA154", "working-sheet-sa154"},
};

}  // namespace

std::span<const MenuItem> reports_menu() {
  return kItems;
}

const MenuItem* find_menu_item(std::string_view word_or_number) {
  const auto found = std::ranges::find_if(kItems, [&](const MenuItem& item) {
    return item.word == word_or_number || std::to_string(item.command) == word_or_number;
  });
  return found == std::end(kItems) ? nullptr : found;
}

std::optional<char> status_named(std::string_view word) {
  if (word == "draft") return ReportOptions::kDraft;
  if (word == "interim") return ReportOptions::kInterim;
  if (word == "final") return ReportOptions::kFinal;
  return std::nullopt;
}

}  // namespace quay
