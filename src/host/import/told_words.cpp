#include "host/import/told_words.h"

#include <algorithm>
#include <optional>
#include <set>

#include "host/entries/account_facts.h"
#include "platform/dates/dates.h"
#include "platform/text/text.h"
#include "store/return_dates.h"
#include "store/told_year.h"
#include "trading/trades.h"

namespace quay {
namespace {

// Also one that has another name now.
const JsonValue* find_business(const JsonValue& client, const char* list, const std::string& name) {
  const auto businesses = entries_of(client, list);
  const auto found = std::ranges::find_if(businesses, [&](const JsonValue& business) {
    return equal_ignoring_case(text_in(business, "name"), name) ||
           equal_ignoring_case(text_in(business, "former_name"), name);
  });
  return found == businesses.end() ? nullptr : &*found;
}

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

// What the practice had of the year, or under 0 of the client, until this import.
void note_words_left_out(ClientImport& import, int tax_year, const JsonValue& before, const JsonValue& now) {
  constexpr std::string_view kOfClient[] = {"utr", "ni_number", "date_of_birth", "date_of_death", "sex"};
  std::string words;
  for (const JsonValue& said : before.members) {
    const bool goes = tax_year == 0 ? std::ranges::count(kOfClient, said.name) > 0 : said.name != kPayments;
    if (!goes || now.member(said.name) || !says_something(said)) continue;
    words += (words.empty() ? "\"" : ", \"") + said.name + '"';
  }
  // No word says that a claim to pay less was withdrawn, so a file that lacks nothing else says it by silence.
  if (words.empty() || words == "\"reduced_payments_on_account\"") return;
  import.words_left_out.emplace_back(tax_year, words);
}

std::set<int> keep_words_of_client(ClientImport& import, const JsonValue& now) {
  std::vector<Period> changed;
  if (const auto before = PersonalTax::Data::told_year(import.client, 0)) {
    note_words_left_out(import, 0, *before, now);
    changed = changed_accounts(*before, now);
  }
  PersonalTax::Data::store_told_year(import.client, 0, now);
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
bool keep_words_of_year(const PMCO_INT_REF& client, int tax_year, const std::optional<JsonValue>& before,
                        const JsonValue& now) {
  PersonalTax::Data::store_told_year(client, tax_year, now);
  if (says(&now, kPayments, 0)) store_no_payments_on_account(client, tax_year);
  if (!before) return false;
  if (before->member(kPayments) && !now.member(kPayments)) withdraw_payments_on_account(client, tax_year);
  const auto of_return = [&](const JsonValue& year) {
    nlohmann::json words = plain_json(year);
    words.erase(kPayments);
    return words;
  };
  return of_return(*before) != of_return(now);
}

}  // namespace

void keep_told_words(ClientImport& import, const JsonValue& file) {
  std::set<int> years_changed = keep_words_of_client(import, *file.member("client"));
  for (const JsonValue& year : years_in_file(file)) {
    const int tax_year = std::stoi(year.name);
    const auto before = PersonalTax::Data::told_year(import.client, tax_year);
    // An empty year is meant to be empty, unless it stands there for the accounts.
    const bool is_emptied = year.members.empty() && trades_of(import.client).empty();
    if (before && !is_emptied) note_words_left_out(import, tax_year, *before, year);
    if (keep_words_of_year(import.client, tax_year, before, year)) years_changed.insert(tax_year);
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
