#pragma once

#include <span>
#include <string_view>

#include "platform/records/layout.h"
#include "records/record_types.h"

namespace quay {

// Every record layout of the system, each as a function named for its first field and its length:
// `Record employment(fac_layout_31000_760());`
#define LAYOUT(first, length, runs) const Layout& fac_layout_##first##_##length();
#include "records/layouts.inc"
#undef LAYOUT

struct NamedLayout {
  std::string_view name;  // "fac_layout_31000_760"
  const Layout& (*get)();
};
std::span<const NamedLayout> all_layouts();

// The layout of a record type of the client data year files; where a type has several, the first with this field.
// Throws std::logic_error when there is none.
const Layout& year_layout(YearRecordType type, AnyField field = {});

}  // namespace quay
