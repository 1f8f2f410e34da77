#include "store/employment.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "platform/text/text.h"
#include "store/told_year.h"

namespace PersonalTax::Data {

using quay::DayNumber;
using quay::JsonValue;

std::optional<InvolvementData> find_employment(const PMCO_INT_REF& client, int tax_year, const NamedEmployment& named,
                                               const std::vector<std::int32_t>& taken) {
  const std::string beginning(quay::trim(quay::cut_text(named.employer, BusinessData::kMostBytesOfName)));
  const DayNumber until = named.ended == quay::kNoDate ? std::numeric_limits<DayNumber>::max() : named.ended;
  const auto has_this_name = [&](const InvolvementData& known) {
    const std::string name = whole_name_of_employer(client, known);
    return quay::equal_ignoring_case(name, named.employer) || quay::equal_ignoring_case(name, beginning);
  };
  const auto likeness = [&](const InvolvementData& known) {
    return std::tuple(known.touches(quay::tax_year_start(tax_year), quay::tax_year_end(tax_year)),
                      (named.started != quay::kNoDate && named.started == known.started) ||
                          (named.ended != quay::kNoDate && named.ended == known.ended),
                      -known.number);  // the oldest, since their order depends on who is a director
  };
  InvolvementsDA involvements(client);
  involvements.Read(InvolvementsDA::kEmployments, quay::kNoDate, quay::kNoDate);
  std::optional<InvolvementData> best;
  for (const InvolvementData& known : involvements.get_Employments()) {
    const bool is_taken = std::ranges::find(taken, known.number) != taken.end();
    if (is_taken || !has_this_name(known) || !known.touches(named.started, until)) continue;
    if (!best || likeness(known) > likeness(*best)) best = known;
  }
  return best;
}

std::optional<JsonValue> told_of_employment(const InvolvementData& employment, int tax_year) {
  const std::optional<JsonValue> year = told_year(employment.involved, tax_year);
  if (!year) return std::nullopt;
  std::vector<std::int32_t> taken;
  for (const JsonValue& job : entries_of(*year, "employments")) {
    const NamedEmployment named{text_in(job, "employer"), day_in(job, "started"), day_in(job, "ended")};
    const auto found = find_employment(employment.involved, tax_year, named, taken);
    if (found && found->number == employment.number) return job;
    if (found) taken.push_back(found->number);
  }
  return std::nullopt;
}

std::string name_of_company(const JsonValue& entry, std::string_view word) {
  std::string name = letters_in(entry, word);
  for (const std::string_view ending : {"ltd", "limited"}) {
    if (name.ends_with(ending)) name.resize(name.size() - ending.size());
  }
  return name;
}

}  // namespace PersonalTax::Data
