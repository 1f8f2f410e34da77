#include "records/year_links.h"

#include <algorithm>

namespace quay {
namespace {

constexpr YearLink kLinks[] = {
    // UK property: income and expenses
    {15, 16, 0},
    {15, 17, 0},
    // Savings
    {19, 66, 854},
    {20, 22, 757},
    {22, 67, 4850},
    {24, 25, 956},
    {32, 79, 1300},
    {33, 80, 1300},
    {34, 81, 1300},
    {35, 82, 1300},
    {40, 47, 1555},
    {41, 48, 1604},
    {42, 49, 1754},
    {43, 50, 2154},
    {77, 78, 1754},
    // Life policies and other income
    {57, 58, 2456},
    {59, 60, 2557},
    {94, 95, 8306},
    // Trusts and estates
    {45, 52, 0},
    {55, 56, 2363},
    {155, 156, 0},
    {157, 158, 0},
    // Foreign income
    {26, 27, 1056},
    {28, 29, 1156},
    {73, 74, 0},
    {73, 75, 0},
    {83, 84, 6806},
    {85, 86, 0},
    {87, 88, 7003},
    {98, 99, 8656},
    {182, 183, 8906},
    {184, 185, 12707},
    {186, 187, 12806},
    {188, 189, 12907},
    {190, 191, 14007},
    {193, 194, 14107},
    {195, 196, 14208},
    // Lloyd's underwriting
    {113, 118, 767},
    {117, 125, 864},
    {118, 126, 4860},
    {119, 127, 1320},
    {120, 128, 1320},
    {121, 129, 1320},
    {122, 130, 1320},
    {123, 132, 1565},
    {124, 131, 1320},
    {140, 143, 9806},
    // Gifts and reliefs
    {166, 167, 11105},
    {10015, 10016, 3304},
    {10019, 10020, 3501},
    {10025, 10026, 3805},
    {10028, 10029, 0},
    {10045, 10046, 0},
};

constexpr std::size_t kTypePart = 1, kFirstNumber = 2, kSecondNumber = 3;

bool is_child(int type) {
  return std::ranges::any_of(kLinks, [&](const YearLink& link) { return link.child_type == type; });
}

}  // namespace

std::span<const YearLink> year_links() {
  return kLinks;
}

const YearLink* find_year_link(YearRecordType type, YearRecordType other_type) {
  const auto* found = std::ranges::find_if(kLinks, [&](const YearLink& link) {
    return (link.parent_type == type.number && link.child_type == other_type.number) ||
           (link.parent_type == other_type.number && link.child_type == type.number);
  });
  return found == std::end(kLinks) ? nullptr : found;
}

void fill_link_fields(Record& record, const Key& key) {
  const int type = key[kTypePart];
  for (const YearLink& link : kLinks) {
    const NumberField field(link.field);
    if (!record.has_field(field)) continue;
    if (link.child_type == type) record.set_integer(field, key[kFirstNumber]);
    if (link.parent_type == type) record.set_integer(field, key[is_child(type) ? kSecondNumber : kFirstNumber]);
  }
}

}  // namespace quay
