#pragma once

#include "platform/records/numbered.h"

namespace quay {

// The second part of a key. Each file numbers its records in its own way: 2 is an employment's page in the return data
// and a trade's income and expenses among the business records. The names stand with their fields, in records/fields/.
using YearRecordType = Numbered<struct YearRecordKind>;          // client data year files
using ReturnRecordType = Numbered<struct ReturnRecordKind>;      // the session's return-data file
using BusinessRecordType = Numbered<struct BusinessRecordKind>;  // business accounts, and what else outlives a year

// What one computation run leaves in the return data.
inline constexpr ReturnRecordType kFirstRunRecord{1}, kLastRunRecord{129};

}  // namespace quay
