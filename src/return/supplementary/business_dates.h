#pragma once

#include <string>

#include "return/entry_store.h"
#include "return/pages.h"
#include "return/tax_return.h"

namespace quay {

// The day on which a business began or ended, if that was in the year. From 2026 a question comes before it.
inline void write_event_of_year(const PersonalTaxReturn& filler, const EntryGroup& details, const std::string& question,
                                const std::string& date, DayNumber day) {
  const bool is_in_year = day >= filler.m_taxYearStart && day <= filler.m_taxYearEnd;
  if (filler.m_taxYear >= 2026) details.flag(question, is_in_year);
  if (is_in_year) details.text(date, iso_date(day));
}

}  // namespace quay
