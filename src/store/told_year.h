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
  MEMBER(Text, Typed);  // likewise, where the import has restated what stood in the file
};

// The words as in the file. None when the practice doesn't hold the year, or has it from elsewhere: then nobody knows
// what was left out.
std::optional<quay::JsonValue> told_year(const PMCO_INT_REF& client, std::int32_t tax_year);
// The same as it stood in the file, for whoever shows it to its author.
std::optional<quay::JsonValue> typed_year(const PMCO_INT_REF& client, std::int32_t tax_year);
void store_told_year(const PMCO_INT_REF& client, std::int32_t tax_year, const quay::JsonValue& words,
                     const quay::JsonValue& typed);

}  // namespace PersonalTax::Data
