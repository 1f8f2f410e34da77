#include "records/layouts.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "platform/records/record.h"
#include "tests/support/same_money.h"

namespace quay {
namespace {

TEST(Layouts, AreWholeAndNamedForFirstFieldAndLength) {
  std::size_t fields = 0;
  std::vector<std::string> sharing_bytes;
  for (const NamedLayout& named : all_layouts()) {
    const Layout& layout = named.get();
    fields += layout.fields().size();
    EXPECT_EQ(named.name,
              "fac_layout_" + std::to_string(layout.fields().front().id) + "_" + std::to_string(layout.length()));
    std::map<std::uint32_t, const Field*> by_offset;
    std::set<std::int32_t> ids;
    for (const Field& field : layout.fields()) {
      EXPECT_TRUE(ids.insert(field.id).second) << layout.name() << " lists " << field.id << " twice";
      const auto [other, is_new] = by_offset.emplace(field.offset, &field);
      if (!is_new) {
        sharing_bytes.push_back(layout.name() + " " + std::to_string(other->second->id) + " " +
                                std::to_string(field.id));
      }
    }
    std::uint32_t end = 0;
    for (const auto& [offset, field] : by_offset) {
      EXPECT_LE(end, offset) << layout.name() << " field " << field->id;
      end = offset + field->width;
    }
  }
  EXPECT_EQ(all_layouts().size(), 259u);
  EXPECT_EQ(fields, 4215u);
  const std::vector<std::string> expected = {"fac_layout_40150_770 40448 40454", "fac_layout_8600_77 8605 8606"};
  EXPECT_EQ(sharing_bytes, expected);
}

TEST(Layouts, HoldFieldsWhereStoredRecordsHaveThem) {
  const struct {
    const Layout& layout;
    std::int32_t id;
    std::uint32_t offset;
  } cases[] = {{fac_layout_45200_170(), 452221, 110}, {fac_layout_40150_770(), 40448, 520},
               {fac_layout_40150_770(), 40454, 520},  {fac_layout_30010_47(), 30098, 46},
               {fac_layout_30600_316(), 30601, 2},    {fac_layout_31005_356(), 31093, 171}};
  for (const auto& expected : cases) {
    const Field* field = expected.layout.find(expected.id);
    ASSERT_NE(field, nullptr) << expected.id;
    EXPECT_EQ(field->offset, expected.offset) << expected.id;
  }
}

TEST(Record, KeepsValuesOfEachKindAndCutsTextBetweenCharacters) {
  static const Layout layout("sample", 40,
                             "1 M at 0; 2 L at 10; 3 S at 14; 4 B at 16; 5 T4 at 17; 6 D at 21; 7 T2 at 29");
  Record record(layout);
  record.set_money(1, {12.5, 'E', mm_buffer::kComputed});
  record.set_integer(2, -70000);
  record.set_integer(3, -7);
  record.set_yes(4, true);
  record.set_text(5, "aéé");  // five bytes: only a and one é fit beside the closing zero
  record.set_real(6, 0.25);
  EXPECT_EQ(record.money(1), mm_buffer(12.5, 'E', mm_buffer::kComputed));
  EXPECT_EQ(record.integer(2), -70000);
  EXPECT_EQ(record.integer(3), -7);
  EXPECT_TRUE(record.yes(4));
  EXPECT_EQ(record.text(5), "aé");
  EXPECT_EQ(record.real(6), 0.25);
  EXPECT_FALSE(record.yes(7));
  record.set_yes(3, true);  // some answers take two bytes
  EXPECT_TRUE(record.yes(3));
  EXPECT_THROW(record.money(2), std::logic_error);
  EXPECT_THROW(record.money(9), std::logic_error);
}

}  // namespace
}  // namespace quay
