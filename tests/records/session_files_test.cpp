#include "records/session_files.h"

#include <gtest/gtest.h>

#include <cstring>

#include "platform/errors/errors.h"
#include "records/main_return.h"
#include "records/practice_files.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

using Numbers = std::vector<std::int32_t>;

TEST(ReturnData, RunRecordsOfOneClientGoAndTheRestStays) {
  Practice practice;
  for (const Key& key : {Key{7, 1}, Key{7, 126, 1, 2}, Key{7, 150}, Key{8, 2, 1}})
    practice.put_return(key, fac_layout_43500_10(), {});
  return_data().key = {7, 126, 1, 2};
  EXPECT_EQ(return_data().insert(Record(fac_layout_43500_10())), status::Duplicate);

  delete_run_records(7);
  Numbers left;
  return_data().key = {};
  while (return_data().read(op::Greater) == status::Ok) left.push_back(return_data().key[1]);
  EXPECT_EQ(left, (Numbers{150, 2}));
}

TEST(ReturnData, FileIsNamedForItsSessionAndHasNothingThatAKillCouldLeave) {
  TemporaryDirectory directory;
  EXPECT_EQ(create_return_data_file(directory.path(), 12345), "ROTA2345.ttl");
  EXPECT_EQ(create_return_data_file(directory.path(), 2345), "ROTA2346.ttl");  // the name is taken
  EXPECT_EQ(create_return_data_file(directory.path(), 40007), "ROTA0007.ttl");
  EXPECT_TRUE(std::filesystem::is_empty(directory.path()));
  ReportedErrors errors;
  DeleteSessionFiles(directory.path(), "ROTA2345.TTL");
  DeleteSessionFiles(directory.path(), "ROTA2345.TTL");
  EXPECT_TRUE(errors.all().empty());
  EXPECT_FALSE(record_file_exists(directory.path(), "ROTA2345.ttl"));
  EXPECT_TRUE(record_file_exists(directory.path(), "ROTA2346.ttl"));
}

TEST(ReturnData, WalkSeesOneTypeAndBearsReadsInside) {
  Practice practice;
  for (int number = 1; number <= 3; ++number)
    practice.put_return({7, 35, number}, fac_layout_43500_10(), {{43500, number}});
  practice.put_return({7, 36, 1}, fac_layout_43500_10(), {});
  std::vector<double> amounts;
  const auto visit = [&](const Key&, Record& record) {
    amounts.push_back(record.amount(43500));
    Record other(fac_layout_43500_10());
    EXPECT_TRUE(read_return_record(other, 7, 35, 3));
    EXPECT_FALSE(read_return_record(other, 7, 35, 4));
    return record.amount(43500) < 2;
  };
  walk_return_records(fac_layout_43500_10(), 7, 35, visit);
  EXPECT_EQ(amounts, (std::vector<double>{1, 2}));
}

TEST(MainReturn, UpdateOfTheFirstAreaLeavesTheOthers) {
  Practice practice;
  AllocMainReturnAreas();
  Record& filled = main_return_areas().main_return;
  for (std::size_t area = 0, value = 0; area < filled.area_count(); ++area) {
    for (const Field& field : filled.layout(area).fields()) {
      std::memset(filled.bytes(area) + field.offset, static_cast<int>('A' + value++ % 26), field.width);
      if (field.kind == FieldKind::Text) filled.bytes(area)[field.offset + field.width - 1] = 0;
    }
  }
  const Record before = filled;
  write_return_record(filled, 7, 1);

  Record first_area = before.part(fac_layout_30010_47());
  first_area.set_yes(30050, true);
  first_area.set_integer(30010, 3);
  write_return_record(first_area, 7, 1);

  Record after = empty_main_return();
  ASSERT_TRUE(read_return_record(after, 7, 1));
  EXPECT_EQ(after.integer(30010), 3);
  for (std::size_t area = 1; area < after.area_count(); ++area) {
    EXPECT_EQ(std::memcmp(after.bytes(area), before.bytes(area), before.layout(area).length()), 0) << area;
  }
  FreeMainReturnAreas();
  EXPECT_THROW(main_return_areas(), std::logic_error);
}

TEST(YearFiles, OpenWithoutTheYearBeforeAndKeepTheClientAndType) {
  Practice practice;
  practice.put_year(2024, {7, 110, 1}, fac_layout_43500_10(), {});
  practice.put_year(2024, {7, 111, 0}, fac_layout_43500_10(), {});
  ReportedErrors errors;
  ASSERT_EQ(OpenYearFile(2024), 1);
  EXPECT_EQ(previous_year_file(), nullptr);
  EXPECT_EQ(year_rates().tax_year(), 2024);

  RecordFile* file = year_file();
  file->key = {7, 110};
  EXPECT_TRUE(getWELD(op::Greater, file, nullptr));
  PushPopWELD(0);
  PushPopWELD(0);
  EXPECT_FALSE(getWELD(op::Greater, file, nullptr));
  PushPopWELD(1);
  PushPopWELD(1);
  EXPECT_EQ(file->key, (Key{7, 110, 1}));
  EXPECT_FALSE(getWELD(op::Greater, previous_year_file(), nullptr));
  EXPECT_TRUE(errors.all().empty());
  PushPopWELD(1);
  EXPECT_TRUE(errors.has(3082));
  EXPECT_EQ(file->key, (Key{7, 110, 1}));

  EXPECT_EQ(OpenYearFile(2050), 0);
  EXPECT_EQ(year_rates().tax_year(), 0);
  CloseYearFile();
  EXPECT_EQ(year_file(), file);
  CloseYearFile();
  EXPECT_EQ(year_file(), nullptr);
}

}  // namespace
}  // namespace quay
