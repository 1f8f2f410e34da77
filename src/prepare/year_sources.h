#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

#include "platform/records/key.h"
#include "platform/records/record.h"
#include "records/record_types.h"

namespace quay {

// The year records of the current client and tax year, as the preparation steps read them: whole, and in key order.
//
//   for (const YearSource& trust : read_year_sources(unit_trust::kRecord, unit_trust_interest::kRecord)) {
//     for (const Record& entry : trust.entries) interest += trust.share_of(entry, unit_trust_interest::kGross);
//   }
//
// What can't be read is reported, and is missing.

std::vector<Record> read_year_records(YearRecordType type);
// Those of one employment, also without any value in them.
std::vector<Record> read_year_records(YearRecordType type, std::int32_t employment);
mm_buffer total_of_records(YearRecordType type, std::initializer_list<MoneyField> fields);

// A source of income, or somebody who was paid, with its entries.
struct YearSource {
  Key key;
  Record record;
  std::vector<Record> entries;
  double share = 1;  // the client's part of what is held jointly

  // The client's part: of one entry, and of all.
  mm_buffer share_of(const Record& entry, MoneyField field) const { return times(entry.money(field), share); }
  mm_buffer total(MoneyField field) const;
};
std::vector<YearSource> read_year_sources(YearRecordType type, YearRecordType entry_type);

// Three levels: each account knows the institution that it is held with.
struct YearAccount : YearSource {
  Record institution;
};
std::vector<YearAccount> read_year_accounts(YearRecordType institution_type, YearRecordType account_type,
                                            YearRecordType entry_type);

// 1 for a source that isn't held jointly.
double client_share(const Record& source);

}  // namespace quay
