#include "platform/records/record_file.h"

#include <gtest/gtest.h>

#include <vector>

#include "platform/errors/errors.h"
#include "tests/support/temporary_directory.h"

namespace quay {
namespace {

const Layout& person() {
  static const Layout layout("person", 60, "10 M at 0; 11 L at 10; 12 T20 at 14; 13 T20 at 34");
  return layout;
}

const std::vector<FileDefinition> kFiles = {
    {"PEOPLE.TTL", true, 0, keys_from_text("u32@0 u32@4 i16@8")},
    {"postings.ttl", true, 0, keys_from_text("u8@0=1 u32@1=1 u32@5=2; u32@5; u32@1 u8@0")},
    {"index.ttl", false, 20, keys_from_text("t11@0; u8@11 u32@12")},
};

class RecordFileTest : public testing::Test {
 protected:
  RecordFileTest() { EXPECT_EQ(create_practice(directory_.path(), kFiles), status::Ok); }

  std::unique_ptr<RecordFile> open(std::string_view name) {
    auto file = open_record_file(directory_.path(), name);
    EXPECT_NE(file, nullptr) << name;
    return file;
  }
  static Record named(const char* name, int age = 0) {
    Record record(person());
    record.set_text(12, name);
    record.set_integer(11, age);
    return record;
  }

