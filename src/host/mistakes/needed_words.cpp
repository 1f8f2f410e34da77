#include "host/mistakes/needed_words.h"

#include <algorithm>

#include "host/words/word_names.h"

namespace quay {
namespace {

constexpr const char* kExampleDate = "\"2025-04-05\"";

std::string example_value(const Word& word, const JsonValue& typed) {
  switch (word.kind) {
    case Word::Kind::Amount:
      return typed.value.is_number() && typed.in_thousands.empty() ? typed.value.dump() : "1250.50";
    case Word::Kind::Date:
      return kExampleDate;
    case Word::Kind::Text:
      return "\"...\"";
    case Word::Kind::Country:
      return "\"FRA\"";
    case Word::Kind::Answer:
      return "true";
    case Word::Kind::Choice:
      return "\"" + word.choices.begin().key() + "\"";
    default:
      return word.has_words() ? "{ ... }" : "1";
  }
}

// With what helps to say it.
std::string lacking_word(const Word& word) {
  const std::string name = "\"" + word.name + "\"";
  if (word.kind == Word::Kind::Date) return name + " (such as " + kExampleDate + ")";
  std::string choices;
  for (const auto& [choice, stored] : word.choices.items())
    choices += (choices.empty() ? " (\"" : ", \"") + choice + "\"";
  return name + choices + (choices.empty() ? "" : ")");
}

bool is_always_needed(const Word& word, int tax_year) {
  return word.needed && (tax_year == 0 || word.is_asked_for(tax_year));
}

}  // namespace

bool is_needed(const Word& word, const JsonValue& entry, int tax_year) {
  const JsonValue* other = word.needed_beside.empty() ? nullptr : entry.member(word.needed_beside);
  return is_always_needed(word, tax_year) || (other && other->value != 0);
}

std::string example_of_entry(const Word& part, const JsonValue& typed, int tax_year) {
  const std::string advice = advice_at(part, "an amount", {});
  const JsonValue shown = advice.empty() ? typed : JsonValue();
  std::string example;
  const auto add = [&](const Word& word) {
    example += (example.empty() ? "\"" : ", \"") + word.name + "\": " + example_value(word, shown);
  };
  for (const Word& word : part.words) {
    if (is_always_needed(word, tax_year)) add(word);
  }
  if (example.empty()) add(part.words.front());
  return "{ " + example + " }" + (advice.empty() ? "" : "; " + advice);
}

void require_needed_words(const Word& part, const JsonValue& entry, int tax_year,
                          const std::vector<std::string>& advice) {
  std::vector<const Word*> lacking;
  for (const Word& word : part.words) {
    if (is_needed(word, entry, tax_year) && !entry.member(word.name)) lacking.push_back(&word);
  }
  const auto names = [](const std::string& text, const Word* word) {
    return text.find("\"" + word->name + "\"") != std::string::npos;
  };
  const auto may_be_lacking_one = [&](const std::string& text) {
    return text.empty() || std::ranges::any_of(lacking, [&](const Word* word) { return names(text, word); });
  };
  if (std::ssize(lacking) <= std::ranges::count_if(advice, may_be_lacking_one)) return;
  std::string list;
  for (const Word* word : lacking) {
    const bool is_misspelt = std::ranges::any_of(advice, [&](const std::string& text) { return names(text, word); });
    if (!is_misspelt) list += (list.empty() ? "" : ", ") + lacking_word(*word);
  }
  if (!list.empty()) throw ClientFileError(entry, "lacks " + list);
}

}  // namespace quay
