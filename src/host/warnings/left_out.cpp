#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "host/warnings/copied_year.h"
#include "host/warnings/earlier_import.h"
#include "host/warnings/told_twice.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "store/return_dates.h"
#include "store/told_year.h"

namespace quay {
namespace {

constexpr const char* kBusinesses[] = {"trades", "partnerships"};

bool is_business(const Word& list) {
  return std::ranges::find(kBusinesses, list.name) != std::end(kBusinesses);
}

// What goes with a business that the file removes isn't missed, and one that it renames has its new name.
void follow_businesses(JsonValue& before, const JsonValue& client) {
  for (const char* list : kBusinesses) {
    for (const JsonValue& business : entries_of(client, list)) {
      const std::string name = text_in(business, "name"), former_name = text_in(business, "former_name");
      for (JsonValue& known : entries_of(before, list)) {
        const std::string known_name = text_in(known, "name");
        if (known_name.empty()) continue;
        if (equal_ignoring_case(known_name, former_name)) known.member("name")->value = name;
        if (equal_ignoring_case(known_name, name) && says_yes(&business, "removed")) known.members.clear();
      }
    }
  }
}

// Which an import doesn't take out, or the practice has from elsewhere now.
class WordsThatStay {
 public:
  WordsThatStay(const ClientImport& import, int tax_year)
      : has_year_before_(std::ranges::count(years_of_client(import.client.id), tax_year - 1) > 0),
        has_print_(PersonalTax::Data::PostedYearDA(import.client, tax_year - 1).Read()) {}

  void take_from(JsonValue& said) const {
    std::erase_if(said.members, [&](const JsonValue& word) { return stays(word.name); });
    for (JsonValue& member : said.members) take_from(member);
  }

 private:
  bool stays(std::string_view word) const {
    if (word == "payments_on_account") return !has_print_;
    if (word == "overlap_days" || word.ends_with("_brought_forward")) return has_year_before_;
    return word == "marriage" || word == "removed" || word == "former_name";
  }

  bool has_year_before_, has_print_;
};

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

struct Contents {
  std::vector<double> amounts;  // but 0
  std::vector<std::string> texts;
};
void collect(const JsonValue& said, Contents& contents) {
  if (said.value.is_number() && said.value != 0) contents.amounts.push_back(said.value.get<double>());
  if (said.value.is_string() && said.name != "kind") {
    contents.texts.push_back(letters_and_digits(said.value.get<std::string>()));
  }
  for (const JsonValue& member : said.members) collect(member, contents);
}

// Such as an expense of another kind, a total in place of its parts, or "net" in place of "gross".
bool is_said_otherwise(const ToldTwice& amount, const ToldTwice& entry) {
  constexpr double kRounding = 1;
  constexpr std::string_view kOfOneThing[] = {"gross", "net", "paid"};
  const auto is_of_one = [&](const Word& word) { return std::ranges::count(kOfOneThing, word.name) > 0; };
  double added = 0;
  for (const ToldTwice& each : entry.inside) {
    if (each.word->kind != Word::Kind::Amount || each.before) continue;
    if (each.now->value == amount.before->value || (is_of_one(*amount.word) && is_of_one(*each.word))) return true;
    added += each.now->value.get<double>();
  }
  return std::abs(added - amount.before->value.get<double>()) <= kRounding;
}

// As somebody answers who has no such income any more.
bool says_0(const ToldTwice& entry) {
  const auto is_amount = [](const ToldTwice& each) { return each.word->kind == Word::Kind::Amount && each.now; };
  return std::ranges::any_of(entry.inside, is_amount) && !is_missed(*entry.word, *entry.now);
}

// Under another name, or with other figures.
bool has_changed(const ToldTwice& entry) {
  const auto has_other_amount = [](const ToldTwice& each) {
    return each.word->kind == Word::Kind::Amount && each.before && each.now && each.before->value != each.now->value;
  };
  return letters_and_digits(name_of_entry(*entry.word, *entry.before)) !=
             letters_and_digits(name_of_entry(*entry.word, *entry.now)) ||
         std::ranges::any_of(entry.inside, has_other_amount);
}

// What a file leaves out of a year, or of the client.
class Loss {
 public:
  Loss(const ToldTwice& all, const std::string& name, bool is_of_client) : is_of_client_(is_of_client) {
    for (const ToldTwice& list : all.inside) {
      for (const ToldTwice& entry : list.inside) {
        if (!entry.before && list.word->kind == Word::Kind::List) collect(*entry.now, new_.emplace_back());
      }
    }
    look_into(all, '"' + name + '"', !is_of_client);
  }

  const std::vector<const JsonValue*>& gone() const { return gone_; }
  std::string lines() const {
    return lines_.text() +
           (changed_.none() ? "" : "\n  Changed. Keep the old one as well, if there were both:" + changed_.text());
  }

 private:
  // A warning may have asked for it in another list.
  bool has_moved(const Word& list, const JsonValue& entry) const {
    const std::string name = letters_and_digits(name_of_entry(list, entry));
    Contents old;
    collect(entry, old);
    return std::ranges::any_of(new_, [&](const Contents& other) {
      const bool may_be_same = other.texts.empty() || std::ranges::count(other.texts, name) > 0;
      return may_be_same && std::ranges::find_first_of(old.amounts, other.amounts) != old.amounts.end();
    });
  }

  // Businesses stay, and accounts have their own warning.
  bool may_go(const Word& word) const { return word.name != "accounts" && !(is_of_client_ && is_business(word)); }

