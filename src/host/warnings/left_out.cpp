#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/entries/trade_facts.h"
#include "host/warnings/copied_year.h"
#include "host/warnings/earlier_import.h"
#include "host/warnings/told_twice.h"
#include "platform/text/text.h"
#include "prepare/foreign/carried_amounts.h"
#include "prepare/gains/capital_losses.h"
#include "prepare/lloyds/lloyds.h"
#include "prepare/property/carried_amounts.h"
#include "prepare/trusts/trusts_and_estates.h"
#include "records/client_years.h"
#include "store/return_dates.h"
#include "store/told_year.h"
#include "trading/carried_amounts.h"

namespace quay {
namespace {

constexpr const char* kBusinesses[] = {"trades", "partnerships"};

// What isn't missed

// What goes with a business that the file removes, while one that it renames has its new name.
void follow_businesses(JsonValue& before, const JsonValue& client) {
  for (const char* list : kBusinesses) {
    for (JsonValue& known : entries_of(before, list)) {
      const JsonValue* business = find_business(client, list, text_in(known, "name"));
      if (!business) continue;
      known.member("name")->value = text_in(*business, "name");
      if (says_yes(business, "removed")) known.members.clear();
    }
  }
}

using IsWord = bool (*)(const std::string& name);

void forget(JsonValue& said, IsWord is_known) {
  std::erase_if(said.members, [&](const JsonValue& each) { return is_known(each.name); });
  for (JsonValue& member : said.members) forget(member, is_known);
}

bool stays_in_practice(const std::string& word) {
  return word == "marriage" || word == "removed" || word == "former_name";
}

bool is_brought_forward(const std::string& word) {
  return word == "overlap_days" || word.ends_with("_brought_forward");
}

// Where a year enters what is brought forward, and from what the year before gives it.
struct BroughtForward {
  std::string_view word;
  const CarriedAmount& amount;
};
const BroughtForward kBroughtForward[] = {
    {"trades", kAmountsOfSoleTrades},
    {"partnerships", kAmountsOfPartnerships},
    {"uk_property_claims", kUkPropertyLosses},
    {"uk_property_claims", kUkPropertyFinanceCosts},
    {"foreign_property_claims", kForeignPropertyLosses},
    {"foreign_property_claims", kForeignFinanceCosts},
    {"foreign_property_claims", kEeaHolidayLettingLosses},
    {"trust_finance_costs_brought_forward", kTrustFinanceCosts},
    {"lloyds", kLloydsLosses},
    {"capital_gains", kCapitalLosses},
};

void forget_what_comes_forward(JsonValue& before, const PMCO_INT_REF& client, int tax_year) {
  const std::vector<int> years = years_of_client(client.id);
  if (std::ranges::count(years, tax_year - 1) == 0) return;
  for (const auto& [word, amount] : kBroughtForward) {
    JsonValue* said = before.member(word);
    if (!said || !amount.concerns(client, tax_year - 1)) continue;
    if (is_brought_forward(said->name)) said->value = 0;
    forget(*said, is_brought_forward);
  }
}

// Lines for a client file, each below its place there.
class LinesForFile {
 public:
  void add(const std::string& place, const std::string& line) {
    auto known = std::ranges::find(places_, place, &Place::name);
    if (known == places_.end()) known = places_.insert(places_.end(), {place, ""});
    known->lines += "\n    " + line + ",";
  }
  bool none() const { return places_.empty(); }
  std::string text() const {
    std::string text;
    for (const Place& place : places_) text += "\n  " + place.name + ":" + place.lines;
    return text;
  }

