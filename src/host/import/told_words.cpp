#include "host/import/told_words.h"

#include <algorithm>
#include <optional>
#include <set>

#include "host/entries/account_facts.h"
#include "host/entries/trade_facts.h"
#include "platform/dates/dates.h"
#include "platform/text/text.h"
#include "store/return_dates.h"
#include "store/told_year.h"
#include "trading/trades.h"

namespace quay {
namespace {

// The accounts that this file tells otherwise, or leaves out.
std::vector<Period> changed_accounts(const JsonValue& before, const JsonValue& now) {
  std::vector<Period> changed;
  for (const char* list : {"trades", "partnerships"}) {
    for (const JsonValue& business : entries_of(before, list)) {
      const JsonValue* same = find_business(now, list, text_in(business, "name"));
      const auto kept = same ? entries_of(*same, "accounts") : std::span<const JsonValue>();
      for (const JsonValue& accounts : entries_of(business, "accounts")) {
        if (std::ranges::find(kept, plain_json(accounts), plain_json) != kept.end()) continue;
        changed.push_back({day_in(accounts, "from"), day_in(accounts, "until")});
      }
    }
  }
  return changed;
}

constexpr const char* kPayments = "payments_on_account";  // which are no part of the return, and stay

std::set<int> keep_words_of_client(ClientImport& import, const JsonValue& now) {
  std::vector<Period> changed;
  const auto before = PersonalTax::Data::replace_told_year(import.client, 0, now, now);
  if (before.is_same) import.told_again.insert(0);
  if (before.other) {
    changed = changed_accounts(before.other->words, now);
    import.typed_before.emplace(0, before.other->words);
  }
  std::set<int> years_changed;
  for (const ReplacedAccounts& replaced : import.replaced_accounts) {
    for (const auto& [tax_year, taxed] : replaced.years) {
      const auto counts = [&](const Period& days) { return taxed.is_set() && days.DaysIn(taxed) > 0; };
      if (replaced.are_removed || std::ranges::any_of(changed, counts)) years_changed.insert(tax_year);
    }
  }
  return years_changed;
}

// Answers whether they have changed.
bool keep_words_of_year(ClientImport& import, int tax_year, const JsonValue& now, const JsonValue& typed) {
  const PMCO_INT_REF client = import.client;
  const auto told = PersonalTax::Data::replace_told_year(client, tax_year, now, typed);
  if (says(&now, kPayments, 0)) store_no_payments_on_account(client, tax_year);
  if (told.is_same) import.told_again.insert(tax_year);
  if (!told.other) return false;
  const auto& before = *told.other;
  // An import of old kept only the words that the records hold, and those of a restated year say another thing.
  if (before.typed || now == typed) import.typed_before.emplace(tax_year, before.typed.value_or(before.words));
  if (before.words.member(kPayments) && !now.member(kPayments)) withdraw_payments_on_account(client, tax_year);
  const auto of_return = [&](const JsonValue& year) {
    nlohmann::json words = plain_json(year);
    words.erase(kPayments);
    return words;
  };
  return of_return(before.words) != of_return(now);
}

}  // namespace

void keep_told_words(ClientImport& import, const JsonValue& file, const JsonValue& typed) {
  std::set<int> years_changed = keep_words_of_client(import, *file.member("client"));
  const JsonValue* typed_years = typed.member("years");
  for (const JsonValue& year : years_in_file(file)) {
    const int tax_year = std::stoi(year.name);
    if (keep_words_of_year(import, tax_year, year, *typed_years->member(year.name))) years_changed.insert(tax_year);
  }
  for (const int tax_year : years_changed) {
    PersonalTax::Data::PostedYearDA print(import.client, tax_year);
    if (!print.Read()) continue;
    PersonalTax::Data::PostedYearData posted = print.get_Data();
    posted.set_ChangedSince(true);
    print.Write(posted);
    import.changed_prints.push_back(tax_year);
  }
}

}  // namespace quay
