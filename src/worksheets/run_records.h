#pragma once

#include <cstdint>
#include <vector>

#include "platform/records/record.h"
#include "records/record_types.h"

namespace quay {

// What the run's earlier steps left in the return data for the current client. What can't be read is reported, and is
// missing.
std::vector<Record> read_run_records(const Layout& layout, ReturnRecordType type);  // in key order

// All zero when there is none.
Record read_run_record(const Layout& layout, ReturnRecordType type, std::int32_t a = 0);

}  // namespace quay
