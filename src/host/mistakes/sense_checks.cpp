#include "host/mistakes/sense_checks.h"

#include <algorithm>

#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "platform/text/text.h"

namespace quay {
namespace {

// What the entry says under a word, or under "part.word". Null when it says nothing.
const JsonValue* find_said(const JsonValue& entry, const std::string& path) {
  const JsonValue* found = &entry;
  for (const std::string& name : split(path, '.')) {
    found = found->member(name);
    if (!found) return nullptr;
  }
  return found;
}

DayNumber day_of(const JsonValue* said) {
  if (!said || !said->value.is_string()) return kNoDate;
  return read_iso_date(said->value.get_ref<const std::string&>()).value_or(kNoDate);
}

void check_limit(const Word& word, const JsonValue& said) {
  if (!word.limit || !is_above(said.value.get<double>(), *word.limit)) return;
  throw ClientFileError(said, strprintf("can't be more than £%.0f", *word.limit));
}

void check_order_of_dates(const Word& word, const JsonValue& said, const JsonValue& entry) {
  for (const std::string& path : word.not_before) {
    if (day_of(&said) < day_of(find_said(entry, path))) throw ClientFileError(said, "can't be before \"" + path + "\"");
  }
}

void check_kind_of_entry(const Word& word, const JsonValue& said, const JsonValue& entry,
                         const FileMistakes& mistakes) {
  const JsonValue* kind = word.kind == Word::Kind::Amount ? entry.member("kind") : nullptr;
  if (!kind || mistakes.are_in(*kind) || is_zero(said.value.get<double>())) return;
  const auto is_among = [&](const std::vector<std::string>& kinds) {
    return kinds.empty() || std::ranges::count(kinds, kind->value.get<std::string>()) > 0;
  };
  if (!is_among(word.for_kinds)) throw ClientFileError(said, "doesn't go with the kind " + kind->value.dump());
  if (said.value.get<double>() < 0 && !is_among(word.negative_kinds)) {
    throw ClientFileError(said, "can't be negative with the kind " + kind->value.dump());
  }
}

void require_between(const JsonValue& said, DayNumber first, DayNumber last) {
  if (first <= day_of(&said) && day_of(&said) <= last) return;
  throw ClientFileError(said, first == kNoDate ? "can't be after " + long_date(last)
                                               : "must be from " + long_date(first) + " to " + long_date(last));
}

void require_tax_year(const JsonValue& said, int first, int last) {
  const int tax_year = said.value.get<int>();
  if (first <= tax_year && tax_year <= last) return;
  throw ClientFileError(said, strprintf("must be a tax year from %d to %d", first, last));
}

void check_time(const Word& word, const JsonValue& said, const JsonValue& entry, int tax_year) {
  switch (word.when) {
    case Word::When::Any:
      return;
    case Word::When::Past:
      if (day_of(&said) > today()) throw ClientFileError(said, "can't be in the future");
      return;
    case Word::When::InYear:
      return require_between(said, tax_year_start(tax_year), tax_year_end(tax_year));
    case Word::When::InYearOrNext:  // what the entry carries back itself is of this year
      return require_between(said, tax_year_start(tax_year),
                             tax_year_end(is_positive(pounds_in(entry, "carried_back")) ? tax_year : tax_year + 1));
    case Word::When::ByYearEnd:
      return require_between(said, kNoDate, tax_year_end(tax_year));
    case Word::When::SixYearsBefore:
      return require_tax_year(said, tax_year - 6, tax_year - 1);
  }
}

bool fits(char letter, char sign_of_form) {
  if (sign_of_form == '9') return letter >= '0' && letter <= '9';
  return letter >= 'A' && letter <= 'Z';
}

void check_form(const Word& word, const JsonValue& said) {
  if (word.form.empty()) return;
  const std::string text = upper_case(StripSpacesAndHyphens(trim(said.value.get_ref<const std::string&>())));
  if (!text.empty() && !std::ranges::equal(text, word.form, fits)) {
    const bool has_digits = word.form.find('9') != std::string::npos,
               has_letters = word.form.find('A') != std::string::npos;
    throw ClientFileError(said, "must have the form " + word.form + ", with " +
                                    (has_digits ? "a digit for each 9" : "") +
                                    (has_digits && has_letters ? " and " : "") +
                                    (has_letters ? "a letter for each A" : "") + " (" + word.short_meaning() + ")");
  }
}

}  // namespace

void check_part_of_whole(const Word& word, const JsonValue& said, const JsonValue& entry) {
  if (word.at_most.empty()) return;
  double whole = 0;
  std::string names;
  for (const std::string& path : word.at_most) {
    const JsonValue* other = find_said(entry, path);
    if (!other || !other->value.is_number()) continue;
    whole += other->value.get<double>();
    names += (names.empty() ? "\"" : " and \"") + other->name + "\"";
  }
  if (!is_above(said.value.get<double>(), std::max(whole, 0.0))) return;
  throw ClientFileError(said, "can't be more than " + (names.empty() ? "\"" + word.at_most.front() + "\"" : names));
}

void check_sense(const Word& word, const JsonValue& said, const JsonValue& entry, int tax_year,
                 FileMistakes& mistakes) {
  mistakes.none_from([&] {
    check_limit(word, said);
    check_order_of_dates(word, said, entry);
    check_kind_of_entry(word, said, entry, mistakes);
    check_time(word, said, entry, tax_year);
    check_form(word, said);
  });
}

}  // namespace quay
