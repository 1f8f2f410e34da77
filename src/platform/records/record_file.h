#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <vector>

#include "platform/records/file_definition.h"
#include "platform/records/key.h"
#include "platform/records/record.h"

namespace quay {

// Numbered operations on record files, and the statuses that they answer.
namespace op {
inline constexpr int Insert = 2, Update = 3, Delete = 4, Equal = 5, Greater = 8, GreaterOrEqual = 9, Less = 10,
                     LessOrEqual = 11;
inline constexpr int KeyOnly = 50;  // added to a read: finds and positions, moves no data
}  // namespace op

namespace status {
inline constexpr int Ok = 0, NotFound = 4, Duplicate = 5, EndOfFile = 9, NoFile = 12;
inline constexpr int Failed = 1;           // the store can't do it; the report names the reason
inline constexpr int NoCurrentRecord = 8;  // update or delete without a record read before
inline constexpr int Changed = 80;         // another process changed or deleted the record since it was read
inline constexpr int Busy = 84;            // other processes held the practice for too long
inline constexpr int Damaged = 2;          // the file isn't a practice, or is damaged
inline constexpr int NoRight = 94;         // no right to read or write it
}  // namespace status

// A search that ends with one of these found nothing more; any other status but 0 is a failure.
inline bool ends_search(int read_status) {
  return read_status == status::NotFound || read_status == status::EndOfFile;
}

// A practice is this one file in its data directory, and after a crash its journal beside it.
inline constexpr std::string_view kPracticeFileName = "practice.db";

// One open record file. `key` is the key buffer: a read looks for it and, when it succeeds, leaves the found key there,
// so a walk is driven by it alone. A failed read changes neither key nor record. Every operation is a transaction of
// its own unless the caller holds a Transaction. Several handles on one file work side by side.
class RecordFile {
 public:
  virtual ~RecordFile() = default;

  Key key;

  // Reads by a key number. A typed read fills the record's fields; those that the stored record lacks become zero.
  [[nodiscard]] virtual int read(int operation, Record* record = nullptr, int key_number = 0) = 0;
  [[nodiscard]] virtual int read_raw(int operation, RawRecord& record, int key_number = 0) = 0;

  // Typed: stores the fields under `key` (all keys of the file, where it has several, come from mirrored fields).
  [[nodiscard]] virtual int insert(const Record& record) = 0;
  // Changes the record that was read or inserted last: the fields given, and no others.
  [[nodiscard]] virtual int update(const Record& record) = 0;
  // Raw: the keys stand in the record.
  [[nodiscard]] virtual int insert_raw(const RawRecord& record) = 0;
  [[nodiscard]] virtual int update_raw(const RawRecord& record) = 0;
  // Deletes the record that was read last.
  [[nodiscard]] virtual int erase() = 0;

  // Of the last operation.
  virtual int last_status() const = 0;
  virtual const std::string& name() const = 0;
};

// Typed: stores the record under `file.key`, or its fields in the record that is there. Answers a status.
[[nodiscard]] int insert_or_update(RecordFile& file, const Record& record);

// Opens a file of the practice, or of the session, in a data directory. Never creates one. Null when it can't, with the
// status (status::NoFile when there is none).
std::unique_ptr<RecordFile> open_record_file(const std::filesystem::path& directory, std::string_view name,
                                             int* open_status = nullptr);

// A scratch file of its own, private to this process and fast. Nothing of it outlives the process, however that ends.
[[nodiscard]] int create_scratch_file(const std::filesystem::path& directory, const FileDefinition& definition);
bool record_file_exists(const std::filesystem::path& directory, std::string_view name);
[[nodiscard]] int delete_record_file(const std::filesystem::path& directory, std::string_view name);

// Makes an empty practice with these files; adds those that an existing practice lacks. Readable by owner and group.
[[nodiscard]] int create_practice(const std::filesystem::path& directory, const std::vector<FileDefinition>& files);

// Everything done to a practice's files while it lives is one step: all of it with commit(), else nothing. May be
// nested; the outermost decides.
class Transaction {
 public:
  explicit Transaction(const std::filesystem::path& directory);
  ~Transaction();
  Transaction(const Transaction&) = delete;
  Transaction& operator=(const Transaction&) = delete;
  [[nodiscard]] int begin_status() const { return begin_status_; }
  [[nodiscard]] int commit();

 private:
  std::shared_ptr<class Database> database_;  // null when there is nothing to undo
  int begin_status_;
};

// Does `change`, which reads records, changes them and writes them back, as one step: nobody else writes in between.
// One that finds nothing to write doesn't wait for others. So `change` begins outside a transaction, is broken off
// before its first write and then done as a whole inside one, after `check`: it must leave nothing else behind. Answers
// a status.
[[nodiscard]] int do_as_one_step(const std::filesystem::path& directory, const std::function<void()>& change,
                                 const std::function<void()>& check = {});

// Joins this process's reads of a practice while it lives: they take a fraction of the time, and see one state of it.
// No other process can write meanwhile, so whoever may wait for a person, a pipe or a network does it under an
// OthersMayWrite. Own writes are made as always.
class JoinedReads {
 public:
  explicit JoinedReads(const std::filesystem::path& directory);
  ~JoinedReads();
  JoinedReads(const JoinedReads&) = delete;
  JoinedReads& operator=(const JoinedReads&) = delete;

 private:
  std::shared_ptr<class Database> database_;  // null without a practice, and inside another's life
};

// Reads aren't joined while it lives: other modules of this process may read, too, while a person is asked.
class OthersMayWrite {
 public:
  OthersMayWrite();
  ~OthersMayWrite();
  OthersMayWrite(const OthersMayWrite&) = delete;
  OthersMayWrite& operator=(const OthersMayWrite&) = delete;

 private:
  std::filesystem::path directory_;
  std::shared_ptr<class Database> joined_;  // null when no reads were
};

// The next number of one of the practice's counters. Unique over all processes. 0 when it can't be had.
std::int32_t next_sequence_number(const std::filesystem::path& directory, int sequence);

// Why the operation that answered this status last failed, in words for the user, with the place on disk where it has
// one.
std::string failure_reason(int failed_status);

// Reports a failed record operation with its file and status. Takes a null file, of a failed open.
void BTError(const RecordFile* file, std::string_view routine, int number,
             const std::source_location& where = std::source_location::current());

}  // namespace quay