 private:
  struct Place {
    std::string name, lines;
  };
  std::vector<Place> places_;
};

// What is only said otherwise

// A file says one of the two.
constexpr std::pair<std::string_view, std::string_view> kNeverTogether[] = {
    {"gross", "net"},
    {"gross", "paid"},
    {"gain", "proceeds"},
    {"gain", "cost"},
    {"profit", "turnover"},
    {"profit", "other_income"},
    {"profit", "expenses"},
    {"profit", "disallowable"},
    {"profit", "additions"},
    {"profit", "deductions"},
    {"trading_allowance", "expenses"},
    {"trading_allowance", "disallowable"},
    {"trading_allowance", "capital_allowances"},
};

bool stands_in_place_of(const std::string& gone, const std::string& added) {
  constexpr const char* kOfAll = "total";  // expenses
  return gone == kOfAll || added == kOfAll || std::ranges::any_of(kNeverTogether, [&](const auto& pair) {
           return pair == std::pair<std::string_view, std::string_view>(gone, added) ||
                  pair == std::pair<std::string_view, std::string_view>(added, gone);
         });
}

// By another word of the entry, such as another kind of expense.
bool is_said_otherwise(const ToldTwice& gone, const ToldTwice& entry) {
  constexpr double kRounding = 1;
  const ToldTwice* expenses = entry.member("expenses");
  const bool has_total = expenses && expenses->now && amount_in(expenses->now, "total");
  if (gone.word->name == "disallowable" && has_total) return true;
  double added = 0;
  for (const ToldTwice& each : entry.inside) {
    if (each.before || !is_missed(*each.word, *each.now)) continue;
    if (stands_in_place_of(gone.word->name, each.word->name)) return true;
    if (each.word->kind != Word::Kind::Amount || gone.word->kind != Word::Kind::Amount) continue;
    if (each.now->value == gone.before->value) return true;
    added += each.now->value.get<double>();
  }
  return added != 0 && std::abs(added - gone.before->value.get<double>()) <= kRounding;
}

// As somebody answers who has no such income any more.
bool says_0(const ToldTwice& entry) {
  const auto is_amount = [](const ToldTwice& each) { return each.word->kind == Word::Kind::Amount && each.now; };
  return std::ranges::any_of(entry.inside, is_amount) && !is_missed(*entry.word, *entry.now);
}

// Under another name, or with other figures.
bool is_another(const ToldTwice& entry, int tax_year) {
  constexpr double kRounding = 1;
  const auto has_other_amount = [](const ToldTwice& each) {
    return each.word->kind == Word::Kind::Amount && each.before && each.now && each.before->value != each.now->value;
  };
  const auto before = amount_before_tax(*entry.word, *entry.before, tax_year),
             now = amount_before_tax(*entry.word, *entry.now, tax_year);
  return letters_and_digits(name_of_entry(*entry.word, *entry.before)) !=
             letters_and_digits(name_of_entry(*entry.word, *entry.now)) ||
         std::ranges::any_of(entry.inside, has_other_amount) || (before && now && std::abs(*before - *now) > kRounding);
}

// What a client has once can only be corrected. Accounts are held together by their days.
bool stands_alone(const Word& list) {
  return list.name == "state_pension" || list.name == "accounts";
}

// Then it isn't the file of a late paper.
bool keeps_anything(const ToldTwice& year) {
  const auto is_kept = [](const ToldTwice& each) {
    return each.before && each.now && is_missed(*each.word, *each.now);
  };
  return std::ranges::any_of(year.inside, [&](const ToldTwice& each) {
    return each.word->kind == Word::Kind::List ? std::ranges::any_of(each.inside, is_kept) : is_kept(each);
  });
}

// Such as a new address or bank account, which needn't have each word of the old.
bool is_another_part(const ToldTwice& part) {
  const auto has_amount = [](const Word& word) { return word.kind == Word::Kind::Amount; };
  const auto has_other_text = [](const ToldTwice& each) {
    return each.word->kind == Word::Kind::Text && each.before && each.now && each.before->value != each.now->value;
  };
  return std::ranges::none_of(part.word->words, has_amount) && std::ranges::any_of(part.inside, has_other_text);
}

// A sum in place of its parts, or the other way round.
bool are_only_split_otherwise(const ToldTwice& list) {
  constexpr double kRounding = 1;
  double gone = 0, added = 0;
  for (const ToldTwice& entry : list.inside) {
    if (entry.before && entry.now) continue;
    const std::vector<double> amounts = amounts_in(*list.word, entry.before ? *entry.before : *entry.now);
    if (!amounts.empty()) (entry.before ? gone : added) += amounts.front();
  }
  return added != 0 && std::abs(gone - added) <= kRounding;
}

// What a file leaves out of a year, or of the client.
class Loss {
 public:
  Loss(const ToldTwice& all, const std::string& name, int tax_year) : tax_year_(tax_year) {
    for (const ToldTwice& list : all.inside) {
      for (const ToldTwice& entry : list.inside) {
        if (list.word->kind == Word::Kind::List && !entry.before) new_.push_back(&entry);
      }
    }
    look_into(all, '"' + name + '"', &lines_);
  }

  const std::vector<const JsonValue*>& gone() const { return gone_; }
  bool has_changes() const { return !changed_.none(); }
  std::string lines() const {
    constexpr const char* kChanged =
        "\n  Changed. Keep the old one as well, or the sum, if there were both; else copy from it only what the new "
        "one lacks:";
    return lines_.text() + (has_changes() ? kChanged + changed_.text() : "");
  }

