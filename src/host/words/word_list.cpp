#include "host/words/word_list.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "host/words/record_names.h"
#include "host/words/word_names.h"
#include "host/words/word_table.h"
#include "platform/text/text.h"
#include "rules/rates.h"

namespace quay {
namespace {

std::string kind_of_text(const Word& word) {
  if (!word.form.empty()) return "text like " + word.form;
  std::size_t most = word.most_bytes;
  for (const FieldPlace& place : word.places) {
    const std::size_t of_field = room_for_text(place);
    if (of_field > 0 && (most == 0 || of_field < most)) most = of_field;
  }
  return most == 0 ? "text" : "text of up to " + std::to_string(most) + " letters";
}

constexpr const char* kOtherNamesHeading = "Other names";

// A return can be amended for a year, so the last two are at work.
int first_current_year() {
  return GetMaxTaxYear() - 1;
}

// The words of one part, either the current ones or the others; or what stands on a paper.
struct PageTable {
  std::string subject, heading, meaning;
  bool is_bygone = false;
  std::string columns = "| word | value | meaning |\n|---|---|---|\n";
  std::vector<std::string> rows = {};

  std::string head() const { return "### " + heading + "\n\n" + (meaning.empty() ? "" : meaning + "\n\n"); }
  std::string text() const {
    std::string text = head() + columns;
    for (const std::string& row : rows) text += row;
    return text + "\n";
  }
};

std::string quoted_word(const Word& word) {
  return "`" + word.name + "`";
}

std::string meaning_with_years(const Word& word) {
  const bool is_usually_true = word.kind == Word::Kind::Answer && word.usual_answer == true;
  return word.meaning + "." + (is_usually_true ? " True unless you say otherwise." : "") + years_of(word);
}

std::string also_called(const Word& word) {
  std::string names = word.also;
  for (const auto& [choice, others] : word.choices_also.items())
    if (word.choices.contains(choice))
      names += (names.empty() ? "`" : "; `") + choice + "`: " + others.get<std::string>();
  return names.empty() ? "" : "<br>*Also: " + names + "*";
}

// A part's own words, then those of the parts within it. `path` leads to those.
void add_tables(const std::vector<Word>& words, const PageTable& empty, const std::string& path,
                std::vector<PageTable>& tables) {
  for (const bool is_bygone : {false, true}) {
    PageTable table = empty;
    table.is_bygone = is_bygone;
    for (const Word& word : words) {
      if (is_bygone != (empty.is_bygone || is_of_bygone_years(word))) continue;
      table.rows.push_back("| " + quoted_word(word) + (word.needed ? " (needed)" : "") + " | " + what_is_said(word) +
                           " | " + meaning_with_years(word) + also_called(word) + " |\n");
    }
    if (!table.rows.empty()) tables.push_back(std::move(table));
  }
  for (const Word& word : words) {
    if (!word.has_words()) continue;
    const std::string heading = path + quoted_word(word);
    add_tables(word.words,
               {empty.subject, heading, meaning_with_years(word), empty.is_bygone || is_of_bygone_years(word)},
               heading + ", ", tables);
  }
}

std::string link_to(const std::string& heading) {
  std::string anchor = replace_all(lower_case(heading), " ", "-");
  std::erase_if(anchor, [](unsigned char letter) { return !std::isalnum(letter) && letter != '-'; });
  return "[" + heading + "](#" + anchor + ")";
}

// A paper's line may lead to another one's table.
std::string with_links(std::string words) {
  for (const WordSubject& subject : word_table().subjects) {
    for (const Paper& paper : subject.papers) words = replace_all(words, in_quotes(paper.name), link_to(paper.name));
  }
  return words;
}

std::vector<PageTable> page_tables() {
  std::vector<PageTable> tables;
  for (const WordSubject& subject : word_table().subjects) {
    for (const Paper& paper : subject.papers) {
      PageTable table{subject.name, paper.name, "*Also: " + paper.also + "*", false,
                      "| on the paper | in the file |\n|---|---|\n"};
      for (const auto& [line, words] : paper.lines)
        table.rows.push_back("| " + line + " | " + with_links(words) + " |\n");
      tables.push_back(std::move(table));
    }
    add_tables(subject.of_client, {subject.name, "Under `client`", ""}, "`client`, ", tables);
    add_tables(subject.of_year, {subject.name, "In a year", ""}, "", tables);
  }
  return tables;
}

std::string bygone_heading() {
  return "Words of the years before " + std::to_string(first_current_year());
}

std::string list_of_papers() {
  std::string text;
  for (const WordSubject& subject : word_table().subjects) {
    for (const Paper& paper : subject.papers) text += "- " + link_to(paper.name) + "\n";
  }
  return text + "\n";
}

std::string table_of_contents() {
  std::string text = "| subject | its words |\n|---|---|\n";
  for (const WordSubject& subject : word_table().subjects) {
    std::vector<std::string> entries;
    for (const auto* words : {&subject.of_client, &subject.of_year}) {
      for (const Word& word : *words) {
        if (is_of_bygone_years(word) || std::ranges::count(entries, quoted_word(word)) > 0) continue;
        entries.push_back(quoted_word(word));
      }
    }
    text += "| " + link_to(subject.name) + " |";
    for (const std::string& entry : entries) text += " " + entry;
    text += " |\n";
  }
  return text + "| " + link_to(kOtherNamesHeading) + " | |\n| " + link_to(bygone_heading()) + " | |\n\n";
}

// A long table that the subject has had already isn't printed again.
std::string chapters(const std::vector<PageTable>& tables, bool is_bygone) {
  constexpr std::size_t kFewRows = 3;
  std::string text;
  std::vector<const PageTable*> of_chapter;
  for (const PageTable& table : tables) {
    if (table.is_bygone != is_bygone) continue;
    if (of_chapter.empty() || of_chapter.back()->subject != table.subject) {
      text += "## " + table.subject + (is_bygone ? ": earlier years" : "") + "\n\n";
      of_chapter.clear();
    }
    const auto same = std::ranges::find(of_chapter, table.rows, &PageTable::rows);
    const bool is_repeated = same != of_chapter.end() && table.rows.size() > kFewRows;
    text += is_repeated ? table.head() + "The words are those of " + (*same)->heading + ".\n\n" : table.text();
    of_chapter.push_back(&table);
  }
  return text;
}

// What people call words and choices wherever they stand, and what always means the same.
std::string other_names_chapter() {
  std::string text =
      "# " + std::string(kOtherNamesHeading) +
      "\n\nBeside those that stand with the words themselves:\n\n| word or expression | also called |\n|---|---|\n";
  for (const auto* names : {&other_names().words, &other_names().choices}) {
    for (const auto& [word, others] : *names) text += "| `" + word + "` | " + others + " |\n";
  }
  for (const auto& [expression, others] : other_names().same) text += "| " + expression + " | " + others + " |\n";
  text += "\nThese have no word:\n\n| what papers say | what to do |\n|---|---|\n";
  for (const auto* all : {&other_names().no_income, &other_names().private_life, &other_names().advice}) {
    for (const auto& [advice, things] : *all) text += "| " + things + " | " + advice + " |\n";
  }
  text +=
      "\nNor have these a place among the expenses of a trade or a letting:\n\n| what was paid | what to do "
      "|\n|---|---|\n";
  for (const auto& [advice, things] : other_names().no_expenses) text += "| " + things + " | " + advice + " |\n";
  return text + "\n";
}

constexpr const char* kPapers = R"(# The words of client files

Look for the paper first. These have a table that goes through them line by line, and `quayvoxr import --words "dividend voucher"` prints it:

)";

constexpr const char* kHead =
    R"(What no table has is among the words: the page has what people call each, such as "mileage", and `quayvoxr import --words mileage` tells the likeliest first. Without a topic it makes this page.

A client file has what lasts under `client`, and what belongs to a tax year under that year in `years`. The [guide](guide.md) shows whole files. A heading such as "`employments`, `cars`" tells where words stand: in `cars`, within an entry of `employments`.

- A tax year is named by the calendar year in which it ends. Dates are written "2025-04-05".
- Amounts are in pounds, and negative only where the word says so. What isn't said is nothing or no, and a share that isn't said is all of it, unless the word tells otherwise. A warning may ask you to say it all the same: 0 stands for none, also in place of a list or of words in curly brackets, as in `"child_benefit": 0`.
- Where a word is a list and there is only one entry, the square brackets may be left out.
- A country is said by its name or by its code of three letters: "France" or "FRA". "ZZZ" stands for several countries.
- In the length of a text, letters with accents and of other alphabets count two or three times.
- Relief that is carried back (gifts, investments, pension payments) is entered in the year before by the import, unless that year has it already. That also holds when the earlier year is imported again on its own. When the later year comes on its own, the import tells you what to change in the earlier.

)";

}  // namespace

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
    case Word::Kind::Country:
      return "country";
    case Word::Kind::Answer:
      return "true or false";
    case Word::Kind::Choice: {
      std::string choices;
      for (const auto& [choice, stored] : word.choices.items())
        choices += (choices.empty() ? "`" : ", `") + choice + "`";
      return choices;
    }
    case Word::Kind::Part:
      return "words of its own";
    case Word::Kind::List:
      return "list";
  }
  return "";
}

std::string years_of(const Word& word) {
  constexpr int kNever = 9999;
  if (word.from == word.until) return " Only in tax year " + std::to_string(word.from) + ".";
  if (word.from > 0 && word.until < kNever) {
    return " Tax years " + std::to_string(word.from) + " to " + std::to_string(word.until) + ".";
  }
  if (word.from > 0) return " From tax year " + std::to_string(word.from) + ".";
  return word.until < kNever ? " Until tax year " + std::to_string(word.until) + "." : "";
}

bool is_of_bygone_years(const Word& word) {
  return word.until < first_current_year();
}

std::string list_of_words() {
  const std::vector<PageTable> tables = page_tables();
  const std::string page = kPapers + list_of_papers() + kHead + table_of_contents() + chapters(tables, false) +
                           other_names_chapter() + "# " + bygone_heading() + "\n\n" + chapters(tables, true);
  return std::string(trim(page)) + "\n";
}

}  // namespace quay
