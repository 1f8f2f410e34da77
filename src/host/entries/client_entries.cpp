#include "host/entries/client_entries.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "host/mistakes/needed_words.h"
#include "host/mistakes/sense_checks.h"
#include "host/reading/syntax_mistake.h"
#include "host/words/countries.h"
#include "host/words/word_guesses.h"
#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "platform/text/printable.h"
#include "platform/text/text.h"
#include "rules/property.h"

namespace quay {
namespace {

using nlohmann::json;

// Reading a value

[[noreturn]] void refuse(const JsonValue& where, const std::string& problem) {
  throw ClientFileError(where, problem);
}

// A value that stands without quotation marks.
[[noreturn]] void refuse_bare(const JsonValue& said, const std::string& problem) {
  refuse(said, problem + (said.value.is_string() ? ", without quotation marks" : ""));
}

double amount_from(const Word& word, const JsonValue& said) {
  constexpr double kMost = 1e12;
  const std::string mistake = said.value.is_string() ? mistake_in_loss(said.value.get<std::string>()) : "";
  if (!mistake.empty()) refuse_bare(said, mistake);
  if (!said.value.is_number()) refuse_bare(said, "must be an amount in pounds, such as 1250.50");
  if (!said.in_thousands.empty()) refuse(said, "must be " + said.in_thousands + " or have no more than two decimals");
  const double amount = said.value.get<double>();
  if (amount < 0 && !word.may_be_negative) refuse(said, "can't be negative");
  if (std::abs(amount) > kMost) refuse(said, "is too large an amount");
  const double pence = ttround(amount, 2, kRoundNearest);
  if (ttdoubcmp(amount, pence) != 0) refuse(said, "must be an amount with no more than two decimals");
  return pence;
}

std::int32_t number_from(const JsonValue& said) {
  const bool is_number = said.value.is_number_integer() && said.value.get<double>() >= 0 &&
                         said.value.get<double>() <= std::numeric_limits<std::int32_t>::max();
  if (!is_number) refuse_bare(said, "must be a whole number");
  return said.value.get<std::int32_t>();
}

double percent_from(const JsonValue& said) {
  const bool is_percent = said.value.is_number() && said.value.get<double>() >= 0 && said.value.get<double>() <= 100;
  if (!is_percent) refuse_bare(said, "must be a percentage from 0 to 100");
  return said.value.get<double>();
}

DayNumber date_from(const JsonValue& said) {
  constexpr int kFirstYear = 1850, kLastYear = 2150;
  const auto day = said.value.is_string() ? read_iso_date(said.value.get_ref<const std::string&>()) : std::nullopt;
  if (!day || *day == kNoDate) refuse(said, "must be a date, the year first, such as \"2025-04-05\"");
  const int year = int_to_date(*day).year;
  if (year < kFirstYear || year > kLastYear) refuse(said, "is a date far from our times");
  return *day;
}

std::string text_from(const Word& word, const JsonValue& said) {
  if (!said.value.is_string()) refuse(said, "must be a text in quotation marks");
  const std::string text(trim(said.value.get_ref<const std::string&>()));
  if (printable(text) != text || text.find('\n') != std::string::npos) refuse(said, "must be a text of one line");
  if (text.find("\uFFFD") != std::string::npos) refuse(said, "has lost a letter: type it again (\"" + text + "\")");
  if (word.needed && text.empty()) refuse(said, "is empty");
  if (word.most_bytes) require_length(text, word.most_bytes);
  return text;
}

std::string country_from(const Word& word, const JsonValue& said) {
  const std::string text = text_from(word, said), code = country_code(text);
  if (code.empty() && !text.empty()) refuse(said, instead_of_country(text));
  if (word.is_in_eea && !isEEACountryCode(code)) refuse(said, "must be a country of the European Economic Area");
  return code;
}

json choice_from(const Word& word, const JsonValue& said, int tax_year) {
  const json& name = said.value;
  if (name.is_string() && word.choices.contains(name)) return word.choices.at(name.get_ref<const std::string&>());
  refuse(said, instead_of_choice(name.is_string() ? name.get<std::string>() : "", word, tax_year));
}

// As records take it.
json value_from(const Word& word, const JsonValue& said, int tax_year) {
  switch (word.kind) {
    case Word::Kind::Amount: {
      const double amount = amount_from(word, said);
      return word.counts_as_zero && amount == 0 ? json::array({0, static_cast<int>('N'), 0}) : json(amount);
    }
    case Word::Kind::Number:
      return number_from(said);
    case Word::Kind::Percent:
      return percent_from(said);
    case Word::Kind::Date:
      return date_from(said);
    case Word::Kind::Text:
      return text_from(word, said);
    case Word::Kind::Country:
      return country_from(word, said);
    case Word::Kind::Answer:
      if (!said.value.is_boolean()) refuse_bare(said, "must be true or false");
      return said.value;
    default:
      return choice_from(word, said, tax_year);
  }
}

// An amount of 0, a share of all and the usual answer say no more than silence: they make no claim, and no page of the
// return.
bool says_nothing(const Word& word, const json& value) {
  if (word.needed) return false;
  if (word.kind == Word::Kind::Answer) return word.usual_answer == value.get<bool>();
  return (word.kind == Word::Kind::Amount && value == 0) || (word.kind == Word::Kind::Percent && value == 100);
}

// Finding a word

const Word& find_word(const Word& part, const JsonValue& said, int tax_year) {
  const Word* of_another_year = nullptr;
  for (const Word& word : part.words) {
    if (word.name != said.name) continue;
    if (tax_year == 0 || word.is_asked_for(tax_year)) return word;
    of_another_year = &word;
  }
  if (!of_another_year) {  // of a kind that there isn't, only its value tells what is meant
    const bool is_kind = said.name == "kind" && said.value.is_string();
    refuse(said, "isn't a word that is known here" +
                     instead_of_word(is_kind ? said.value.get<std::string>() : said.name, part, tax_year));
  }
  const bool is_too_early = tax_year < of_another_year->from;
  refuse(said, (is_too_early ? "belongs to tax years from " + std::to_string(of_another_year->from)
                             : "belongs to tax years until " + std::to_string(of_another_year->until)) +
                   perhaps_meant(said.name, part, tax_year));
}

}  // namespace

// The records that an entry fills: first those of its row, one below the other, then single ones beside them.
class EntryBeingRead {
 public:
  EntryBeingRead(const Word& word, const JsonValue& entry, int tax_year)
      : row_count_(word.records.size()),
        being_stored_(&entry),
        tax_year_(tax_year),
        says_something_(word.kind == Word::Kind::List || !word.settings.empty()) {
    for (const std::string& name : word.records) records_.push_back({name, make_entry_record(name), &entry});
    set(word.settings, entry);
  }

