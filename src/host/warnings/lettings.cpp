#include <algorithm>

#include "host/warnings/file_warnings.h"
#include "rules/property.h"
#include "rules/tax_years.h"
#include "store/property.h"

namespace quay {
namespace {

// Most let property is a home, whose interest only reduces the tax. Who uses both words knows them apart.
void warn_of_finance_costs(FileWarnings& warnings, const JsonValue& property, const std::string& holiday_letting) {
  const auto expenses = entries_of(property, "expenses");
  const auto is_residential = [](const JsonValue& expense) { return is_of_kind(expense, "residential_finance_costs"); };
  if (is_of_kind(property, "holiday_letting") || is_of_kind(property, "rent_a_room")) return;
  if (std::ranges::any_of(expenses, is_residential)) return;
  for (const JsonValue& expense : expenses) {
    if (!is_of_kind(expense, "finance_costs")) continue;
    warnings.add(expense,
                 std::string("is deducted in full, as for a shop. For a home, say \"residential_finance_costs\"") +
                     holiday_letting + ". For a shop, add \"residential_finance_costs\" of 0");
  }
}

// The return asks whether all rents have ceased.
void warn_of_sold_lettings(FileWarnings& warnings, const JsonValue& year) {
  constexpr const char* kWord = "income_ceased";
  std::vector<const JsonValue*> untold;
  for (const char* list : {"uk_properties", "eea_holiday_lettings"}) {
    for (const JsonValue& letting : entries_of(year, list)) {
      if (says_yes(&letting, kWord)) continue;
      if (letting.member(kWord) || !PersonalTax::Data::was_sold(year, text_in(letting, "address"))) return;
      untold.push_back(&letting);
    }
  }
  for (const JsonValue* letting : untold) {
    warnings.add(*letting,
                 "was sold, and no other goes on, but the return doesn't say that the rents have ceased. Say "
                 "\"income_ceased\": true if none are expected in the next year, else false");
  }
}

}  // namespace

void warn_of_lettings(FileWarnings& warnings, const JsonValue& year) {
  const int tax_year = std::stoi(year.name);
  if (tax_year >= kFirstYearOfNewReturn) warn_of_sold_lettings(warnings, year);
  if (tax_year < kFirstYearOfRestrictedFinanceCosts) return;
  const auto warn_of = [&](const char* list, const char* holiday_letting) {
    const std::string until_2025 = tax_year <= kLastYearOfHolidayLettings ? holiday_letting : "";
    for (const JsonValue& property : entries_of(year, list)) warn_of_finance_costs(warnings, property, until_2025);
  };
  warn_of("uk_properties", "; for a holiday letting, \"kind\": \"holiday_letting\"");
  warn_of("foreign_properties", "; a holiday letting in the EEA belongs under \"eea_holiday_lettings\"");
}

}  // namespace quay
