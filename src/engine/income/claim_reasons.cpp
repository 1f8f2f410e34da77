#include "engine/income/claim_reasons.h"

#include "platform/settings/settings.h"
#include "platform/text/text.h"

namespace quay {
namespace {

struct ComplianceReason {
  int code;
  std::string_view text;
};

constexpr ComplianceReason ComplianceReasonTable[] = {
    {0, "None Entered"},
    {1, "My business profits are down"},
    {5, "My other income has gone down"},
    {2, "I am entitled to more tax allowances and reliefs"},
    {3, "The tax deducted at source is or will be more than it was in the previous tax year"},
};

constexpr int kBeforePracticeReasons = 100, kPracticeReasons = 10;
constexpr std::size_t kMostBytesOfReason = 160;

std::string practice_reason(int number) {
  const auto configuration = config_read();
  const auto settings = configuration ? IniFile::open(configuration->data_directory / "TT.INI") : std::nullopt;
  if (!settings) return {};
  const std::string text = settings->get_string("COMPLIANCE", strprintf("ROAC%02d", number), "", kMostBytesOfReason);
  return text.empty() ? strprintf("Practice defined no. %d", number) : text;
}

}  // namespace

std::string PracticeCategoryName(int code, std::string_view own_text) {
  if (code == kUserSpecifiedReason) return std::string(own_text);
  for (const ComplianceReason& reason : ComplianceReasonTable) {
    if (reason.code == code) return std::string(reason.text);
  }
  const int number = code - kBeforePracticeReasons;
  return number >= 1 && number <= kPracticeReasons ? practice_reason(number) : std::string();
}

}  // namespace quay