 private:
  // A warning may have asked for it in another list. Some of those have no names. But a company may well pay its
  // director the same as salary and dividends.
  bool has_moved(const ToldTwice& gone) {
    const std::string name = letters_and_digits(name_of_entry(*gone.word, *gone.before));
    const std::vector<double> amounts = amounts_in(*gone.word, *gone.before);
    const auto moved = std::ranges::find_if(new_, [&](const ToldTwice* entry) {
      if (entry->word == gone.word || entry->word->name == "employments" || gone.word->name == "employments") {
        return false;
      }
      const std::string new_name = letters_and_digits(name_of_entry(*entry->word, *entry->now));
      const std::vector<double> new_amounts = amounts_in(*entry->word, *entry->now);
      const bool may_lack_name = !has_names(*entry->word) && entry->word->subject == gone.word->subject;
      return (new_name == name || may_lack_name) && std::ranges::find_first_of(amounts, new_amounts) != amounts.end();
    });
    if (moved == new_.end()) return false;
    new_.erase(moved);
    return true;
  }

  // Businesses stay, and accounts have their own warning.
  bool may_go(const Word& word) const {
    const bool is_business = std::ranges::find(kBusinesses, word.name) != std::end(kBusinesses);
    return word.name != "accounts" && !(tax_year_ == 0 && is_business);
  }

  // Without `lines` it only counts.
  void look_into(const ToldTwice& around, const std::string& place, LinesForFile* lines) {
    for (const ToldTwice& each : around.inside) {
      if (!each.before || (each.now && says_none(*each.now))) continue;
      const Word& word = *each.word;
      if (!each.now && is_said_otherwise(each, around)) continue;
      if (word.kind == Word::Kind::List) {
        look_into_list(each, place, lines);
      } else if (each.now) {
        if (!is_another_part(each)) look_into(each, place + ", \"" + word.name + '"', lines);
      } else if (is_missed(word, *each.before)) {
        gone_.push_back(each.before);
        if (lines)
          lines->add("at the beginning of " + place, '"' + word.name + "\": " + text_for_file(word, *each.before));
      }
    }
  }

  void look_into_list(const ToldTwice& list, const std::string& place, LinesForFile* lines) {
    const Word& word = *list.word;
    std::vector<const JsonValue*> gone, changed;
    const bool are_all_there = are_only_split_otherwise(list);
    for (const ToldTwice& entry : list.inside) {
      if (entry.now || are_all_there || !may_go(word) || !is_missed(word, *entry.before) || has_moved(entry)) continue;
      gone.push_back(entry.before);
    }
    std::ranges::copy(gone, std::back_inserter(gone_));
    if (lines) add_entries(*lines, list, place, gone);
    const std::map<std::string, int> names = names_in(list);
    for (const ToldTwice& entry : list.inside) {
      if (!entry.before || !entry.now || says_0(entry)) continue;
      const bool is_told_whole = lines && !stands_alone(word) && is_another(entry, tax_year_);
      if (is_told_whole) changed.push_back(entry.before);
      look_into(entry, place + ", \"" + word.name + '"' + name_among(list, *entry.now, names),
                is_told_whole ? nullptr : lines);
    }
    add_entries(changed_, list, place, changed);
  }

  // How many entries of the file have each.
  static std::map<std::string, int> names_in(const ToldTwice& list) {
    std::map<std::string, int> names;
    for (const ToldTwice& entry : list.inside) {
      if (entry.now) ++names[name_of_entry(*list.word, *entry.now)];
    }
    return names;
  }

  // Where it has no name, or several have the same, it goes by its number.
  static std::string name_among(const ToldTwice& list, const JsonValue& entry,
                                const std::map<std::string, int>& names) {
    const std::string name = name_of_entry(*list.word, entry);
    if (list.now->kind != JsonValue::Kind::List) return name.empty() ? "" : ", " + name;
    if (!name.empty() && names.at(name) == 1) return ", " + name;
    return (name.empty() ? "" : ", " + name) + ", entry " + std::to_string(&entry - list.now->members.data() + 1);
  }

  void add_entries(LinesForFile& lines, const ToldTwice& list, const std::string& place,
                   const std::vector<const JsonValue*>& entries) {
    if (entries.empty()) return;
    const Word& word = *list.word;
    const std::string name = '"' + word.name + '"';
    const bool has_brackets = list.now && (list.now->kind == JsonValue::Kind::List || bracketed_.contains(list.now));
    std::string all;
    for (const JsonValue* entry : entries) {
      const std::string text = text_for_file(word, *entry);
      if (has_brackets) lines.add("at the beginning of " + place + ", " + name, text);
      all += text + ", ";
    }
    if (has_brackets) return;
    if (list.now) all += text_for_file(word, *list.now) + ", ";
    lines.add((list.now ? "in " + place + ", in place of " + name : "at the beginning of " + place),
              name + ": [ " + all.substr(0, all.size() - 2) + " ]");
    bracketed_.insert(list.now);
  }

