#pragma once

#include <cstdint>
#include <vector>

#include "platform/records/key.h"
#include "platform/records/record.h"
#include "records/record_types.h"

namespace quay {

// The year records of the current client and tax year, as the preparation steps read them: whole, and in key order.
//
//   for (const YearSource& account : read_year_sources(40, 47)) {
//     for (const Record& interest : account.entries) {
//       add_fields(savings, {{30107, 1601}, {30106, 1602}}, interest, account.share);
//     }
//   }
//
// What can't be read is reported, and is missing.

std::vector<Record> read_year_records(YearRecordType type);
// Those of one employment, also without any value in them.
std::vector<Record> read_year_records(YearRecordType type, std::int32_t employment);

// A source of income, or somebody who was paid, with its entries.
struct YearSource {
  Key key;
  Record record;
  std::vector<Record> entries;
  double share = 1;  // the client's part of what is held jointly

  mm_buffer total(MoneyField field) const;  // of all entries, the client's part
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
