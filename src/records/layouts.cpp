#include "records/layouts.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <vector>

namespace quay {
namespace {

struct YearLayout {
  std::vector<int> types;
  const Layout& (*get)();
};

const std::vector<YearLayout>& year_layouts() {
  static const std::vector<YearLayout> layouts = {
#define TYPES(...) \
  { __VA_ARGS__ }
#define YEAR_LAYOUT(types, first, length, runs) {TYPES types, fac_layout_##first##_##length},
#define LAYOUT(first, length, runs)
#include "records/layouts.inc"
#undef LAYOUT
#undef TYPES
  };
  return layouts;
}

}  // namespace

// Each is read from its text at its first use.
#define LAYOUT(first, length, runs)                                             \
  const Layout& fac_layout_##first##_##length() {                               \
    static const Layout layout("fac_layout_" #first "_" #length, length, runs); \
    return layout;                                                              \
  }
#include "records/layouts.inc"
#undef LAYOUT

std::span<const NamedLayout> all_layouts() {
  static constexpr std::array kLayouts = {
#define LAYOUT(first, length, runs) NamedLayout{"fac_layout_" #first "_" #length, fac_layout_##first##_##length},
#include "records/layouts.inc"
#undef LAYOUT
  };
  return kLayouts;
}

const Layout& year_layout(YearRecordType type, AnyField field) {
  for (const YearLayout& layout : year_layouts()) {
    if (std::find(layout.types.begin(), layout.types.end(), type.number) == layout.types.end()) continue;
    if (!field || layout.get().find(field.number)) return layout.get();
  }
  throw std::logic_error("year record type " + std::to_string(type.number) + " has no field " +
                         std::to_string(field.number));
}

}  // namespace quay
