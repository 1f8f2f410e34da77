#include "host/words/word_guesses.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <functional>
#include <span>

#include "host/words/word_names.h"
#include "platform/text/text.h"
#include "rules/rates.h"

namespace quay {
namespace {

using WordPath = std::vector<const Word*>;

constexpr double kLikely = 0.5;

enum class Side { None, AddsToTax, LowersTax };

struct Guess {
  double likelihood = 0;
  std::string text = {};  // as a client file has it
  std::string meaning = {};
  std::string name = {};
  const Word* part = nullptr;  // within the place where it was looked for, or in the year
  Side side = Side::None;
  bool has_all = false;    // of what was said
  bool is_whole = false;   // its whole name was said
  bool in_source = false;  // it belongs to the income where it was looked for: to that trade, say

  bool is_exact() const { return has_all && is_whole; }
  bool fits_in_source() const { return in_source && is_exact(); }
};

std::string in_quotes(const std::string& name) {
  return "\"" + name + "\"";
}

// "grossPay" is "gross Pay".
std::string with_spaces(const std::string& name) {
  std::string text;
  for (const char letter : name) {
    const bool begins_word = std::isupper(static_cast<unsigned char>(letter)) && !text.empty() &&
                             std::islower(static_cast<unsigned char>(text.back()));
    if (begins_word) text += ' ';
    text += letter;
  }
  return text;
}

// As a client file says it: "benefits": [ { "kind": "medical_insurance" } ].
std::string as_written(std::span<const Word* const> path, const std::string& choice) {
  const Word& word = *path.front();
  std::string said = "...";
  if (path.size() > 1) {
    said = as_written(path.subspan(1), choice);
  } else if (!choice.empty()) {
    said = in_quotes(choice);
  }
  if (word.kind == Word::Kind::Part) said = "{ " + said + " }";
  if (word.kind == Word::Kind::List) said = path.size() > 1 ? "[ { " + said + " } ]" : "[ " + said + " ]";
  return in_quotes(word.name) + ": " + said;
}

// "until 2024"
std::string years_in_short(const Word& word) {
  constexpr int kNever = 9999;
  const std::string from = std::to_string(word.from), until = std::to_string(word.until);
  if (word.until == kNever) return "from " + from;
  return word.from == 0 ? "until " + until : from + " to " + until;
}

bool find_path(const Word& sought, WordPath& path) {
  if (path.back() == &sought) return true;
  for (const Word& word : path.back()->words) {
    path.push_back(&word);
    if (find_path(sought, path)) return true;
    path.pop_back();
  }
  return false;
}

WordPath path_to(const Word& word) {
  WordPath path{&word_table().client};
  if (!find_path(word, path)) path = {&word_table().year};
  find_path(word, path);
  return path;
}

// Where a word stands that isn't below the place where it was looked for.
std::string in_part(const Word& part) {
  if (&part == &word_table().year) return " in the year";
  return (&part == &word_table().client ? " under " : " in ") + in_quotes(part.name);
}

Side side_of(const WordPlace& place) {
  static const std::vector<std::string> names = split(other_names().lowers_tax, ',');
  const bool is_money = !place.choice.empty() || place.word().has_words() || place.word().kind == Word::Kind::Amount;
  if (!is_money) return Side::None;
  const bool lowers_tax = std::ranges::any_of(place.path, [](const Word* word) {
    return std::ranges::any_of(names, [&](const std::string& name) { return trim(name) == word->name; });
  });
  return lowers_tax ? Side::LowersTax : Side::AddsToTax;
}

// The words of a rare income are meant only where it is named: an honorarium isn't only a minister's.
std::vector<FoundWord> words_like(const std::string& said, const WordPath& here) {
  const std::string text = with_spaces(said);
  std::vector<FoundWord> found = words_called(text, Said::Name);
  std::erase_if(found, [&](const FoundWord& word) {
    const auto& path = word.place->path;
    const bool is_inside = path.size() > 2 && std::ranges::count(here, path[1]) == 0;
    return is_inside && path[1]->is_rare && !says_one_of(text, path[1]->name);
  });
  return found;
}

// A choice has no meaning of its own, but that of the list in which it stands.
std::string meaning_of(const FoundWord& found, const WordPath& here) {
  const std::vector<const Word*>& path = found.place->path;
  if (found.place->choice.empty()) return path.back()->short_meaning();
  const Word* list = path[path.size() - 2];
  return std::ranges::count(here, list) > 0 ? "" : list->short_meaning();
}

// A word is sooner meant where it was looked for, or below that, than in another part. What a value is called wherever
// it stands, such as "total", tells nothing elsewhere. Nor does a word there that has only a part of what was said.
Guess guess_from(const FoundWord& found, const WordPath& here) {
  constexpr double kBelow = 0.95, kChoice = 0.98, kElsewhere = 0.7, kSource = 0.87, kSameSource = 0.95, kInPart = 0.87,
                   kOfFew = 0.7, kSameSubject = 0.77;
  const std::span<const Word* const> path = found.place->path;
  const std::string& choice = found.place->choice;
  const std::size_t common = std::ranges::mismatch(here, path).in2 - path.begin();
  if (common == path.size()) return {};  // a part within which it was looked for
  const std::size_t around = std::max<std::size_t>(common, 1);
  const bool is_source = path.size() == 2 && choice.empty();
  const bool is_same_source = here.size() > 1 && here[1]->name == path[1]->name;  // a trade and its year
  const bool is_below = common == here.size();
  const bool is_near = is_below && here.size() > 1;
  if (!is_near && !is_source && !(found.has_all && found.is_whole)) return {};
  Guess guess{found.likeness * (found.has_all ? 1 : kInPart),
              "",
              meaning_of(found, here),
              found.place->name(),
              path[around],
              side_of(*found.place),
              found.has_all,
              found.is_whole,
              is_same_source};
  if (is_below && path.size() == common + 1 && choice.empty()) {
    guess.text = in_quotes(guess.name);
    return guess;
  }
  if (found.by_general && (!is_same_source || here.front() == path.front())) return {};
  if (path[1]->is_rare) guess.likelihood *= kOfFew;
  if (!choice.empty()) guess.likelihood *= kChoice;
  if (is_below) {
    guess.likelihood *= std::pow(kBelow, path.size() - common - 1);
    guess.text = as_written(path.subspan(common), choice);
    return guess;
  }
  const bool is_in_accounts = path.front() == &word_table().client && !is_source;
  if (here.size() > 1 && is_in_accounts && !is_same_source) return {};  // a letting's profit isn't a trade's
  const bool is_same_subject = here.size() > 1 && here[1]->subject == path[1]->subject;
  guess.likelihood *=
      is_same_source ? kSameSource : (is_source ? kSource : (is_same_subject ? kSameSubject : kElsewhere));
  guess.text = as_written(path.subspan(around), choice) + in_part(*path[around - 1]);
  return guess;
}

// A part is named once, and so is what means the same in several places. If all of them add to the tax, or all lower
// it, the likeliest that does the opposite stands beside them: interest is received or paid.
std::string likeliest(std::vector<Guess> guesses) {
  constexpr double kAsLikely = 0.93;
  constexpr std::size_t kMost = 3;
  std::ranges::stable_sort(guesses, std::greater(), &Guess::likelihood);
  std::vector<Guess> named;
  for (const Guess& guess : guesses) {
    const bool is_likely = guess.likelihood >= std::max(kLikely, kAsLikely * guesses.front().likelihood);
    const bool is_named = std::ranges::any_of(named, [&](const Guess& other) {
      return other.part == guess.part || (other.name == guess.name && other.meaning == guess.meaning);
    });
    if (is_likely && !is_named && named.size() < kMost) named.push_back(guess);
  }
  const auto has_side = [&](Side side) { return std::ranges::count(named, side, &Guess::side) > 0; };
  if (has_side(Side::AddsToTax) != has_side(Side::LowersTax)) {
    const Side other = has_side(Side::AddsToTax) ? Side::LowersTax : Side::AddsToTax;
    const auto likely =
        std::ranges::find_if(guesses, [&](const Guess& guess) { return guess.side == other && guess.is_whole; });
    if (likely != guesses.end()) named.push_back(*likely);
  }
  std::string list;
  for (const Guess& guess : named)
    list += (list.empty() ? "" : ", or ") + guess.text + (guess.meaning.empty() ? "" : " (" + guess.meaning + ")");
  return list;
}

bool is_in_force(const Word& word, int tax_year) {
  return word.is_asked_for(tax_year ? tax_year : GetMaxTaxYear());
}

std::vector<Guess> all_guesses(const std::string& said, const Word& part, int tax_year) {
  // A slip for one word may be what another is called: "usd_dividends" aren't UK dividends.
  constexpr double kSlip = 0.89, kOtherwiseCalled = 0.99, kOfOtherYears = 0.8;
  const WordPath here = path_to(part);
  std::vector<Guess> guesses;
  for (const Word& word : part.words) {
    if (!is_in_force(word, tax_year) || !is_slip_for(said, word.name)) continue;
    WordPlace place{here, ""};
    place.path.push_back(&word);
    guesses.push_back({kSlip, in_quotes(word.name), word.short_meaning(), word.name, &word, side_of(place)});
    guesses.back().in_source = true;
  }
  for (const FoundWord& found : words_like(said, here)) {
    const auto& path = found.place->path;
    const auto bygone = std::ranges::find_if(path, [&](const Word* word) { return !is_in_force(*word, tax_year); });
    Guess& guess = guesses.emplace_back(guess_from(found, here));
    if (guess.name != said) guess.likelihood *= kOtherwiseCalled;
    if (bygone == path.end()) continue;
    guess.likelihood *= path.back()->name == said ? 0 : kOfOtherYears;
    guess.text += ", for tax years " + years_in_short(**bygone);
  }
  return guesses;
}

// Among expenses an income is meant only where it is called just that, and no cost more so.
void keep_costs(std::vector<Guess>& guesses) {
  double cost = 0;
  for (const Guess& guess : guesses) {
    if (guess.side == Side::LowersTax && guess.is_exact()) cost = std::max(cost, guess.likelihood);
  }
  std::erase_if(guesses, [&](const Guess& guess) {
    return guess.side == Side::AddsToTax && (!guess.is_exact() || guess.likelihood < cost);
  });
}

// What belongs to other years is told with them. For an expense, for a word of other years, and where something fits,
// no guess leads to another income, but to what took its place. And what was received lowers no tax.
std::string likely_words(const std::string& said, const Word& part, int tax_year) {
  constexpr double kInSource = 0.2;  // only beside one that does the opposite
  std::vector<Guess> guesses = all_guesses(said, part, tax_year);
  std::erase_if(guesses, [](const Guess& guess) { return guess.likelihood < (guess.in_source ? kInSource : kLikely); });
  if (says_one_of(with_spaces(said), other_names().received)) {
    std::erase_if(guesses, [](const Guess& guess) { return guess.side == Side::LowersTax; });
  } else if (!part.probably.empty()) {
    keep_costs(guesses);
  }
  const auto known = std::ranges::find(part.words, said, &Word::name);
  const bool is_of_other_years = known != part.words.end();
  const auto took_its_place = [&](const Guess& guess) {
    return is_of_other_years && known->until < tax_year && guess.part->from == known->until + 1 && guess.is_exact();
  };
  const bool stays =
      !part.probably.empty() || is_of_other_years || std::ranges::any_of(guesses, &Guess::fits_in_source);
  if (stays) {
    std::erase_if(guesses, [&](const Guess& guess) { return !guess.in_source && !took_its_place(guess); });
  }
  return likeliest(std::move(guesses));
}

std::string as_question(const std::string& guess) {
  return guess.empty() ? "" : "; perhaps " + guess + "?";
}

// Nobody can name all that a business buys. Among accounts it may be an income, too.
std::string probable_expenses(const Word& expenses) {
  std::string list;
  const auto add = [&](const std::string& text) { list += (list.empty() ? "" : ", or ") + text; };
  for (const std::string& name : expenses.probably) {
    const auto word = std::ranges::find(expenses.words, name, &Word::name);
    add(in_quotes(name) + (word == expenses.words.end() ? "" : " (" + word->short_meaning() + ")"));
  }
  for (const Word& kinds : expenses.words) {  // of a letting, an entry each
    for (const std::string& kind : kinds.probably) add(in_quotes(kinds.name) + ": " + in_quotes(kind));
  }
  const bool has_income = std::ranges::count(expenses.words, "turnover", &Word::name) > 0;
  return list.empty() ? ""
                      : (has_income ? "; what came in is \"turnover\"; what was paid," : ";") +
                            std::string(" if it can be deducted, perhaps ") + list + "?";
}

// What to do with what has no word around that place: what is no expense, or isn't taxed here, may have one elsewhere.
std::string advice_in(const Word& place, const std::string& said) {
  if (const std::string advice = advice_at(place, said); !advice.empty()) return ": " + advice;
  const WordPath here = path_to(place);
  std::vector<FoundWord> found = words_like(said, here);
  if (here.size() > 1) {
    const auto around = std::span(here).subspan(1, place.probably.empty() ? 1 : here.size() - 1);
    std::erase_if(found, [&](const FoundWord& word) {
      const auto inner = std::span(word.place->path).subspan(1);
      return inner.size() < around.size() ||
             !std::ranges::equal(around, inner.first(around.size()), {}, &Word::name, &Word::name);
    });
  }
  if (std::ranges::count(here, "benefits", &Word::name) == 0) found = but_for_benefits(std::move(found));
  const std::string advice = advice_on(with_spaces(said), found, !place.probably.empty());
  return advice.empty() ? "" : ": " + advice;
}

// What isn't a choice may be a word of its own: jobseeker's allowance isn't among the "state_benefits". Where a choice
// is likely, too, only a list beside this one counts, such as the "loans" beside the "benefits".
std::string word_in_place_of_choice(const std::string& said, const Word& word, bool has_likely_choice) {
  if (!word.probably.empty()) return "";
  WordPath here = path_to(word);
  here.pop_back();
  const Side side = side_of({here, ""});
  std::vector<Guess> guesses;
  for (const FoundWord& found : words_like(said, here)) {
    const auto& path = found.place->path;
    if (!found.place->choice.empty() || !found.has_all || !found.is_whole) continue;
    const bool is_beside = path[1] == here[1];
    const bool counts = has_likely_choice ? is_beside && path.back()->has_words() : is_beside || path.size() == 2;
    if (!counts || std::ranges::any_of(path, [](const Word* part) { return !is_in_force(*part, 0); })) continue;
    const Guess guess = guess_from(found, here);
    if (guess.likelihood >= kLikely && (guess.side == side || guess.side == Side::None)) guesses.push_back(guess);
  }
  return as_question(likeliest(std::move(guesses)));
}

}  // namespace

std::string advice_at(const Word& place, std::string_view thing) {
  for (const auto& [advice, things] : place.advice) {
    const auto is_thing = [&](const std::string& name) {
      return letters_and_digits(name) == letters_and_digits(thing);
    };
    if (std::ranges::any_of(split(things, ','), is_thing)) return advice;
  }
  return "";
}

std::string perhaps_meant(const std::string& said, const Word& part, int tax_year) {
  const std::string advice = advice_at(part, said);
  return advice.empty() ? as_question(likely_words(said, part, tax_year)) : ": " + advice;
}

std::string instead_of_word(const std::string& unknown, const Word& part, int tax_year) {
  constexpr std::size_t kFew = 20;
  const std::string advice = advice_in(part, unknown);
  if (!advice.empty()) return advice;
  std::vector<std::string> names;
  for (const Word& word : part.words) {
    if (!is_in_force(word, tax_year) || std::ranges::count(names, in_quotes(word.name)) > 0) continue;
    names.push_back(in_quotes(word.name));
  }
  std::string guess = perhaps_meant(unknown, part, tax_year);
  if (guess.empty()) guess = probable_expenses(part);
  if (names.size() > kFew) return guess.empty() ? "; \"quayvoxr import --words\" lists them all" : guess;
  std::string known;
  for (const std::string& name : names) known += (known.empty() ? "" : ", ") + name;
  return guess + (guess.empty() ? "; known are " : " Known are ") + known;
}

std::string instead_of_choice(const std::string& unknown, const Word& word) {
  std::string choices;
  for (const auto& [choice, stored] : word.choices.items())
    choices += (choices.empty() ? "" : ", ") + in_quotes(choice);
  choices = "must be one of " + choices;
  const std::string advice = advice_in(word, unknown);
  if (!advice.empty()) return choices + advice;
  std::vector<FoundWord> found = words_called(with_spaces(unknown), Said::Name);
  std::erase_if(found,
                [&](const FoundWord& other) { return &other.place->word() != &word || other.place->choice.empty(); });
  const auto likely = std::ranges::max_element(found, {}, &FoundWord::likeness);
  const bool is_likely = likely != found.end() && likely->likeness >= kLikely;
  const std::string choice = is_likely ? as_question(in_quotes(likely->place->choice)) : "";
  if (is_likely && likely->is_whole) return choices + choice;
  const std::string other_word = word_in_place_of_choice(unknown, word, is_likely);
  if (!other_word.empty()) return choices + other_word;
  return choices + (is_likely ? choice : probable_expenses(word));
}

}  // namespace quay