  const int tax_year_;                 // 0: of the client
  std::vector<const ToldTwice*> new_;  // entries, of which each takes the place of one at most
  std::vector<const JsonValue*> gone_;
  std::set<const JsonValue*> bracketed_;  // lists of one entry that a line has put into brackets
  LinesForFile lines_, changed_;
};

// The rent of a letting isn't copied because one of its costs is.
bool holds(const JsonValue& part, const JsonValue* said) {
  return &part == said || std::ranges::any_of(part.members, [&](const JsonValue& each) {
    return each.name != "expenses" && holds(each, said);
  });
}

// A warning asks to correct or take out what was copied from the year before, and payments that a final print has
// otherwise. A claim to pay less is withdrawn so. Who does that leaves out nothing else.
bool may_be_meant(const std::vector<const JsonValue*>& gone, const std::vector<CopiedWord>& copied) {
  return std::ranges::all_of(gone, [&](const JsonValue* said) {
    if (said->name == "payments_on_account") return !said->member("january_paid") && !said->member("july_paid");
    return said->name == "reduced_payments_on_account" || std::ranges::any_of(copied, [&](const CopiedWord& word) {
             return holds(*said, word.said) || holds(*word.said, said);
           });
  });
}

}  // namespace

void warn_of_what_goes(FileWarnings& warnings, const ClientImport& import, const JsonValue& typed) {
  const JsonValue& client = *typed.member("client");
  std::vector<std::pair<std::string, std::string>> told;  // of what, and its lines
  bool has_loss = false;
  for (const auto& [tax_year, known] : import.typed_before) {
    const std::string name = tax_year ? std::to_string(tax_year) : "client";
    const JsonValue& now = tax_year ? *typed.member("years")->member(name) : client;
    JsonValue before = known;
    follow_businesses(before, client);
    forget(before, stays_in_practice);
    forget_what_comes_forward(before, import.client, tax_year);
    if (!PersonalTax::Data::PostedYearDA(import.client, tax_year - 1).Read()) {
      std::erase_if(before.members, [](const JsonValue& said) { return said.name == "payments_on_account"; });
    }
    const ToldTwice both = hold_together(tax_year ? word_table().year : word_table().client, before, now, tax_year);
    const Loss loss(both, name, tax_year);
    const bool is_meant =
        tax_year && keeps_anything(both) && may_be_meant(loss.gone(), copied_words(import, typed, tax_year, before));
    has_loss = has_loss || (!loss.gone().empty() && !is_meant);
    if (!is_meant || loss.has_changes()) told.emplace_back(tax_year ? name : "the client", loss.lines());
  }
  // Changes alone are a correction. Beside a loss they may be a late paper.
  for (const auto& [what, lines] : told) {
    if (!has_loss || lines.empty()) continue;
    warnings.add("this file leaves out what the practice had of " + what +
                 ", so it no longer counts. An import replaces all of that. Copy the lines that still hold into the "
                 "file, each to its place, and import again. What you took out on purpose isn't told again:" +
                 lines);
  }
}

void warn_of_years_of_removed_businesses(FileWarnings& warnings, const ClientImport& import) {
  if (import.removed_trades.empty()) return;
  const auto is_removed = [&](const JsonValue& business) {
    const auto has_name = [&](const std::string& name) { return equal_ignoring_case(name, text_in(business, "name")); };
    return std::ranges::any_of(import.removed_trades, has_name);
  };
  const auto client_before = import.typed_before.find(0);
  for (const int tax_year : years_of_client(import.client.id)) {
    auto told = PersonalTax::Data::year_as_told(import.client, tax_year);
    if (!told || std::ranges::count(import.years, tax_year) > 0) continue;
    JsonValue& year = told->typed ? *told->typed : told->words;
    if (client_before != import.typed_before.end()) follow_businesses(year, client_before->second);
    LinesForFile lines;
    for (const char* list : kBusinesses) {
      const Word& word = *std::ranges::find(word_table().year.words, list, &Word::name);
      const std::string place = strprintf("in \"%d\", \"%s\"", tax_year, list);
      for (const JsonValue& business : entries_of(year, list)) {
        if (is_removed(business) && is_missed(word, business)) lines.add(place, text_for_file(word, business));
      }
    }
    if (lines.none()) continue;
    warnings.add(
        strprintf("%d had entries of a business that this file removes, so they no longer count. If they belong "
                  "to another business, import %d again with them under that one's name:",
                  tax_year, tax_year) +
        lines.text());
  }
}

}  // namespace quay
