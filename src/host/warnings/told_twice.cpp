#include "host/warnings/told_twice.h"

#include <algorithm>
#include <map>

#include "host/entries/certificates.h"
#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "platform/text/text.h"
#include "rules/rates.h"
#include "rules/trades/accounting_dates.h"

namespace quay {
namespace {

// Its words that somebody says, in the order of the table. One that has changed over the years has several rows.
std::vector<const Word*> words_said(const Word& part, int tax_year, const JsonValue& before, const JsonValue& now) {
  std::vector<const Word*> words;
  for (const Word& word : part.words) {
    if (!before.member(word.name) && !now.member(word.name)) continue;
    const auto same = std::ranges::find(words, word.name, [](const Word* each) { return each->name; });
    if (same == words.end()) {
      words.push_back(&word);
    } else if (word.is_asked_for(tax_year)) {
      *same = &word;
    }
  }
  return words;
}

const Word* naming_word(const Word& list) {
  const auto text = std::ranges::find(list.words, Word::Kind::Text, &Word::kind);
  return text == list.words.end() ? nullptr : &*text;
}

// Accounts have them in place of a name.
Period days_of(const JsonValue& entry) {
  return {day_in(entry, "from"), day_in(entry, "until")};
}

std::span<const JsonValue> entries_in(const JsonValue* list) {
  if (!list || says_none(*list)) return {};
  return list->kind == JsonValue::Kind::List ? std::span(list->members) : std::span(list, 1);
}

ToldTwice hold_together(const Word& word, const JsonValue* before, const JsonValue* now, int tax_year);

// By which an entry is known again.
struct Marks {
  nlohmann::json all;
  std::string naming_word, name, kind;
  std::vector<double> amounts;
  std::vector<std::string> dates;
};

std::vector<std::string> dates_in(const Word& list, const JsonValue& entry) {
  std::vector<std::string> dates;
  for (const Word& word : list.words) {
    if (word.kind == Word::Kind::Date && word.needed) dates.push_back(text_in(entry, word.name));
  }
  return dates;
}

// Whichever of the two amounts it tells.
nlohmann::json all_words(const Word& list, const JsonValue& entry, int tax_year) {
  nlohmann::json all = plain_json(entry);
  if (const auto gross = amount_before_tax(list, entry, tax_year)) {
    for (const char* word : {"net", "paid"}) all.erase(word);
    all["gross"] = ttround(*gross, 2, kRoundNearest);
  }
  return all;
}

Marks marks_of(const Word& list, const JsonValue& entry, int tax_year) {
  const bool goes_by_days = !has_names(list) && days_of(entry).is_set();
  const Word* word = naming_word(list);
  return {all_words(list, entry, tax_year),
          word ? word->name : "",
          letters_and_digits(name_of_entry(list, entry)),
          text_in(entry, "kind"),
          goes_by_days ? std::vector<double>() : amounts_in(list, entry),
          dates_in(list, entry)};
}

// An old entry and a new one are the same when they share a key.
using Keys = std::vector<nlohmann::json>;
using KeysOf = Keys (*)(const Marks& marks, bool is_old);

// Beside the name, the dates are as they were or one of the amounts is, unless the old entry had none.
Keys keys_under(const nlohmann::json& name, const Marks& marks, bool is_old) {
  Keys keys;
  const auto add = [&](const nlohmann::json& value) { keys.push_back(nlohmann::json::array({name, value})); };
  add(marks.dates);
  for (const double amount : marks.amounts) add(amount);
  if (!is_old || marks.amounts.empty()) add(nullptr);
  return keys;
}

constexpr KeysOf kSame[] = {
    [](const Marks& marks, bool) { return Keys(1, marks.all); },
    [](const Marks& marks, bool is_old) {
      return keys_under({marks.name, marks.kind}, marks, is_old);
    },
    [](const Marks& marks, bool is_old) { return keys_under(marks.name, marks, is_old); },
    [](const Marks& marks, bool) { return Keys(marks.amounts.empty() ? 0 : 1, marks.amounts); },
    // One that has only got its name.
    [](const Marks& marks, bool is_old) {
      nlohmann::json rest = marks.all;
      const bool had_name = rest.erase(marks.naming_word) > 0 && is_old;
      return Keys(had_name ? 0 : 1, rest);
    },
};

struct Entry {
  const JsonValue* said;
  Marks marks;
  const JsonValue* same = nullptr;
};

// Each old entry takes the first new one that is left. There may be thousands.
void pair_off(std::vector<Entry>& had, std::vector<Entry>& has, KeysOf keys_of) {
  std::map<nlohmann::json, std::vector<Entry*>> left;  // by key, the first at the back
  for (auto each = has.rbegin(); each != has.rend(); ++each) {
    if (each->same) continue;
    for (nlohmann::json& key : keys_of(each->marks, false)) left[std::move(key)].push_back(&*each);
  }
  for (Entry& one : had) {
    if (one.same) continue;
    Entry* first = nullptr;
    for (const nlohmann::json& key : keys_of(one.marks, true)) {
      const auto found = left.find(key);
      if (found == left.end()) continue;
      std::vector<Entry*>& entries = found->second;
      while (!entries.empty() && entries.back()->same) entries.pop_back();
      if (!entries.empty() && (!first || entries.back() < first)) first = entries.back();
    }
    if (!first) continue;
    one.same = first->said;
    first->same = one.said;
  }
}

std::vector<ToldTwice> entries_together(const Word& list, const JsonValue* before, const JsonValue* now, int tax_year) {
  const auto with_marks = [&](const JsonValue* said) {
    std::vector<Entry> entries;
    for (const JsonValue& entry : entries_in(said)) entries.push_back({&entry, marks_of(list, entry, tax_year)});
    return entries;
  };
  std::vector<Entry> had = with_marks(before), has = with_marks(now);
  for (const KeysOf keys_of : kSame) pair_off(had, has, keys_of);
  std::vector<ToldTwice> entries;
  for (const Entry& one : had) entries.push_back(hold_together(list, one.said, one.same, tax_year));
  for (const Entry& one : has) {
    if (!one.same) entries.push_back({&list, nullptr, one.said, {}});
  }
  return entries;
}

// Of an entry, or of a part.
std::vector<ToldTwice> words_together(const Word& part, const JsonValue& before, const JsonValue& now, int tax_year) {
  std::vector<ToldTwice> words;
  for (const Word* word : words_said(part, tax_year, before, now)) {
    const JsonValue *had = before.member(word->name), *has = now.member(word->name);
    const bool is_list = word->kind == Word::Kind::List;
    words.push_back(is_list ? ToldTwice{word, had, has, entries_together(*word, had, has, tax_year)}
                            : hold_together(*word, had, has, tax_year));
  }
  return words;
}

ToldTwice hold_together(const Word& word, const JsonValue* before, const JsonValue* now, int tax_year) {
  const auto has_words = [](const JsonValue* said) { return said && said->kind == JsonValue::Kind::Object; };
  ToldTwice both{&word, before, now, {}};
  if (has_words(before) && has_words(now)) both.inside = words_together(word, *before, *now, tax_year);
  return both;
}

}  // namespace

const ToldTwice* ToldTwice::member(std::string_view name) const {
  const auto found = std::ranges::find_if(inside, [&](const ToldTwice& each) { return each.word->name == name; });
  return found == inside.end() ? nullptr : &*found;
}

ToldTwice hold_together(const Word& part, const JsonValue& before, const JsonValue& now, int tax_year) {
  return hold_together(part, &before, &now, tax_year);
}

bool has_names(const Word& list) {
  return naming_word(list) != nullptr;
}

std::string name_of_entry(const Word& list, const JsonValue& entry) {
  const Word* word = naming_word(list);
  if (const std::string name = word ? text_in(entry, word->name) : ""; !name.empty()) return name;
  if (entry.member("kind")) return text_in(entry, "kind");
  const Period days = days_of(entry);
  return days.is_set() ? long_date(days.start) + " to " + long_date(days.end) : "";
}

std::vector<double> amounts_in(const Word& list, const JsonValue& entry) {
  std::vector<double> amounts;
  for (const Word& word : list.words) {
    const double amount = word.kind == Word::Kind::Amount ? pounds_in(entry, word.name) : 0;
    if (amount != 0) amounts.push_back(amount);
  }
  return amounts;
}

std::optional<double> amount_before_tax(const Word& list, const JsonValue& entry, int tax_year) {
  const bool is_contribution = list.name == "personal_pensions";
  if (!is_contribution && std::ranges::count(kCertifiedLists, list.name) == 0) return std::nullopt;
  if (const JsonValue* gross = amount_in(&entry, "gross")) return gross->value.get<double>();
  if (!is_contribution) return pounds_in(entry, "net") + pounds_in(entry, "tax_deducted");
  return pounds_in(entry, "paid") / (1 - GetRates(tax_year).GetTaxPercents()[kBasicRate] / 100);
}

bool says_none(const JsonValue& said) {
  return said.kind == JsonValue::Kind::List ? said.members.empty()
                                            : said.kind == JsonValue::Kind::Single && !says_something(said);
}

bool is_missed(const Word& word, const JsonValue& said) {
  if (word.kind == Word::Kind::Answer) return word.usual_answer != said.value.get<bool>();
  if (word.kind == Word::Kind::Percent) return said.value != 100;
  if (says_none(said)) return word.counts_as_zero && said.value == 0;
  if (said.kind == JsonValue::Kind::Single) return true;
  if (said.kind == JsonValue::Kind::List) {
    return std::ranges::any_of(said.members, [&](const JsonValue& entry) { return is_missed(word, entry); });
  }
  bool has_amount = false, has_more = false;
  for (const Word* each : words_said(word, 0, said, said)) {
    if (word.kind == Word::Kind::List && each == naming_word(word)) continue;
    const bool is_amount = each->kind == Word::Kind::Amount, counts = is_missed(*each, *said.member(each->name));
    if (counts && (is_amount || each->has_words())) return true;
    has_amount = has_amount || is_amount;
    has_more = has_more || counts;
  }
  return has_more && (!has_amount || word.kind == Word::Kind::Part);
}

std::string text_for_file(const Word& word, const JsonValue& said) {
  if (said.kind == JsonValue::Kind::Single) return said.value.dump();
  const bool is_list = said.kind == JsonValue::Kind::List;
  std::string text;
  const auto add = [&](const std::string& more) { text += (text.empty() ? " " : ", ") + more; };
  if (is_list) {
    for (const JsonValue& entry : said.members) add(text_for_file(word, entry));
  } else {
    for (const Word* each : words_said(word, 0, said, said)) {
      add("\"" + each->name + "\": " + text_for_file(*each, *said.member(each->name)));
    }
  }
  return (is_list ? "[" : "{") + text + (is_list ? " ]" : " }");
}

}  // namespace quay
