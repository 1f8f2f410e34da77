/*
 * Runs the example lines of the text files in tests/host/words through the program and compares
 * what it prints. Each file becomes one case of the fixture, which imports every client under a
 * new reference and keeps its answers by command. One test alters the words of an example one at a
 * time and wants some answer to differ; another spells out silent defaults and reverses lists and
 * wants the same figures. The last walks the word table and wants each word said by an example or
 * excused by a label. The folder is a relative path, so the working directory matters.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>

#include "host/words/word_table.h"
#include "platform/dates/dates.h"
#include "platform/text/text.h"
#include "tests/support/page_sums.h"
#include "tests/support/program_run.h"

// Every word of client files does something, and what says nothing does nothing. tests/host/words/README.md tells how
// to write an example.

namespace quay {
namespace {

using Json = nlohmann::json;
using Place = Json::json_pointer;

// Examples of earlier years skip the comparison of the return's entries.
constexpr int kFirstElectronicYear = 2024;

struct Example {
  std::string line;
  std::string year;
  Json said;    // a client file with the words of the line
  Json others;  // and one with those that it stands among
  std::vector<std::string> commands;
};

// Names in without_effect may be partial paths, since is_among matches them.
struct Subject {
  std::vector<Example> examples;
  std::vector<std::string> without_effect;
};

// The words of a line belong to its year, but for "client" and other years.
Json client_file_from(const std::string& words, const std::string& year) {
  // A line holds the inside of a JSON object without its braces, so an empty one gives {}. For the
  // year 2025, "client" goes to the top of the file, "2024" to years/2024 and any other name to
  // years/2025.
  const Json said = Json::parse("{" + words + "}");
  Json file = {{"years", {{year, Json::object()}}}};
  for (const auto& [name, value] : said.items()) {
    (name == "client" ? file[name] : std::isdigit(name[0]) ? file["years"][name] : file["years"][year][name]) = value;
  }
  return file;
}

Subject read_subject(const std::filesystem::path& path) {
  // What "with", "$" and "$=" set holds for all the examples below them until it is set again, and
  // each example keeps its own copy. A bare "with" clears the surroundings.
  Subject subject;
  std::string others;
  std::vector<std::string> commands = {"report tax-computation", "figures"};
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    if (line.empty() || line.starts_with('#')) continue;
    const std::string first = line.substr(0, line.find(' ')), rest(trim(line.substr(first.size())));
    if (first == "with") {
      others = rest;
    } else if (first == "$") {
      commands.push_back(rest);
    } else if (first == "$=") {
      commands = {rest};
    } else if (first == "labels" || first == "unread") {
      for (const std::string& word : split(rest, ' ')) subject.without_effect.push_back(word);
    } else {
      subject.examples.push_back(
          {line, first, client_file_from(rest, first), client_file_from(others, first), commands});
    }
  }
  return subject;
}

std::vector<std::string> subject_files() {
  std::vector<std::string> files;
  for (const auto& entry : std::filesystem::directory_iterator("tests/host/words")) {
    if (entry.path().extension() == ".txt") files.push_back(entry.path());
  }
  // A directory is listed in no fixed order, so sorting keeps the cases in the same order on every
  // machine.
  std::ranges::sort(files);
  return files;
}

// "employments.cars.model" is named by "model", "cars.model" and "employments.cars" alike.
bool is_among(const std::string& path, const std::vector<std::string>& names) {
  // The dots on both sides allow whole names only: "car" is not found in "employments.cars.model".
  return std::ranges::any_of(
      names, [&](const std::string& name) { return ("." + path + ".").find("." + name + ".") != std::string::npos; });
}

// A word with a value, where an example says it.
struct Use {
  // The path leaves out positions in lists, so all entries of a list share it; the place has them
  // and leads to one value.
  std::string path;
  // Points into the table that was searched, so it must not be kept longer than that table.
  const Word* word;
  Place place;
};

// Walks the table and the file side by side. A model in the first car of the second employment
// gets the path "employments.cars.model" and a place ending in "/employments/1/cars/0/model".
void find_uses(const Word& part, const Json& said, const std::string& path, const Place& place,
               std::vector<Use>& uses) {
  if (said.is_array()) {
    for (std::size_t i = 0; i < said.size(); ++i) find_uses(part, said[i], path, place / i, uses);
    return;
  }
  for (const auto& [name, value] : said.items()) {
    const auto word = std::ranges::find(part.words, name, &Word::name);
    if (word == part.words.end()) continue;  // the import will refuse it
    if (word->has_words()) {
      find_uses(*word, value, path + name + ".", place / name, uses);
    } else {
      uses.push_back({path + name, &*word, place / name});
    }
  }
}

std::vector<Use> uses_in(const Json& file) {
  std::vector<Use> uses;
  if (file.contains("client")) find_uses(word_table().client, file["client"], "client.", Place("/client"), uses);
  // A const lookup needs the key to be there; client_file_from puts "years" in every file.
  for (const auto& [year, said] : file["years"].items()) {
    find_uses(word_table().year, said, "", Place("/years") / year, uses);
  }
  return uses;
}

// What the word might have said instead; null for nothing.
std::vector<Json> other_values(const Word& word, const Json& value) {
  std::vector<Json> values;
  // A needed word is not tried without a value.
  if (!word.needed) values.emplace_back();
  if (value.is_boolean()) {
    values.emplace_back(!value.get<bool>());
  } else if (value.is_number()) {
    // 10 becomes 5, 21 and 11. Pence are dropped first, so 99.5 becomes 49, 199 and 100.
    values.insert(values.end(), {value.get<int>() / 2, value.get<int>() * 2 + 1, value.get<int>() + 1});
  } else if (word.kind == Word::Kind::Date) {
    // The last shift goes back almost eleven years, for rules that a hundred days would not reach.
    for (const int days : {-100, 100, -4000})
      values.emplace_back(iso_date(*read_iso_date(value.get<std::string>()) + days));
  } else if (word.kind == Word::Kind::Choice) {
    for (const auto& [choice, stored] : word.choices.items()) {
      if (value != choice) values.emplace_back(choice);
    }
  } else if (word.kind == Word::Kind::Country) {
    values.emplace_back("Germany");
  } else if (value.is_string()) {
    values.emplace_back("Other");
  }
  return values;
}

Json with_value(Json file, const Place& place, const Json& value) {
  if (value.is_null()) {
    // The place of a use ends in the name of a word, so its parent is an object and not a list.
    file[place.parent_pointer()].erase(place.back());
  } else {
    file[place] = value;
  }
  return file;
}

// What says no more of a client than silence; null when silence alone says it.
Json as_good_as_silence(const Word& word) {
  // A word that counts_as_zero marks gets null here, and so stays unsaid.
  if (word.kind == Word::Kind::Amount && !word.counts_as_zero) return 0;
  if (word.kind == Word::Kind::Percent) return 100;
  return word.kind == Word::Kind::Answer && word.usual_answer ? Json(*word.usual_answer) : Json();
}

void say_nothing_more(const Word& part, Json& said) {
  // Only a part that asks for nothing can be added where the file is silent. Lists stay out, since
  // a new entry would say something.
  const auto can_be_empty = [](const Word& word) {
    return word.kind == Word::Kind::Part && word.settings.empty() &&
           std::ranges::none_of(word.words, [](const Word& asked) { return asked.needed; });
  };
  for (const Word& word : part.words) {
    const bool is_said = said.contains(word.name);
    if (!word.has_words()) {
      const Json nothing = as_good_as_silence(word);
      if (!is_said && !nothing.is_null()) said[word.name] = nothing;
    } else if (is_said && said[word.name].is_array()) {
      for (Json& entry : said[word.name]) say_nothing_more(word, entry);
    } else if (is_said || can_be_empty(word)) {
      // A part not yet said starts as null and turns into an object with its first word. One that
      // remains null outside a list is dropped again by merge_patch in import.
      say_nothing_more(word, said[word.name]);
    }
  }
}

// At half its amounts, so that what both bear is at one rate.
Json second_of(const Word& list, Json entry) {
  for (const Word& word : list.words) {
    if (!entry.contains(word.name)) continue;
    Json& said = entry[word.name];
    if (said.is_array()) {
      for (Json& one : said) one = second_of(word, one);
    } else if (word.has_words()) {
      said = second_of(word, said);
    } else if (word.kind == Word::Kind::Amount) {
      // Half, rounded to the penny: 25.10 gives 1255 and then 12.55.
      said = std::round(said.get<double>() * 50) / 100;
    } else if (word.kind == Word::Kind::Text && word.needed && word.form.empty()) {
      // The new last letter keeps the two entries apart by name, so the text must not be empty. B
      // turns into C because inner lists are doubled first: "Shop" and "ShoB" within an entry
      // become "ShoB" and "ShoC" in its second, not the same name twice.
      std::string name = said;
      name.back() = name.back() == 'B' ? 'C' : 'B';
      said = name;
    }
  }
  return entry;
}

// Every list with two entries for one. Accounts follow each other by their dates.
void say_twice(const Word& part, Json& said, bool is_second_first) {
  for (const Word& word : part.words) {
    if (!word.has_words() || !said.contains(word.name)) continue;
    Json& entries = said[word.name];
    // A single entry may be said without a list; wrapped in one, it takes the same path as the
    // others.
    if (entries.is_object()) entries = Json::array({entries});
    // Inner lists come first, so that the second entry made below copies them already doubled.
    for (Json& entry : entries) say_twice(word, entry, is_second_first);
    if (word.kind == Word::Kind::Part) {
      // A part is no list and goes back to being an object, with the lists inside it doubled.
      entries = Json(entries[0]);
    } else if (word.name != "accounts") {
      // Appending to a list while walking it would invalidate the iterators, hence the copy. [a,
      // b] becomes [a, b, a2, b2], or [b2, a2, b, a] when the second comes first.
      const Json first = entries;
      for (const Json& entry : first) entries.push_back(second_of(word, entry));
      if (is_second_first) std::reverse(entries.begin(), entries.end());
    }
  }
}

// A word has a row for each range of years.
Word of_year(Word part, int tax_year) {
  // Works on its own copy, so the shared table stays whole. Without this, say_nothing_more could
  // add words that the year does not ask for.
  std::erase_if(part.words, [&](const Word& word) { return !word.is_asked_for(tax_year); });
  for (Word& word : part.words) word = of_year(word, tax_year);
  return part;
}

// The client's words are not cut to a year, as they stand outside all of them. The table for a
// year is a temporary, so the change must not keep pointers into it.
template <typename Change>
Json changed(Json file, const Change& change) {
  change(word_table().client, file["client"]);
  for (auto& [year, said] : file["years"].items()) change(of_year(word_table().year, std::stoi(year)), said);
  return file;
}

// Whatever the order of the lines.
std::vector<std::string> figures_on(std::string page) {
  // Without this, a figure in brackets or before a semicolon would differ from the same figure
  // standing alone.
  std::ranges::replace_if(
      page, [](char sign) { return sign == '\n' || sign == '[' || sign == ']' || sign == ';'; }, ' ');
  std::vector<std::string> figures;
  for (const std::string& word : split(page, ' ')) {
    if (word.find_first_of("0123456789") != std::string::npos) figures.push_back(word);
  }
  std::ranges::sort(figures);
  return figures;
}

std::vector<std::string> differing_figures(const std::string& one, const std::string& other) {
  // Needs both lists sorted, as figures_on returns them. Repeats count: a figure three times on
  // one page and twice on the other is listed once.
  std::vector<std::string> differing;
  std::ranges::set_symmetric_difference(figures_on(one), figures_on(other), std::back_inserter(differing));
  return differing;
}

class WordExamples : public testing::TestWithParam<std::string> {
 protected:
  // A new client each time, so that nothing is left of the last.
  struct Client {
    std::string reference;
    ProgramInPractice::Answer import;
    std::map<std::string, std::string> answers;  // by command
  };

  Client import(const Example& example, const Json& said) {
    const std::string reference = "W" + std::to_string(++clients_);
    Json file = {{"client", {{"reference", reference}, {"surname", "Baker"}}}};
    file.merge_patch(example.others);
    // Later patches win, so the example's words override those it stands among. Objects are
    // merged, but a list replaces the whole earlier list. A word erased from the example falls
    // back to what the others say of it.
    file.merge_patch(said);
    return {reference, program_.import({file.dump()}), {}};
  }

  const std::string& answer(Client& client, const Example& example, const std::string& command) {
    // Each command runs once for a client. The returned reference stays good while other answers
    // are added, since a map does not move its elements.
    if (client.answers.contains(command)) return client.answers[command];
    // Split at spaces, so no argument of a command can contain one.
    const auto answer = program_.run(split(command + " --client " + client.reference + " --year " + example.year, ' '));
    EXPECT_EQ(wrong_sums(answer.printed), std::vector<std::string>()) << example.line << "\n" << answer.printed;
    // Messages are part of the answer, so a changed warning counts as an effect. The reference is
    // taken out because it differs between any two clients.
    return client.answers[command] = replace_all(answer.printed + answer.messages, client.reference, "");
  }

  // HMRC works out the tax from the return's entries, so without the tax itself they must tell the two clients apart.
  void expect_return_to_follow_tax(const Example& example, Client& one, Client& other, const Use& use) {
    // Gives nothing if the start is missing, and all the rest of the text if the end is.
    const auto from = [](const std::string& text, const char* start, const char* end) {
      const std::size_t at = std::min(text.find(start), text.size());
      return text.substr(at, text.find(end, at) - at);
    };
    const auto tax = [&](Client& client) {
      const std::string& page = answer(client, example, "report tax-computation");
      return from(page, "Total liability", "\n") + from(page, "Total refund", "\n");
    };
    if (std::stoi(example.year) < kFirstElectronicYear || tax(one) == tax(other)) return;
    const auto entries = [&](Client& client) {
      std::string lines;
      const std::string page = from(answer(client, example, "report tax-return"), "SA100", "Calculations for client");
      for (const std::string& line : split(page, '\n')) {
        // These lines state the tax or its payment. Left in, they would differ whenever the tax
        // does and the check could not fail.
        const bool is_tax = line.find(" due  ") != std::string::npos || line.starts_with("Total due") ||
                            line.starts_with("First payment on") || line.starts_with("Payments on account") ||
                            line.starts_with("Tax owed is not") || line.starts_with("Refunds and payments");
        if (!is_tax) lines += line;
      }
      return lines;
    };
    EXPECT_NE(entries(one), entries(other)) << use.path << " changes the tax and not the return: " << example.line;
  }

  // Stops at the first value that makes a difference. A value that the import refuses proves
  // nothing, so it is passed over.
  bool has_effect(const Example& example, Client& as_said, const Use& use) {
    return std::ranges::any_of(other_values(*use.word, example.said[use.place]), [&](const Json& value) {
      Client changed = import(example, with_value(example.said, use.place, value));
      if (changed.import.is_done) expect_return_to_follow_tax(example, as_said, changed, use);
      return changed.import.is_done && std::ranges::any_of(example.commands, [&](const std::string& command) {
               return answer(changed, example, command) != answer(as_said, example, command);
             });
    });
  }

  ProgramInPractice program_;
  FixedClock clock_{{date_to_int(1, 10, 2026)}};
  // Counting from here keeps references equally long, W100001 to W999999, so their length cannot
  // set two pages apart.
  int clients_ = 100'000;
};

TEST_P(WordExamples, ChangeAFigureALineOrAWarning) {
  const Subject subject = read_subject(GetParam());
  std::map<std::string, bool> is_proved;
  for (const Example& example : subject.examples) {
    Client as_said = import(example, example.said);
    // A refused example ends the test for the whole subject file.
    ASSERT_TRUE(as_said.import.is_done) << example.line << "\n" << as_said.import.messages;
    answer(as_said, example, example.commands.front());  // its page adds up, also when it proves no new word
    for (const Use& use : uses_in(example.said)) {
      // One proof is enough for a path. A word that fails here gets another chance in later
      // examples, so failures are reported only after the last of them.
      if (is_among(use.path, subject.without_effect) || is_proved[use.path]) continue;
      is_proved[use.path] = has_effect(example, as_said, use);
    }
  }
  for (const auto& [path, proved] : is_proved) EXPECT_TRUE(proved) << path << " changes nothing in " << GetParam();
}

TEST_P(WordExamples, ChangeNothingInAnotherOrderOrWithNothingAdded) {
  for (const Example& example : read_subject(GetParam()).examples) {
    const auto expect_same = [&](const Json& one, const Json& other) {
      Client first = import(example, one), second = import(example, other);
      // Leaves only this lambda, so the other comparisons and examples still run.
      ASSERT_TRUE(first.import.is_done && second.import.is_done) << one << "\n"
                                                                 << first.import.messages << other << "\n"
                                                                 << second.import.messages;
      for (const char* report : {"report tax-computation", "report tax-return"}) {
        EXPECT_EQ(differing_figures(answer(first, example, report), answer(second, example, report)),
                  std::vector<std::string>())
            << report << " of\n"
            << one << "\nand of\n"
            << other;
      }
    };
    // Merged in the same order as in import, so that the changes see the surroundings too and do
    // not fill in what those already say.
    Json file = {{"client", {{"surname", "Baker"}}}};
    file.merge_patch(example.others);
    file.merge_patch(example.said);
    expect_same(file, changed(file, say_nothing_more));
    const auto twice = [&](bool is_second_first) {
      return changed(file, [&](const Word& part, Json& said) { say_twice(part, said, is_second_first); });
    };
    // Only the two orders are compared with each other; doubling the lists may itself change the
    // figures.
    expect_same(twice(false), twice(true));
  }
}

// Names of test cases take no hyphens, so a file "car-fuel.txt" runs as "car_fuel".
INSTANTIATE_TEST_SUITE_P(Words, WordExamples, testing::ValuesIn(subject_files()), [](const auto& file) {
  return replace_all(std::filesystem::path(file.param).stem(), "-", "_");
});

// Builds paths in the same form as find_uses, so the two can be compared. Rows of one word for
// different years fall together in the set.
void find_paths(const Word& part, const std::string& path, std::set<std::string>& paths) {
  for (const Word& word : part.words) {
    word.has_words() ? find_paths(word, path + word.name + ".", paths) : void(paths.insert(path + word.name));
  }
}

TEST(WordTable, EveryWordHasAnExample) {
  std::set<std::string> lacking;
  find_paths(word_table().client, "client.", lacking);
  find_paths(word_table().year, "", lacking);
  for (const std::string& file : subject_files()) {
    const Subject subject = read_subject(file);
    std::set<std::string> parts;  // that the subject tells of: its labels are no excuse for those of others
    const auto part_of = [](const std::string& path) {
      // "client.address.city" gives "client.address", as the search starts after "client.", while
      // "employments.cars.model" gives "employments".
      return path.substr(0, path.find('.', path.starts_with("client.") ? 7 : 0));
    };
    for (const std::string& name : subject.without_effect) parts.insert(part_of(name));
    for (const Example& example : subject.examples) {
      for (const Use& use : uses_in(example.said)) {
        // Only words of the example itself count, not those on its "with" line.
        lacking.erase(use.path);
        parts.insert(part_of(use.path));
      }
    }
    // Has to follow the loop over the examples, when parts is complete. A label "model" excuses
    // "employments.cars.model" only in a file that also tells of "employments".
    std::erase_if(lacking, [&](const std::string& path) {
      return parts.contains(part_of(path)) && is_among(path, subject.without_effect);
    });
  }
  for (const std::string& path : lacking) ADD_FAILURE() << path << " has no example: see tests/host/words/README.md";
}

}  // namespace
}  // namespace quay