  void set(const Word& word, const JsonValue& said) {
    try {
      const json value = value_from(word, said, tax_year_);
      if (says_nothing(word, value)) return;
      says_something_ = true;
      if (value != false) set(word.settings, said);
      if (value.is_object()) return set(settings_from(value), said);
      for (const FieldPlace& place : word.places) record(place.record, said).set(place.field, value);
    } catch (const std::invalid_argument& problem) {
      refuse(said, problem.what());
    }
  }

  bool says_something() const { return says_something_; }

  // Answers the number of the entry, below which others may hang.
  template <typename NextNumber>
  std::optional<std::int32_t> store(ClientImport& import, std::optional<std::int32_t> parent, bool is_numbered,
                                    const NextNumber& next_number) {
    for (std::size_t i = 0; i < records_.size(); ++i) {
      const bool is_single = i >= row_count_ || !is_numbered;
      auto& [name, record, said] = records_[i];
      being_stored_ = said;
      for (const Word::Setting& setting : of_parent_) {
        if (setting.place.record == name) record->set(setting.place.field, parent.value_or(0));
      }
      const std::int32_t number = record->store(import, {parent, is_single ? 0 : next_number(name)});
      if (i < row_count_) parent = is_single && parent ? parent : std::optional(number);
    }
    return parent;
  }
  // What the file says of the record that was stored last, or refused.
  const JsonValue& being_stored() const { return *being_stored_; }

 private:
  void set(const std::vector<Word::Setting>& settings, const JsonValue& said) {
    for (const Word::Setting& setting : settings) {
      if (setting.value == "parent") {
        of_parent_.push_back(setting);
      } else {
        record(setting.place.record, said).set(setting.place.field, year_from(setting.value));
      }
    }
  }
  json year_from(const json& value) const {
    if (value == "year") return tax_year_;
    return value == "year before" ? json(tax_year_ - 1) : value;
  }

