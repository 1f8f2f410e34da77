#include "engine/output/practice_settings.h"

#include <algorithm>
#include <array>
#include <string>

#include "engine/engine_state.h"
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

// Each page asks again, and tells it once.
void refuse(const char* key, const std::string& value, const std::string& why) {
  const std::string text = strprintf("TT.INI says %s = %s, which %s.", key, value.c_str(), why.c_str());
  if (engine_state().settings_refused.insert(text).second) log_note(text);
}

}  // namespace

void take_practice_settings(Record& options) {
  const auto settings = IniFile::open(practice_directory() / "TT.INI");
  if (!settings) return;
  const auto value_of = [&](const auto& setting) {
    return options.has_field(setting.field) ? settings->get_string(setting.section, setting.key, "", kLongest) : "";
  };
  for (const Answer& answer : kAnswers) {
    const std::string value = value_of(answer);
    if (value.empty()) continue;
    const bool is_yes = equal_ignoring_case(value, "yes");
    if (is_yes || equal_ignoring_case(value, "no")) {
      options.set_yes(answer.field, is_yes);
    } else {
      refuse(answer.key, value, "isn't known: it may be yes or no");
    }
  }
  for (const Choice& choice : kChoices) {
    const std::string value = value_of(choice);
    if (value.empty()) continue;
    const auto word =
        std::ranges::find_if(choice.words, [&](const char* each) { return equal_ignoring_case(value, each); });
    if (word == choice.words.end()) {
      refuse(choice.key, value,
             strprintf("isn't known: it may be %s, %s or %s", choice.words[0], choice.words[1], choice.words[2]));
    } else {
      options.set_letter(choice.field, static_cast<char>(word - choice.words.begin() + 1));
    }
  }
  for (const Text& text : kTexts) {
    const std::string value = value_of(text);
    if (value.empty()) continue;
    options.set_text(text.field, value);
    const std::size_t fits = options.text(text.field).size();
    if (fits == value.size()) continue;
    options.set_text(text.field, "");  // a part of an account number is another account's
    refuse(text.key, value, strprintf("is too long: it may have %zu characters", fits));
  }
}

}  // namespace quay
