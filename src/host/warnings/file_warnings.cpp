#include "host/warnings/file_warnings.h"

#include <algorithm>
#include <cmath>

#include "platform/money/money.h"

namespace quay {

void visit_entries(const JsonValue& said, const Word& word, const VisitEntry& visit) {
  if (said.kind == JsonValue::Kind::List) {
    for (const JsonValue& entry : said.members) visit_entries(entry, word, visit);
    return;
  }
  visit(word, said);
  for (const JsonValue& member : said.members) {
    const auto known = std::ranges::find_if(
        word.words, [&](const Word& each) { return each.name == member.name && each.has_words(); });
    if (known != word.words.end()) visit_entries(member, *known, visit);
  }
}

bool has_word(const Word& entry, std::string_view word, int tax_year) {
  return std::ranges::any_of(entry.words,
                             [&](const Word& each) { return each.name == word && each.is_asked_for(tax_year); });
}

bool is_tax_on_more(double income, double tax, double percent) {
  constexpr double kPence = 0.02, kPound = 1;
  const bool may_be_rounded = !is_above(tax, (income + kPound) * percent / 100 + kPound);
  return !may_be_rounded && std::abs(tax - (income + tax) * percent / 100) <= std::max(kPence, tax / 100);
}

}  // namespace quay
