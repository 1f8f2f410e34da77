#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "host/words/word_table.h"
#include "records/layouts.h"

namespace quay {

// What the word table's names of records and fields stand for.

struct YearRecordName {  // "10000#10", or "22" without a number of its own
  int type;
  std::int32_t fixed_number;
};
std::optional<YearRecordName> year_record_named(const std::string& name);
const ListedRecord* listed_record_named(const std::string& name);  // null when there is none
const Layout& layout_named(const std::string& name);
std::optional<std::int32_t> number_in(const std::string& text);

// Of a text. 0: any length.
std::size_t room_for_text(const Field* field);
std::size_t room_for_text(const FieldPlace& place);

}  // namespace quay
