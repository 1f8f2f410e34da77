#include "host/entries/certificates.h"

#include <cstdlib>

#include "platform/money/money.h"
#include "rules/rates.h"

namespace quay {
namespace {

double to_pence(double amount) {
  return ttround(amount, 2, kRoundNearest);
}

// Answers whether the entry says an amount by the other word. It can't say both.
bool is_said_as(std::string_view other, const std::string& word, const JsonValue& entry, FileMistakes& mistakes) {
  const JsonValue* said = entry.member(other);
  if (!said || is_zero(pounds_in(entry, word))) return said != nullptr;
  if (!is_zero(pounds_in(entry, other))) mistakes.add(*said, "stands in place of \"" + word + "\": say one of them");
  return false;
}

// It has its place in the file from the other word.
void say(const char* word, double amount, std::string_view other, JsonValue& entry) {
  JsonValue said = *entry.member(other);
  said.name = word;
  said.value = to_pence(amount);
  std::erase_if(entry.members, [&](const JsonValue& member) { return member.name == word; });
  entry.members.push_back(std::move(said));
}

void restate_net_income(JsonValue& entry, FileMistakes& mistakes) {
  if (!is_said_as("net", "gross", entry, mistakes)) return;
  if (!entry.member("tax_deducted")) {
    mistakes.add(*entry.member("net"), "needs \"tax_deducted\" beside it, if only 0");
  }
  say("gross", pounds_in(entry, "net") + pounds_in(entry, "tax_deducted"), "net", entry);
}

void restate_contribution(JsonValue& entry, double basic_rate, FileMistakes& mistakes) {
  if (!is_said_as("gross", "paid", entry, mistakes)) return;
  say("paid", pounds_in(entry, "gross") * (1 - basic_rate), "gross", entry);
}

void take_share(double share, const char* word, JsonValue& entry) {
  JsonValue* amount = entry.member(word);
  if (amount && amount->value.is_number()) amount->value = to_pence(pounds_in(entry, word) * share / 100);
}

// A gain that is worked out is in proportion to these amounts.
void restate_joint_policy(JsonValue& entry) {
  if (!entry.member("share")) return;
  const double share = pounds_in(entry, "share");
  for (const char* word : {"gain", "premiums", "proceeds"}) take_share(share, word, entry);
  for (JsonValue& withdrawal : entries_of(entry, "withdrawals")) take_share(share, "amount", withdrawal);
}

}  // namespace

void restate_certificates(JsonValue& file, FileMistakes& mistakes) {
  for (JsonValue& year : years_in_file(file)) {
    for (const char* list : kCertifiedLists) {
      for (JsonValue& entry : entries_of(year, list)) restate_net_income(entry, mistakes);
    }
    for (const char* list : {"life_policy_gains", "life_policies", "foreign_policy_gains"}) {
      for (JsonValue& entry : entries_of(year, list)) restate_joint_policy(entry);
    }
    const int tax_year = std::atoi(year.name.c_str());
    if (!HasRates(tax_year)) continue;
    const double basic_rate = GetRates(tax_year).GetTaxPercents()[kBasicRate] / 100;
    for (JsonValue& entry : entries_of(year, "personal_pensions")) restate_contribution(entry, basic_rate, mistakes);
  }
}

}  // namespace quay