  TemporaryDirectory directory_;
};

TEST_F(RecordFileTest, FindsByEveryOperationInTheOrderOfTheValues) {
  const auto file = open("people.ttl");
  for (const Key& key : {Key{7, 2, 1}, Key{7, 2, -1}, Key{7, 256, 0}, Key{300, 1, 0}, Key{7, 2, 0}}) {
    file->key = key;
    ASSERT_EQ(file->insert(named("any")), status::Ok);
  }
  const struct {
    int operation;
    Key from;
    int status;
    Key found;
  } cases[] = {
      {op::Equal, {7, 2, 0}, status::Ok, {7, 2, 0}},
      {op::Equal, {7, 3, 0}, status::NotFound, {7, 3, 0}},
      {op::Greater, {7, 2, -1}, status::Ok, {7, 2, 0}},
      {op::Greater, {7, 2, 1}, status::Ok, {7, 256, 0}},
      {op::Greater, {7, 256, 0}, status::Ok, {300, 1, 0}},
      {op::Greater, {300, 1, 0}, status::EndOfFile, {300, 1, 0}},
      {op::GreaterOrEqual, {8}, status::Ok, {300, 1, 0}},
      {op::Less, {7, 2, 0}, status::Ok, {7, 2, -1}},
      {op::Less, {7, 2, -1}, status::EndOfFile, {7, 2, -1}},
      {op::LessOrEqual, {7, 2, 5}, status::Ok, {7, 2, 1}},
      {op::KeyOnly + op::Greater, {7, 2, 1}, status::Ok, {7, 256, 0}},
  };
  for (const auto& expected : cases) {
    file->key = expected.from;
    EXPECT_EQ(file->read(expected.operation), expected.status) << expected.operation;
    EXPECT_EQ(file->key, expected.found) << expected.operation;
    EXPECT_EQ(file->last_status(), expected.status);
  }
}

TEST_F(RecordFileTest, UpdatesOnlyTheFieldsGivenAlsoWhenAnotherHandleChangedTheRest) {
  static const Layout age_only("age", 4, "11 L at 0");
  const auto file = open("PEOPLE.TTL"), other = open("PEOPLE.TTL");
  file->key = {1};
  ASSERT_EQ(file->insert(named("Ann", 30)), status::Ok);

  other->key = {1};
  ASSERT_EQ(other->read(op::Equal + op::KeyOnly), status::Ok);
  Record record(person());
  ASSERT_EQ(file->read(op::Equal, &record), status::Ok);
  record.set_text(12, "Anna");
  record.set_integer(11, 0);
  ASSERT_EQ(file->update(record), status::Ok);
  Record age(age_only);
  age.set_integer(11, 31);
  ASSERT_EQ(other->update(age), status::Ok);

  ASSERT_EQ(file->read(op::Equal, &record), status::Ok);
  EXPECT_EQ(record.text(12), "Anna");
  EXPECT_EQ(record.integer(11), 31);
}

TEST_F(RecordFileTest, FailedReadChangesNothingAndLeavesNoCurrentRecord) {
  const auto file = open("people.ttl");
  file->key = {1};
  ASSERT_EQ(file->insert(named("Ann")), status::Ok);
  Record record = named("Bob", 5);
  file->key = {2};
  EXPECT_EQ(file->read(op::Equal, &record), status::NotFound);
  EXPECT_EQ(record.text(12), "Bob");
  EXPECT_EQ(file->update(record), status::NoCurrentRecord);
  EXPECT_EQ(file->erase(), status::NoCurrentRecord);
}

TEST_F(RecordFileTest, WalkGoesOnAfterDeletingAndInsideAnotherWalk) {
  const auto file = open("people.ttl"), inner = open("people.ttl");
  for (int number = 1; number <= 4; ++number) {
    file->key = {1, number};
    ASSERT_EQ(file->insert(named("any", number)), status::Ok);
  }
  std::vector<int> seen;
  Record record(person());
  file->key = {1};
  for (int read = file->read(op::GreaterOrEqual, &record); read == status::Ok;
       read = file->read(op::Greater, &record)) {
    seen.push_back(record.integer(11));
    inner->key = {1, 4};
    EXPECT_EQ(inner->read(op::Equal), status::Ok);
    if (record.integer(11) < 4) {
      EXPECT_EQ(file->erase(), status::Ok);
    }
  }
  EXPECT_EQ(seen, (std::vector<int>{1, 2, 3, 4}));
  file->key = {};
  EXPECT_EQ(file->read(op::Greater), status::Ok);
  EXPECT_EQ(file->key[1], 4);
}

TEST_F(RecordFileTest, KeysThatFieldsHoldAreTakenFromEitherSide) {
  static const Layout posting("posting", 20, "1 X5 at 0; 2 L at 5; 9 D at 9");
  const auto file = open("postings.ttl");
  Record record(posting);
  file->key = {1, 517, 20};
  ASSERT_EQ(file->insert(record), status::Ok);  // its fields are empty: the key counts

  record.set_integer(2, 30);
  record.bytes()[0] = 1;
  record.bytes()[1] = 6;  // account 1, 6
  ASSERT_EQ(file->insert(record), status::Ok);
  EXPECT_EQ(file->key, (Key{1, 6, 30}));

  file->key = {20};
  ASSERT_EQ(file->read(op::Equal, &record, 1), status::Ok);
  EXPECT_EQ(record.integer(2), 20);
  EXPECT_EQ(record.bytes()[1] + 256 * record.bytes()[2], 517);
  record.set_integer(2, 40);
  ASSERT_EQ(file->update(record), status::Ok);
  file->key = {517, 1};
  ASSERT_EQ(file->read(op::Equal, &record, 2), status::Ok);
  EXPECT_EQ(record.integer(2), 40);
  file->key = {30};
  ASSERT_EQ(file->read(op::Equal, &record, 1), status::Ok);
  record.set_integer(2, 40);
  EXPECT_EQ(file->update(record), status::Duplicate);
}

// A practice that somebody sent may say anything of its keys.
TEST_F(RecordFileTest, KeysOfASentPracticeArentTrusted) {
  EXPECT_THROW(keys_from_text("u8@0 u8@1 u8@2 u8@3 u8@4 u8@5 u8@6"), std::logic_error);
  const TemporaryDirectory sent;
  const std::vector<FileDefinition> files = {{"wide.ttl", true, 0, keys_from_text("t6000@0=11")},
                                             {"before.ttl", true, 0, keys_from_text("u8@8=11 u32@0=11")}};
  ASSERT_EQ(create_practice(sent.path(), files), status::Ok);
  static const Layout without_key("without key", 10, "10 M at 0");
  for (const FileDefinition& definition : files) {
    const auto file = open_record_file(sent.path(), definition.name);
    EXPECT_EQ(file->insert(named("Ann")), status::Damaged) << definition.name;
    ASSERT_EQ(file->insert(Record(without_key)), status::Ok);
    Record record(person());
    EXPECT_EQ(file->read(op::Equal, &record), status::Damaged) << definition.name;
  }
}

TEST_F(RecordFileTest, PlainRecordsAreFoundByTextAndRefuseAStaleUpdate) {
  const auto file = open("index.ttl"), other = open("index.ttl");
  RawRecord record(20);
  record.put_text(0, 11, "BAKER01  ");
  record.put_byte(11, 1);
  record.put_long(12, 77);
  ASSERT_EQ(file->insert_raw(record), status::Ok);

  file->key = {1, 77};
  RawRecord found;
  ASSERT_EQ(file->read_raw(op::Equal, found, 1), status::Ok);
  EXPECT_EQ(found.bytes(), record.bytes());
  other->key = {"BAKER01"};
  ASSERT_EQ(other->read_raw(op::Equal, found), status::Ok);
  found.put_long(16, 1);
  ASSERT_EQ(other->update_raw(found), status::Ok);
  EXPECT_EQ(file->update_raw(record), status::Changed);
  EXPECT_EQ(file->erase(), status::Changed);
}

TEST_F(RecordFileTest, PlainRecordInATypedFileHasNoFields) {
  const auto file = open("people.ttl");
  RawRecord record(14);
  record.put_long(0, 3);
  record.put_long(10, -1);
  ASSERT_EQ(file->insert_raw(record), status::Ok);
  file->key = {3};
  Record fields = named("left over");
  ASSERT_EQ(file->read(op::Equal, &fields), status::Ok);
  EXPECT_EQ(fields.text(12), "");
  RawRecord found;
  ASSERT_EQ(file->read_raw(op::Equal, found), status::Ok);
  EXPECT_EQ(found.bytes(), record.bytes());
}

TEST_F(RecordFileTest, TransactionCoversSeveralFilesAndNestedOnesAreUndoneOnTheirOwn) {
  const auto people = open("people.ttl"), postings = open("postings.ttl");
  const auto insert = [](RecordFile& file, int number) {
    file.key = {1, number, number};
    return file.insert(Record(person()));
  };
  {
    Transaction given_up(directory_.path());
    ASSERT_EQ(given_up.begin_status(), status::Ok);
    insert(*people, 1);
    insert(*postings, 1);
  }
  Transaction kept(directory_.path());
  EXPECT_EQ(insert(*people, 1), status::Ok);
  EXPECT_EQ(insert(*people, 1), status::Duplicate);
  {
    Transaction nested(directory_.path());
    insert(*postings, 2);
  }
  EXPECT_EQ(insert(*postings, 1), status::Ok);
  EXPECT_EQ(kept.commit(), status::Ok);
  people->key = postings->key = {};
  EXPECT_EQ(people->read(op::Greater), status::Ok);
  EXPECT_EQ(people->read(op::Greater), status::EndOfFile);
  EXPECT_EQ(postings->read(op::Greater), status::Ok);
  EXPECT_EQ(postings->read(op::Greater), status::EndOfFile);
}

TEST_F(RecordFileTest, NumbersGrow) {
  EXPECT_EQ(next_sequence_number(directory_.path(), 1252), 1);
  EXPECT_EQ(next_sequence_number(directory_.path(), 1252), 2);
  EXPECT_EQ(next_sequence_number(directory_.path(), 7), 1);
}

TEST_F(RecordFileTest, AbsentFilesAreNeverMade) {
  int open_status = 0;
  EXPECT_EQ(open_record_file(directory_.path(), "WELD2024.ttl", &open_status), nullptr);
  EXPECT_EQ(open_status, status::NoFile);
  EXPECT_FALSE(record_file_exists(directory_.path(), "WELD2024.ttl"));
  EXPECT_TRUE(record_file_exists(directory_.path(), "PEOPLE.ttl"));
  EXPECT_EQ(delete_record_file(directory_.path(), "People.ttl"), status::Ok);
  EXPECT_FALSE(record_file_exists(directory_.path(), "PEOPLE.ttl"));
}

TEST_F(RecordFileTest, ScratchFileIsPrivateToItsProcess) {
  const FileDefinition scratch{"ROTA0007.ttl", true, 0, keys_from_text("u32@0")};
  ASSERT_EQ(create_scratch_file(directory_.path(), scratch), status::Ok);
  EXPECT_EQ(create_scratch_file(directory_.path(), scratch), status::Busy);
  auto file = open("rota0007.TTL");
  file->key = {5};
  EXPECT_EQ(file->insert(named("Ann")), status::Ok);
  file.reset();
  EXPECT_EQ(open("ROTA0007.ttl")->read(op::Greater), status::Ok);
  EXPECT_EQ(delete_record_file(directory_.path(), "ROTA0007.TTL"), status::Ok);
  EXPECT_FALSE(record_file_exists(directory_.path(), "ROTA0007.ttl"));
}

}  // namespace
}  // namespace quay
