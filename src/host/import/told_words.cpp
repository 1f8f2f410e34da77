#include "host/import/told_words.h"

#include <algorithm>
#include <optional>
#include <set>

#include "host/entries/account_facts.h"
#include "host/entries/trade_facts.h"
#include "host/warnings/told_twice.h"
#include "host/words/word_table.h"
#include "platform/dates/dates.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "rules/tax_years.h"
#include "store/return_dates.h"
#include "store/told_year.h"
#include "trading/missing_facts.h"
#include "trading/trades.h"

namespace quay {
namespace {

constexpr const char* kPayments = "payments_on_account";  // which are no part of the return, and stay

// What a file says, without the words that change no page of the year.
struct WordsOnPages {
  PMCO_INT_REF client;
  int tax_year = 0;            // 0: of the client
  bool is_first_year = false;  // that the practice holds, so that nothing comes forward

  nlohmann::json of(const Word& part, const JsonValue& said) const {
    if (said.kind != JsonValue::Kind::Object) return plain_json(said);
    nlohmann::json words = nlohmann::json::object();
    for (const JsonValue& member : said.members) {
      const auto word = std::ranges::find(part.words, member.name, &Word::name);
      if (word == part.words.end()) {
        words[member.name] = plain_json(member);
        continue;
      }
      if (only_names_or_checks(part, *word) || is_as_good_as_silence(*word, member)) continue;
      const bool is_list = word->kind == Word::Kind::List;
      nlohmann::json shown = is_list ? entries(*word, said) : of(*word, member);
      const bool stores_nothing = shown.empty() && (is_list || word->settings.empty());
      if (!stores_nothing) words[member.name] = std::move(shown);
    }
    return words;
  }

 private:
  static bool only_names_or_checks(const Word& part, const Word& word) {
    const bool is_of_savings = part.name.ends_with("interest") || part.name.ends_with("dividends");
    return word.name == kPayments || word.name == "other_expenses_checked" || (word.name == "payer" && is_of_savings);
  }

  // Warnings ask for such a 0, false or "none".
  bool is_as_good_as_silence(const Word& word, const JsonValue& said) const {
    if (!says_none(said)) return false;
    switch (word.kind) {
      case Word::Kind::Amount:
        return !word.counts_as_zero || word.name == "trading_allowance" ||
               (word.name == "annual_allowance_excess" && tax_year >= kFirstYearOfNewReturn) ||
               (is_first_year && word.name.ends_with("_brought_forward"));
      case Word::Kind::Answer:
        return word.usual_answer == false && !is_said_of_a_job(word);
      case Word::Kind::Choice:
        return word.choices.at("none").empty();
      default:
        return word.has_words() && !word.counts_as_zero;
    }
  }

  // What a job is in one year it is in all.
  bool is_said_of_a_job(const Word& word) const {
    const bool is_of_all_years = std::ranges::count(word.places, "employment", &FieldPlace::record) > 0;
    return is_of_all_years && std::ranges::any_of(years_of_client(client.id), [&](int year) {
             const auto told = PersonalTax::Data::told_year(client, year);
             return told && std::ranges::any_of(entries_of(*told, "employments"),
                                                [&](const JsonValue& job) { return says(&job, word.name, true); });
           });
  }

  // Or for an entry with an amount of 0, of which no more than the name is left here. The old return names each
  // pension. A list or part within such an entry can bring it onto the return.
  nlohmann::json entries(const Word& list, const JsonValue& said) const {
    const auto is_value = [](const JsonValue& each) { return each.kind == JsonValue::Kind::Single; };
    const bool is_without_names = list.name == "uk_properties" || list.name == "expenses" || list.name == "charges" ||
                                  (list.name == "pensions" && tax_year >= kFirstYearOfNewReturn);
    nlohmann::json entries = nlohmann::json::array();
    for (const JsonValue& entry : entries_of(said, list.name)) {
      nlohmann::json words = of(list, entry);
      if (words.size() == 1 && words.begin()->is_string()) {
        const bool has_only_values = std::ranges::all_of(entry.members, is_value);
        if (has_only_values && is_without_names) continue;
        if (!has_only_values) words = plain_json(entry);
      }
      if (!words.empty()) entries.push_back(std::move(words));
    }
    return entries;
  }
};

// The accounts that this file tells otherwise, or leaves out.
std::vector<Period> changed_accounts(const JsonValue& before, const JsonValue& now) {
  std::vector<Period> changed;
  for (const char* list : {"trades", "partnerships"}) {
    const Word& trade = *std::ranges::find(word_table().client.words, list, &Word::name);
    const Word& word = *std::ranges::find(trade.words, "accounts", &Word::name);
    const auto on_pages = [&](const JsonValue& accounts) { return WordsOnPages().of(word, accounts); };
    for (const JsonValue& business : entries_of(before, list)) {
      const JsonValue* same = find_business(now, list, text_in(business, "name"));
      const auto kept = same ? entries_of(*same, "accounts") : std::span<const JsonValue>();
      for (const JsonValue& accounts : entries_of(business, "accounts")) {
        if (std::ranges::find(kept, on_pages(accounts), on_pages) != kept.end()) continue;
        changed.push_back({day_in(accounts, "from"), day_in(accounts, "until")});
      }
    }
  }
  return changed;
}

// Without accounts a year can't be printed, so it changes when they come.
void add_newly_taxed_years(std::set<int>& years, const ClientImport& import) {
  if (import.is_new) return;
  for (const Trade& trade : trades_of(import.client)) {
    if (!import.trades_named.contains({0, trade.number()})) continue;
    for (const int tax_year : years_of_client(import.client.id)) {
      const bool was_taxed = import.trades_taxed.contains({tax_year, trade.number()});
      if (!was_taxed && is_taxed_with_accounts(trade, tax_year)) years.insert(tax_year);
    }
  }
}

// The return asks for it, and a letting without rent counts there, too.
bool all_lettings_have_ended(const JsonValue& year, int tax_year) {
  const auto has_ended = [&](const JsonValue& letting) {
    const DayNumber end = day_in(letting, "let_until");
    return says_yes(&letting, "income_ceased") || (end != kNoDate && end <= tax_year_end(tax_year));
  };
  const auto in_uk = entries_of(year, "uk_properties"), in_eea = entries_of(year, "eea_holiday_lettings");
  return !(in_uk.empty() && in_eea.empty()) && std::ranges::all_of(in_uk, has_ended) &&
         std::ranges::all_of(in_eea, has_ended);
}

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
  add_newly_taxed_years(years_changed, import);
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
  const WordsOnPages on_pages{client, tax_year, std::ranges::min(years_of_client(client.id)) == tax_year};
  return on_pages.of(word_table().year, before.words) != on_pages.of(word_table().year, now) ||
         all_lettings_have_ended(before.words, tax_year) != all_lettings_have_ended(now, tax_year);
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
