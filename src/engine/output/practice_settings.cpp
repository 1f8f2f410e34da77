#include "engine/output/practice_settings.h"

#include <algorithm>
#include <array>
#include <set>
#include <string>

#include "platform/errors/errors.h"
#include "platform/settings/settings.h"
#include "platform/text/text.h"
#include "records/fields/practice.h"
#include "records/practice_files.h"

namespace quay {
namespace {

constexpr std::size_t kLongest = 200;

struct Answer {
  const char *section, *key;
  AnswerField field;
};
constexpr Answer kAnswers[] = {{"PTAX", "FooterTime", practice_report_options::kFooterHasTime},
                               {"PTAX", "IssueDate", practice_return_options::kShowsUsualIssueDate},
                               {"PTAX", "AgentIsContact", practice_return_options::kAgentIsContact}};

// By the number that is stored, from 1.
struct Choice {
  const char *section, *key;
  AnswerField field;
  std::array<const char*, 3> words;
};
constexpr Choice kChoices[] = {
    {"PTAX", "PageReference", practice_return_options::kPageReference, {"client", "tax", "none"}},
    {"Repayment", "Claim", practice_repayments::kWhenToClaim, {"always", "overpaid", "never"}},
    {"Repayment", "Payee", practice_repayments::kPayee, {"client", "practice", "account"}}};

struct Text {
  const char *section, *key;
  TextField field;
};
constexpr Text kTexts[] = {{"Repayment", "Bank", practice_repayments::kBank},
                           {"Repayment", "AccountHolder", practice_repayments::kAccountHolder},
                           {"Repayment", "AccountNumber", practice_repayments::kAccountNumber},
                           {"Repayment", "SortCode", practice_repayments::kSortCode},
                           {"Repayment", "Reference", practice_repayments::kReference}};

// Each page asks again.
void refuse_once(const Choice& choice, const std::string& value) {
  static std::set<std::string> refused;
  const std::string text = strprintf("TT.INI says %s = %s, which isn't known: it may be %s, %s or %s.", choice.key,
                                     value.c_str(), choice.words[0], choice.words[1], choice.words[2]);
  if (refused.insert(text).second) log_note(text);
}

}  // namespace

void take_practice_settings(Record& options) {
  const auto settings = IniFile::open(practice_directory() / "TT.INI");
  if (!settings) return;
  const auto value_of = [&](const auto& setting) {
    return options.has_field(setting.field) ? settings->get_string(setting.section, setting.key, "", kLongest) : "";
  };
  for (const Answer& answer : kAnswers) {
    if (value_of(answer).empty()) continue;
    options.set_yes(answer.field, settings->get_bool(answer.section, answer.key, false));
  }
  for (const Choice& choice : kChoices) {
    const std::string value = value_of(choice);
    if (value.empty()) continue;
    const auto word =
        std::ranges::find_if(choice.words, [&](const char* each) { return equal_ignoring_case(value, each); });
    if (word == choice.words.end()) {
      refuse_once(choice, value);
    } else {
      options.set_letter(choice.field, static_cast<char>(word - choice.words.begin() + 1));
    }
  }
  for (const Text& text : kTexts) {
    if (const std::string value = value_of(text); !value.empty()) options.set_text(text.field, value);
  }
}

}  // namespace quay
