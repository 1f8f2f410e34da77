#pragma once

#include <cstdint>
#include <span>

#include "platform/records/key.h"
#include "platform/records/record.h"
#include "records/record_types.h"

namespace quay {

// How the records of a client data year file are numbered and hang together. Their keys are {client, type, a, b}:
// - of a type that a client has once, 0, 0;
// - of a type that has no parent, the record's number, 0;
// - of a child, its parent's number, its own. Children that are parents themselves are numbered through the client.
// Parent and child also hold the parent's number in a field of the same id, where they have one.
struct YearLink {
  int parent_type;
  int child_type;
  std::int32_t field;  // 0: the keys alone tell
};

std::span<const YearLink> year_links();
// The link between two types, whichever of them is the parent. Null when there is none.
const YearLink* find_year_link(YearRecordType type, YearRecordType other_type);

// Fills the fields of a record that repeat the numbers of its key. Whoever writes year records calls it first.
void fill_link_fields(Record& record, const Key& key);

}  // namespace quay