  EntryRecord& record(const std::string& name, const JsonValue& said) {
    const auto found = std::ranges::find(records_, name, &Named::name);
    if (found != records_.end()) return *found->record;
    records_.push_back({name, make_entry_record(name), &said});
    return *records_.back().record;
  }

  struct Named {
    std::string name;
    std::unique_ptr<EntryRecord> record;
    const JsonValue* said;  // the first that it holds
  };
  std::vector<Named> records_;
  std::vector<Word::Setting> of_parent_;  // fields that hold the number of the record above
  std::size_t row_count_;
  const JsonValue* being_stored_;
  int tax_year_;
  bool says_something_;
};

// Numbers of different years never meet, since some records belong to a source through all years.
std::int32_t ClientEntries::next_number(const std::string& record) {
  return import_.tax_year * kNumbersOfYear + ++numbers_[record];
}

bool ClientEntries::store_entry(const Word& word, const JsonValue& entry, EntryAround around) {
  if (entry.kind != JsonValue::Kind::Object) {
    mistakes_.add(entry, "must have words of its own in curly brackets, such as " +
                             example_of_entry(word, entry, import_.tax_year) + " (" + word.short_meaning() + ")");
    return false;
  }
  EntryBeingRead records(word, entry, import_.tax_year);
  std::vector<std::pair<const Word*, const JsonValue*>> values, parts;
  std::vector<std::string> advice;
  for (const JsonValue& said : entry.members) {
    const Word* found = nullptr;
    try {
      found = &find_word(word, said, import_.tax_year);
    } catch (const ClientFileError& unknown) {
      mistakes_.add(unknown);
      advice.push_back(perhaps_meant(said.name, word, import_.tax_year));
      continue;
    }
    if (found->has_words()) {
      parts.emplace_back(found, &said);
    } else if (mistakes_.none_from([&] { records.set(*found, said); })) {
      values.emplace_back(found, &said);
    }
  }
  mistakes_.none_from([&] { require_needed_words(word, entry, import_.tax_year, advice); });
  around.is_stored = around.is_stored && has_what_it_needs(word, entry);
  for (const auto& [value, said] : values) check_sense(*value, *said, entry, import_.tax_year, mistakes_);

  around.is_stored = around.is_stored && store_records(word, entry, records, around);
  for (const auto& [part, said] : parts) store_part(*part, *said, around);
  if (!mistakes_.are_in(entry)) {
    for (const auto& [value, said] : values) mistakes_.none_from([&] { check_part_of_whole(*value, *said, entry); });
  }
  return around.is_stored;
}

bool ClientEntries::has_what_it_needs(const Word& word, const JsonValue& entry) const {
  return mistakes_.none() || std::ranges::all_of(word.words, [&](const Word& asked) {
           const JsonValue* said = entry.member(asked.name);
           return !is_needed(asked, entry, import_.tax_year) || (said && !mistakes_.are_in(*said));
         });
}

// Answers whether others can hang below. What speaks against a record that lacks something may follow from that, and so
// may what speaks against a year's words about what "client" tells of.
bool ClientEntries::store_records(const Word& word, const JsonValue& entry, EntryBeingRead& records,
                                  EntryAround& around) {
  if (!records.says_something()) return true;
  const bool is_sound = !mistakes_.are_in(entry);
  try {
    around.number = records.store(import_, around.number, word.kind == Word::Kind::List,
                                  [this](const std::string& record) { return next_number(record); });
    return true;
  } catch (const NotToldOfClient& problem) {
    if (is_sound && !mistakes_.are_in("client")) mistakes_.add_once(records.being_stored(), problem.what());
  } catch (const std::invalid_argument& problem) {
    if (is_sound) mistakes_.add(records.being_stored(), problem.what());
  }
  return word.records.empty();
}

void ClientEntries::store_part(const Word& word, const JsonValue& part, EntryAround around) {
  const bool is_said_to_be_none = part.value == 0 && !word.counts_as_zero;
  if (is_said_to_be_none) return;
  const bool is_one = word.kind == Word::Kind::Part || part.kind != JsonValue::Kind::List;  // a list of one
  if (is_one) {
    store_entry(word, part, around);
    return;
  }
  // An entry may follow on the one before it, as accounts do.
  for (const JsonValue& entry : part.members) around.is_stored = store_entry(word, entry, around);
}

}  // namespace quay
