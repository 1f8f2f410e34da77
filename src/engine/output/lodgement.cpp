#include "engine/output/lodgement.h"

#include <algorithm>

#include "engine/output/form_year.h"
#include "platform/errors/errors.h"

namespace quay {

LodgementBuilder* lodgement_builder = nullptr;

namespace {

const ELSMAP* find_entry(int box_index, std::span<const ELSMAP> map) {
  const int year = GetFacsformYear();
  const auto found = std::ranges::find_if(map, [&](const ELSMAP& entry) {
    return entry.box_index == box_index && entry.first_form_year <= year && year <= entry.last_form_year;
  });
  return found == map.end() ? nullptr : &*found;
}

}  // namespace

const ELSMAP& FindELSMAPEntry(int box_index, std::span<const ELSMAP> map) {
  static const ELSMAP kNoEntry;
  if (const ELSMAP* entry = find_entry(box_index, map)) return *entry;
  exgen_error(3145, "Box not in ELSMAP list");
  return kNoEntry;
}

std::string_view ELSMAPLabel(int box_index, std::span<const ELSMAP> map) {
  if (box_index == kWholePageBox) return {};
  if (const ELSMAP* entry = find_entry(box_index, map)) return entry->label ? entry->label : std::string_view();
  exgen_error(3057, "Box not in ELSMAP list");
  return "Unknown";
}

}  // namespace quay
