#include <algorithm>

#include "host/client_file.h"
#include "host/entry_records.h"
#include "host/word_table.h"

namespace quay {
namespace {

std::string kind_of_text(const Word& word) {
  if (!word.form.empty()) return "text like " + word.form;
  std::size_t most = word.most_bytes;
  for (const FieldPlace& place : word.places) {
    const std::size_t of_field = make_entry_record(place.record)->most_bytes(place.field);
    if (of_field > 0 && (most == 0 || of_field < most)) most = of_field;
  }
  return most == 0 ? "text" : "text of up to " + std::to_string(most) + " letters";
}

std::string what_is_said(const Word& word) {
  switch (word.kind) {
    case Word::Kind::Amount:
      return "amount";
    case Word::Kind::Number:
      return "whole number";
    case Word::Kind::Percent:
      return "per cent";
    case Word::Kind::Date:
      return "date";
    case Word::Kind::Text:
      return kind_of_text(word);
    case Word::Kind::Answer:
      return "true or false";
    case Word::Kind::Choice: {
      std::string choices;
      for (const auto& [choice, stored] : word.choices.items())
        choices += (choices.empty() ? "`" : ", `") + choice + "`";
      return choices;
    }
    case Word::Kind::Part:
      return "one, with words of its own";
    case Word::Kind::List:
      return "list";
  }
  return "";
}

std::string years_of(const Word& word) {
  constexpr int kNever = 9999;
  if (word.from > 0 && word.until < kNever) {
    return " Tax years " + std::to_string(word.from) + " to " + std::to_string(word.until) + ".";
  }
  if (word.from > 0) return " From tax year " + std::to_string(word.from) + ".";
  return word.until < kNever ? " Until tax year " + std::to_string(word.until) + "." : "";
}

void add_words(const Word& part, std::string& page) {
  page += "| word | what it says | |\n|---|---|---|\n";
  for (const Word& word : part.words) {
    page += "| `" + word.name + "`" + (word.needed ? " (needed)" : "") + " | " + what_is_said(word) + " | " +
            word.meaning + "." + years_of(word) + " |\n";
  }
  page += "\n";
}

// A part's own words, then those of the parts within it.
void add_part(const Word& part, const std::string& path, std::string& page) {
  for (const Word& word : part.words) {
    if (!word.has_words()) continue;
    const std::string name = path + "`" + word.name + "`";
    page += "### " + name + "\n\n" + word.meaning + "." + years_of(word) + "\n\n";
    add_words(word, page);
    add_part(word, name + ", ", page);
  }
}

constexpr const char* kHead = R"(# Client files

A client file tells of one client, as JSON in plain words:

    { "client": { "reference": "BAKER01", "title": "Mrs", "forenames": "Ann", "surname": "Baker", "sex": "female",
                  "date_of_birth": "1975-03-14", "utr": "1234567895", "ni_number": "AB123456C" },
      "years": { "2025": {
          "employments": [ { "employer": "Harbour Tools Ltd", "pay": 40000, "tax_deducted": 5486 } ],
          "uk_interest": [ { "payer": "Northern Savings", "gross": 500 } ] } } }

A tax year is named by the calendar year in which it ends. Amounts are in pounds, and negative only where the word says so. Dates are written "2025-04-05". Where a word is a list and there is only one entry, the square brackets may be left out. What isn't said is nothing, or no. In the length of a text, letters with accents and of other alphabets count two or three times. A file that says what can't be, such as a part above its whole or an end before its start, is refused.

`quayvoxr import` adds the client, or replaces what the practice knows of him or her and of the years in the file. `data/sample-practice` has more examples.

Relief that is carried back (gifts, investments, pension payments) is entered in the year before by the import, unless that year has it already. That also holds when the earlier year is imported again on its own. When the later year comes on its own, the import tells you what to change in the earlier.

This page is made from `data/client-file/` by `quayvoxr import --words`.

)";

constexpr const char* kTail = R"(## New words

A word is a row of `data/client-file/`. It names the kind of value and the field that holds it, `"gross": { "amount": "67.902" }`; the headers in `src/records/fields/` name the records and their fields, and `docs/year-records.md` tells how they hang together. A row with `list` makes an entry of each member and fills the records that it names, one below the other; one with `part` fills them once. `sets` gives fields a fixed value, `from` and `until` are tax years, `needed` words can't be left out, amounts may be `negative`. A word whose field changed over the years has a row for each.

Five columns tell what can't be otherwise. They name other words of the same entry, one or a list; `"lump_sum.redundancy"` is a word of a part in it.

| column | what it asks |
|---|---|
| `"at_most": "paid"` | an amount or number isn't above the sum of those words |
| `"not_before": "started"` | a date isn't before any of those |
| `"for_kinds": "taxed_bond"` | an amount stands only in an entry whose `kind` is one of those |
| `"when": "past"` | a date isn't in the future; or it is `"in the year"`, `"in the year or the next"`, `"by the year's end"` |
| `"form": "AA999999A"` | a text has a letter for each A and a digit for each 9, whatever spaces and hyphens stand between them |
)";

}  // namespace

std::string list_of_words() {
  std::string page = kHead;
  page += "## `client`\n\n";
  add_words(word_table().client, page);
  add_part(word_table().client, "", page);
  page += "## `years`\n\n";
  add_words(word_table().year, page);
  add_part(word_table().year, "", page);
  return page + kTail;
}

}  // namespace quay
