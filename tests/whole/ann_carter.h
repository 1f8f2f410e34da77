#pragma once

#include <nlohmann/json.hpp>
#include <string>

// Ann Carter has every kind of income. every_income.json says what she has in any year, and thirty_years.json what
// differs when she stays with the practice from 1997 to 2026. Each row of these files holds in all years, or "from",
// "until" or "in" some, and is laid over the rows before it as a JSON merge patch: its "words" are those of the year,
// and its "accounts" those of each business that end in the calendar year of the same name.
namespace quay {

inline constexpr const char* kAnnCarter = "WHOLE01";

nlohmann::json ann_carter_in(int year);  // a client file of that year alone
nlohmann::json ann_carter_until(int last_year);

}  // namespace quay
