#include "store/employment.h"

#include <limits>
#include <utility>

#include "platform/text/text.h"
#include "store/told_year.h"

namespace PersonalTax::Data {

using quay::DayNumber;
using quay::JsonValue;

namespace {

std::string beginning_of(const std::string& employer) {
  return quay::lower_case(quay::trim(quay::cut_text(employer, BusinessData::kMostBytesOfName)));
}

}  // namespace

KnownEmployments::KnownEmployments(const PMCO_INT_REF& client) : client_(client) {
  InvolvementsDA involvements(client);
  involvements.Read(InvolvementsDA::kEmployments, quay::kNoDate, quay::kNoDate);
  for (const InvolvementData& employment : involvements.get_Employments()) put(employment);
}

void KnownEmployments::put(const InvolvementData& employment) {
  const std::string employer = whole_name_of_employer(client_, employment);
  Namesakes& namesakes = namesakes_[beginning_of(employer)];
  Known& known = namesakes.known[employment.number];
  const bool is_same = known.employer == employer && known.employment.started == employment.started &&
                       known.employment.ended == employment.ended;
  if (!is_same) namesakes.told.clear();
  known = {employer, employment};
}

std::optional<InvolvementData> KnownEmployments::find(int tax_year, const NamedEmployment& named,
                                                      const std::set<std::int32_t>& taken) const {
  const std::string beginning = beginning_of(named.employer);
  const DayNumber until = named.ended == quay::kNoDate ? std::numeric_limits<DayNumber>::max() : named.ended;
  const auto has_this_name = [&](const std::string& employer) {
    return quay::equal_ignoring_case(employer, named.employer) || quay::equal_ignoring_case(employer, beginning);
  };
  const auto likeness = [&](const InvolvementData& known) {
    return std::pair(known.touches(quay::tax_year_start(tax_year), quay::tax_year_end(tax_year)),
                     (named.started != quay::kNoDate && named.started == known.started) ||
                         (named.ended != quay::kNoDate && named.ended == known.ended));
  };
  const auto namesakes = namesakes_.find(beginning);
  if (namesakes == namesakes_.end()) return std::nullopt;
  const InvolvementData* best = nullptr;  // the oldest of those that are as good
  for (const auto& [number, known] : namesakes->second.known) {
    const InvolvementData& employment = known.employment;
    if (taken.contains(number) || !has_this_name(known.employer) || !employment.touches(named.started, until)) continue;
    if (!best || likeness(employment) > likeness(*best)) best = &employment;
  }
  return best ? std::optional(*best) : std::nullopt;
}

const JsonValue* KnownEmployments::told(const InvolvementData& employment, int tax_year) {
  const std::string name = beginning_of(whole_name_of_employer(client_, employment));
  auto& years = namesakes_[name].told;
  if (!years.contains(tax_year)) years.emplace(tax_year, read_told(name, tax_year));
  const auto found = years.at(tax_year).find(employment.number);
  return found == years.at(tax_year).end() ? nullptr : &found->second;
}

std::map<std::int32_t, JsonValue> KnownEmployments::read_told(const std::string& name, int tax_year) {
  const auto [entries, is_new] = entries_.try_emplace(tax_year);
  if (is_new) {
    const JsonValue year = told_year(client_, tax_year).value_or(JsonValue());
    for (const JsonValue& job : entries_of(year, "employments")) {
      entries->second[beginning_of(text_in(job, "employer"))].push_back(job);
    }
  }
  std::map<std::int32_t, JsonValue> told;
  std::set<std::int32_t> taken;
  for (const JsonValue& job : entries->second[name]) {
    const NamedEmployment named{text_in(job, "employer"), day_in(job, "started"), day_in(job, "ended")};
    const auto found = find(tax_year, named, taken);
    if (!found) continue;
    taken.insert(found->number);
    told.emplace(found->number, job);
  }
  return told;
}

std::optional<JsonValue> told_of_employment(const InvolvementData& employment, int tax_year) {
  KnownEmployments known(employment.involved);
  const JsonValue* told = known.told(employment, tax_year);
  return told ? std::optional(*told) : std::nullopt;
}

std::string name_of_company(const JsonValue& entry, std::string_view word) {
  std::string name = letters_in(entry, word);
  for (const std::string_view ending : {"ltd", "limited"}) {
    if (name.ends_with(ending)) name.resize(name.size() - ending.size());
  }
  return name;
}

}  // namespace PersonalTax::Data
