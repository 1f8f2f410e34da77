#pragma once

#include <optional>

#include "platform/records/record.h"
#include "records/record_types.h"

namespace quay {

// Single records of the current client and year that several rooms read. Each answers false, and leaves the record as
// it was, when the client has none.
bool ReadResidenceRecord(Record& residence);          // residence::layout
bool ReadYearRecord101(Record& foreign_information);  // foreign_details::layout

// The relief for all foreign tax that the client's year gives in place of the computed one.
std::optional<mm_buffer> entered_foreign_tax_credit();

// A record of which the current client has one a year: nothing, or all zero, when there is none.
std::optional<Record> find_year_record(YearRecordType type);
Record read_year_record(YearRecordType type);

// Only a client whose record says otherwise isn't self-assessing.
bool ClientIsSelfAssessing();

}  // namespace quay
