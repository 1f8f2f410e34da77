#include <algorithm>
#include <array>

#include "host/warnings/file_warnings.h"
#include "host/words/countries.h"
#include "platform/money/money.h"
#include "platform/text/text.h"
#include "rules/property.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

// Words that seldom mean what they say without another one of the same entry.
struct LonelyWord {
  const char *word, *companion;
  const char* text;
  const char* where = nullptr;  // only in entries that know this word
};
constexpr LonelyWord kLonelyWords[] = {
    {"foreign_tax", "claims_foreign_tax_relief",
     "only comes off the income. Say \"claims_foreign_tax_relief\": true to take it off the UK tax, or false to leave "
     "it so"},
    {"foreign_tax", "foreign_tax_credit",
     "only comes off the gain. Enter what is to come off the UK tax as \"foreign_tax_credit\", be it 0"},
    {"tax_deducted", "foreign_tax",
     "counts as paid to HMRC, which refunds it. Enter tax that was taken abroad as \"foreign_tax\" instead. If "
     "there was none, say 0",
     "country"},
};

// Of income or a gain that the UK doesn't tax, so that foreign tax has nothing to relieve.
bool is_relieved_for_new_resident(const JsonValue& entry, const JsonValue& year) {
  const auto reliefs = entries_of(entry, "reliefs");
  const bool is_property = entry.member("rent") || entry.member("premium");
  return says_yes(&entry, "claims_foreign_income_relief") || says_yes(&entry, "claims_relief_for_new_residents") ||
         (is_property && says_yes(year.member("foreign_property_claims"), "claims_foreign_income_relief")) ||
         std::ranges::any_of(reliefs, [](const JsonValue& relief) { return is_of_kind(relief, "new_resident"); });
}

void warn_of_lonely_words(FileWarnings& warnings, const Word& word, const JsonValue& entry, const JsonValue& year) {
  if (is_relieved_for_new_resident(entry, year)) return;
  const int tax_year = std::stoi(year.name);
  for (const LonelyWord& row : kLonelyWords) {
    const JsonValue* said = amount_in(&entry, row.word);
    if (!said || entry.member(row.companion) || !has_word(word, row.companion, tax_year)) continue;
    if (row.where && !has_word(word, row.where, tax_year)) continue;
    warnings.add(*said, row.text);
  }
}

// A member of Lloyd's claims once, for all of it.
void warn_of_underwriters_tax(FileWarnings& warnings, const JsonValue& year) {
  const JsonValue* lloyds = year.member("lloyds");
  if (lloyds && lloyds->member("claims_foreign_tax_relief")) return;
  const JsonValue* tax = nullptr;
  for (const char* word : {"united_states_tax", "canadian_tax", "syndicates_foreign_tax", "further_foreign_tax"}) {
    if (!tax) tax = amount_in(lloyds, word);
  }
  for (const char* list : {"lloyds_foreign_interest", "lloyds_foreign_dividends", "lloyds_other_foreign_income"}) {
    for (const JsonValue& income : entries_of(year, list)) {
      if (!tax) tax = amount_in(&income, "foreign_tax");
    }
  }
  if (!tax) return;
  warnings.add(
      *tax,
      "only comes off the profit. Say \"claims_foreign_tax_relief\" under \"lloyds\": true to take all such tax off "
      "the UK tax, or false to leave it so");
}

// What a treaty lets the other country take of dividends and interest is all that the UK credits: TIOPA 2010 s33.
void warn_of_tax_above_treaty(FileWarnings& warnings, const Word& word, const JsonValue& entry, const JsonValue& year) {
  constexpr double kUsualRate = 0.15, kRounding = 1;
  constexpr std::array kKinds{"dividends", "interest", "savings"};
  const bool has_treaty_rate = word.name == "foreign_dividends" || word.name == "foreign_interest" ||
                               std::ranges::any_of(kKinds, [&](const char* kind) { return is_of_kind(entry, kind); });
  if (!has_treaty_rate) return;
  const JsonValue *tax = amount_in(&entry, "foreign_tax"), *pages = year.member("foreign_pages");
  if (!tax || !says_yes(&entry, "claims_foreign_tax_relief") || is_relieved_for_new_resident(entry, year)) return;
  const double income = pounds_in(entry, "gross") + pounds_in(entry, "income");  // a partner's share is an "income"
  if (!is_above(tax->value.get<double>(), income * kUsualRate + kRounding)) return;
  if (pages && pages->member("foreign_tax_credit")) return;
  warnings.add(
      *tax,
      "is more than 15% of the income, the most that nearly all treaties allow and the UK credits. Enter no more "
      "than the treaty's rate, or the whole year's credit as \"foreign_tax_credit\" under \"foreign_pages\"");
}

// Residence

constexpr const char* kUnitedKingdom = "GBR";

