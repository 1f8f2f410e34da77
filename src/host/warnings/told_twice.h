#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "host/reading/json_text.h"
#include "host/words/word_table.h"

namespace quay {

// What two client files say of a tax year, or of the client, held against each other.

// A word, an entry of a list, or a whole year. Null: that file doesn't say it.
struct ToldTwice {
  const Word* word;  // of an entry, that of its list
  const JsonValue* before;
  const JsonValue* now;
  // The entries of a list; of an entry or a part that both have, its words in the order of the table.
  std::vector<ToldTwice> inside;

  const ToldTwice* member(std::string_view name) const;  // null when neither says that word
};

// Each entry of one file stands for at most one of the other: the same one, else one of its name and kind, else one of
// its name, else one of another name with the same figures. `tax_year` is 0 for the client.
ToldTwice hold_together(const Word& part, const JsonValue& before, const JsonValue& now, int tax_year);

// By which people know the entry of a list: its first text, else its kind; accounts by their days. May be empty.
std::string name_of_entry(const Word& list, const JsonValue& entry);
bool has_names(const Word& list);  // by a text

// All but 0, in the order of the table.
std::vector<double> amounts_in(const Word& list, const JsonValue& entry);

// Where a file may tell it before tax or after, or a pension contribution with the relief that the scheme claims or
// without. None for other lists.
std::optional<double> amount_before_tax(const Word& list, const JsonValue& entry, int tax_year);

bool says_none(const JsonValue& said);  // such as 0, "none" or []

// Whether leaving it out changes anything: not an amount of 0, an answer that holds anyway, or an entry without more.
bool is_missed(const Word& word, const JsonValue& said);

// As a client file has it, on one line and in the order of the word table.
std::string text_for_file(const Word& word, const JsonValue& said);

}  // namespace quay
