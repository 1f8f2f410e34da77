#pragma once

#include <cstdint>
#include <optional>

#include "platform/records/record.h"
#include "records/clients.h"
#include "records/record_types.h"

namespace quay {

// A record of class_4_details: the client's own, or that of an involvement. A failure throws DataException.
std::optional<Record> find_class_4_details(const PMCO_INT_REF& client, BusinessRecordType type, int tax_year,
                                           std::int32_t involvement = 0);

}  // namespace quay