// Only a resident's year can be split: FA 2013 Sch 45 para 43.
void warn_of_split_year(FileWarnings& warnings, const JsonValue& year) {
  const JsonValue* residence = year.member("residence");
  if (!residence || std::stoi(year.name) < kFirstYearOfSplitYearDate) return;
  const JsonValue *resident = residence->member("uk_resident"), *split = residence->member("split_year");
  if (says_yes(residence, "split_year") && resident && resident->value == false) {
    warnings.add(
        *resident,
        "doesn't go with \"split_year\": only a resident's year is split. Say true, or take \"split_year\" out");
  }
  for (const char* word : {"left_uk", "arrived_in_uk"}) {
    const JsonValue* day = residence->member(word);
    if (!day || resident || split) continue;
    warnings.add(*day,
                 "alone doesn't change the tax of a resident of all the year. Say \"uk_resident\", true or false, or "
                 "\"split_year\" with its \"split_year_date\"");
  }
}

// ITA 2007 s56
void warn_of_unclaimed_allowance(FileWarnings& warnings, const JsonValue& year) {
  const JsonValue* residence = year.member("residence");
  const JsonValue* resident = residence ? residence->member("uk_resident") : nullptr;
  if (!resident || resident->value != false || residence->member("claims_personal_allowance") ||
      says_yes(residence, "under_double_taxation_agreement")) {
    return;
  }
  bool is_told = false;
  for (const char* word : {"nationality", "second_nationality", "third_nationality", "country_of_nationality"}) {
    is_told |= residence->member(word) != nullptr;
    const std::string code = country_in(*residence, word);
    if (code != kUnitedKingdom && !isEEACountryCode(code)) continue;
    return warnings.add(
        *residence->member(word),
        "gives a non-resident the personal allowance, but only by a claim. Say \"claims_personal_allowance\", "
        "true or false");
  }
  if (is_told) return;
  warnings.add(*resident,
               "leaves a client without the personal allowance, to which British and EEA citizens, and others by "
               "a treaty, are entitled by a claim. Say \"claims_personal_allowance\", true or false");
}

void warn_of_pension_under_treaty(FileWarnings& warnings, const JsonValue& year) {
  const JsonValue* residence = year.member("residence");
  if (!says(residence, "uk_resident", false) || residence->member("tax_relieved_by_treaty")) return;
  for (const auto& [list, word] : {std::pair("state_pension", "amount"), {"pensions", "gross"}}) {
    for (const JsonValue& pension : entries_of(year, list)) {
      const JsonValue* amount = amount_in(&pension, word);
      if (!amount) continue;
      return warnings.add(
          *amount,
          "is taxed, though most treaties leave a non-resident's pension untaxed here, but for a government's. Then "
          "enter 0; or, if tax was taken from it, keep it, and enter as \"tax_relieved_by_treaty\" under \"residence\" "
          "by what the income tax, before what was deducted, is lower without all such pensions. If every pension is "
          "taxed here, enter 0 there");
    }
  }
}

bool tells_residence(const JsonValue& year) {
  const JsonValue* residence = year.member("residence");
  return residence && (residence->member("uk_resident") || residence->member("split_year"));
}

// An agent's statement calls the fees "deductions", too.
void warn_of_tax_on_rent(FileWarnings& warnings, const JsonValue& year) {
  if (tells_residence(year)) return;
  for (const JsonValue& letting : entries_of(year, "uk_properties")) {
    const JsonValue* tax = amount_in(&letting, "tax_deducted");
    if (!tax) continue;
    warnings.add(*tax,
                 "counts as paid to HMRC, though only landlords abroad have tax taken off their rent. An agent's fees "
                 "are \"expenses\", with 0 here. If it is tax, say \"uk_resident\" under \"residence\", true or false");
  }
}

}  // namespace

void warn_of_residence_abroad(FileWarnings& warnings, const JsonValue& file) {
  const JsonValue* address = file.member("client")->member("address");
  const std::string country = address ? text_in(*address, "country") : "";
  const std::string last_part = country.substr(country.rfind(',') + 1);  // "England, UK"
  if (country.empty() || country_code(last_part) == kUnitedKingdom) return;
  const DayNumber moved_in = day_in(*address, "moved_in");
  std::string untold;
  for (const JsonValue& year : years_in_file(file)) {
    if (moved_in > tax_year_end(std::stoi(year.name))) continue;
    if (tells_residence(year)) continue;
    untold += (untold.empty() ? "" : ", ") + year.name;
  }
  if (untold.empty()) return;
  warnings.add(*address->member("country"),
               "is abroad, but the client is taxed as a resident of the United Kingdom in " + untold +
                   ". Say \"uk_resident\" under \"residence\" of each year, true or false");
}

void warn_of_what_is_abroad(FileWarnings& warnings, const JsonValue& year) {
  visit_entries(year, word_table().year, [&](const Word& word, const JsonValue& entry) {
    warn_of_lonely_words(warnings, word, entry, year);
    warn_of_tax_above_treaty(warnings, word, entry, year);
  });
  warn_of_underwriters_tax(warnings, year);
  warn_of_split_year(warnings, year);
  warn_of_unclaimed_allowance(warnings, year);
  warn_of_pension_under_treaty(warnings, year);
  warn_of_tax_on_rent(warnings, year);
}

}  // namespace quay