  void look_into(const ToldTwice& around, const std::string& place, bool tells_changes) {
    for (const ToldTwice& each : around.inside) {
      if (!each.before || (each.now && says_none(*each.now))) continue;
      const Word& word = *each.word;
      if (word.kind == Word::Kind::List) {
        look_into_list(each, place, tells_changes);
      } else if (each.now) {
        look_into(each, place + ", \"" + word.name + '"', tells_changes);
      } else if (is_missed(word, *each.before) &&
                 !(word.kind == Word::Kind::Amount && is_said_otherwise(each, around))) {
        gone_.push_back(each.before);
        lines_.add("at the beginning of " + place, '"' + word.name + "\": " + text_for_file(word, *each.before));
      }
    }
  }

  void look_into_list(const ToldTwice& list, const std::string& place, bool tells_changes) {
    const Word& word = *list.word;
    std::vector<const JsonValue*> gone, changed;
    for (const ToldTwice& entry : list.inside) {
      if (entry.now || !may_go(word) || !is_missed(word, *entry.before) || has_moved(word, *entry.before)) continue;
      gone.push_back(entry.before);
    }
    add_entries(lines_, list, place, gone);
    std::ranges::copy(gone, std::back_inserter(gone_));
    for (const ToldTwice& entry : list.inside) {
      if (!entry.before || !entry.now || says_0(entry)) continue;
      const bool is_changed = tells_changes && has_changed(entry);
      const std::string name = name_of_entry(word, *entry.now);
      look_into(entry, place + ", \"" + word.name + '"' + (name.empty() ? "" : ", " + name),
                tells_changes && !is_changed);
      if (is_changed) changed.push_back(entry.before);
    }
    add_entries(changed_, list, place, changed);
  }

  void add_entries(LinesForFile& lines, const ToldTwice& list, const std::string& place,
                   const std::vector<const JsonValue*>& entries) {
    if (entries.empty()) return;
    const Word& word = *list.word;
    const std::string name = '"' + word.name + '"';
    const bool has_brackets = list.now && (list.now->kind == JsonValue::Kind::List || bracketed_.contains(list.now));
    std::string all;
    for (const JsonValue* entry : entries) {
      const std::string text = text_for_file(word, without_gone(*entry));
      if (has_brackets) lines.add("at the beginning of " + place + ", " + name, text);
      all += text + ", ";
    }
    if (has_brackets) return;
    if (list.now) all += text_for_file(word, *list.now) + ", ";
    lines.add((list.now ? "in " + place + ", in place of " + name : "at the beginning of " + place),
              name + ": [ " + all.substr(0, all.size() - 2) + " ]");
    bracketed_.insert(list.now);
  }

  // Of an entry that is printed whole: what is told by itself isn't told twice.
  JsonValue without_gone(const JsonValue& said) const {
    JsonValue rest = said;
    rest.members.clear();
    for (const JsonValue& member : said.members) {
      if (std::ranges::count(gone_, &member) > 0) continue;
      JsonValue kept = without_gone(member);
      if (member.members.empty() || !kept.members.empty()) rest.members.push_back(std::move(kept));
    }
    return rest;
  }

  const bool is_of_client_;
  std::vector<Contents> new_;  // the entries that the practice didn't have
  std::vector<const JsonValue*> gone_;
  std::set<const JsonValue*> bracketed_;  // lists of one entry that a line has put into brackets
  LinesForFile lines_, changed_;
};

bool holds(const JsonValue& part, const JsonValue* said) {
  return &part == said || std::ranges::any_of(part.members, [&](const JsonValue& each) { return holds(each, said); });
}

// A warning asks to take out what was copied from the year before, and payments that a final print has otherwise. A
// claim to pay less is withdrawn so. Who does that leaves out nothing else.
bool may_be_meant(const std::vector<const JsonValue*>& gone, const std::vector<CopiedWord>& copied) {
  return std::ranges::all_of(gone, [&](const JsonValue* said) {
    if (said->name == "payments_on_account") return !said->member("january_paid") && !said->member("july_paid");
    return said->name == "reduced_payments_on_account" || std::ranges::any_of(copied, [&](const CopiedWord& word) {
             return word.may_be_over && holds(*said, word.said);
           });
  });
}

}  // namespace

void warn_of_what_goes(FileWarnings& warnings, const ClientImport& import, const JsonValue& typed) {
  const JsonValue& client = *typed.member("client");
  for (const auto& [tax_year, known] : import.typed_before) {
    const std::string name = tax_year ? std::to_string(tax_year) : "client";
    const JsonValue& now = tax_year ? *typed.member("years")->member(name) : client;
    if (plain_json(known) == plain_json(now)) continue;
    JsonValue before = known;
    follow_businesses(before, client);
    WordsThatStay(import, tax_year).take_from(before);
    const ToldTwice both = hold_together(tax_year ? word_table().year : word_table().client, before, now, tax_year);
    const Loss loss(both, name, tax_year == 0);
    if (loss.gone().empty()) continue;
    if (tax_year && may_be_meant(loss.gone(), copied_words(import, typed, tax_year, before))) continue;
    warnings.add("this file leaves out what the practice had of " + (tax_year ? name : "the client") +
                 ", so it no longer counts. An import replaces " + (tax_year ? "the whole year" : "those details") +
                 ". Copy the lines that still hold into the file, each to its place, and import again:" + loss.lines());
  }
}

}  // namespace quay
