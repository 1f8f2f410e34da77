#pragma once

#include <optional>

#include "platform/text/json_value.h"
#include "store/data_access.h"

namespace PersonalTax::Data {

// What a client file said of a tax year, or under 0 of the client. The practice's records hold its figures, but an
// amount of 0, a share of 100 and a usual answer aren't stored there: only this tells what was said from what was left
// out.
class ToldYearData : public StoredRecord {
  RECORD_CLASS(ToldYearData);
  MEMBER(Text, Words);  // as JSON
  // Likewise, where the import has restated what stood in the file; else "=". Empty when an older import kept none.
  MEMBER(Text, Typed);
};

// The words as the records hold them. None when the practice doesn't hold the year, or has it from elsewhere: then
// nobody knows what was left out.
std::optional<quay::JsonValue> told_year(const PMCO_INT_REF& client, std::int32_t tax_year);

struct YearAsTold {
  quay::JsonValue words;
  std::optional<quay::JsonValue> typed;  // as they stood in the file, for whoever shows them to its author
};
std::optional<YearAsTold> year_as_told(const PMCO_INT_REF& client, std::int32_t tax_year);

// Answers what was known before. A file that says the same again is common, and needs no reading.
struct ToldBefore {
  bool is_same = false;
  std::optional<YearAsTold> other;
};
ToldBefore replace_told_year(const PMCO_INT_REF& client, std::int32_t tax_year, const quay::JsonValue& words,
                             const quay::JsonValue& typed);

}  // namespace PersonalTax::Data
