#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "host/reading/json_text.h"
#include "host/words/word_table.h"

namespace quay {

// What a client file may well say, but seldom means. A mistake refuses the file; a warning doesn't, and names the word
// that ends it.
class FileWarnings {
 public:
  void add(const JsonValue& where, const std::string& text) { add(line_and_place(where) + ": " + text); }
  void add(const std::string& text) { texts_.push_back("Warning: " + text); }
  const std::vector<std::string>& texts() const { return texts_; }

 private:
  std::vector<std::string> texts_;
};

// Goes through all that stands in curly brackets, with the row of the word table that it belongs to.
using VisitEntry = std::function<void(const Word& word, const JsonValue& entry)>;
void visit_entries(const JsonValue& said, const Word& word, const VisitEntry& visit);
bool has_word(const Word& entry, std::string_view word, int tax_year);

// Whether the tax is that on the income and itself together, to a hundredth: then the income is what it has left. Small
// amounts in whole pounds may be so by chance.
bool is_tax_on_more(double income, double tax, double percent);

// What the file alone shows, each subject in a file of its own. For words that are known to be sound.
void warn_of_tax_references(FileWarnings& warnings, const JsonValue& client);
void warn_of_trade_accounts(FileWarnings& warnings, const JsonValue& file);
void warn_of_pay(FileWarnings& warnings, const JsonValue& year);
void warn_of_own_company(FileWarnings& warnings, const JsonValue& year, const JsonValue& file);
void warn_of_state_payments(FileWarnings& warnings, const JsonValue& client, const JsonValue& year);
void warn_of_trusts_and_estates(FileWarnings& warnings, const JsonValue& year);
void warn_of_savings_after_tax(FileWarnings& warnings, const JsonValue& year);
void warn_of_small_shares(FileWarnings& warnings, const JsonValue& year);
void warn_of_lettings(FileWarnings& warnings, const JsonValue& year);
void warn_of_non_residents_property(FileWarnings& warnings, const JsonValue& year);
void warn_of_pension_charges(FileWarnings& warnings, const JsonValue& year);
void warn_of_gifts(FileWarnings& warnings, const JsonValue& year);
void warn_of_exempt_income(FileWarnings& warnings, const JsonValue& client, const JsonValue& year);
void warn_of_what_is_abroad(FileWarnings& warnings, const JsonValue& year);
void warn_of_residence_abroad(FileWarnings& warnings, const JsonValue& file);

}  // namespace quay
