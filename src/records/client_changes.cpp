#include "records/client_changes.h"

#include <algorithm>

#include "platform/dates/dates.h"
#include "platform/records/record_file.h"
#include "platform/records/record_walk.h"
#include "records/fields/client.h"
#include "records/file_names.h"
#include "records/practice_files.h"

namespace quay {
namespace {

std::unique_ptr<RecordFile> open_changes() {
  int open_status = status::Ok;
  auto file = open_record_file(practice_directory(), file_name::kBusinessRecords, &open_status);
  if (!file) BTError(nullptr, "client changes", open_status);
  return file;
}

FileTime newest_in(RecordFile& file, std::int32_t client_id) {
  FileTime newest = 0;
  Record change(client_change::layout());
  RecordWalk walk(&file, {client_id, client_change::kRecord}, 2);
  while (walk.next(change))
    newest = std::max(newest, read_file_time(change, client_change::kTimeLow, client_change::kTimeHigh));
  return newest;
}

}  // namespace

FileTime current_file_time() {
  const ClockTime time = now();
  const FileTime days = static_cast<FileTime>(time.day - date_to_int(1, 1, 1601));
  const FileTime seconds = ((days * 24 + time.hour) * 60 + time.minute) * 60 + time.second;
  return (seconds * 1000 + time.millisecond) * 10'000;
}

FileTime read_file_time(const Record& record, NumberField lower, NumberField upper) {
  return static_cast<FileTime>(static_cast<std::uint32_t>(record.integer(upper))) << 32 |
         static_cast<std::uint32_t>(record.integer(lower));
}

void write_file_time(Record& record, NumberField lower, NumberField upper, FileTime time) {
  record.set_integer(lower, static_cast<std::int32_t>(time & 0xFFFFFFFF));
  record.set_integer(upper, static_cast<std::int32_t>(time >> 32));
}

FileTime GetNewestChangeStamp(std::int32_t client_id) {
  const auto file = open_changes();
  return file ? newest_in(*file, client_id) : 0;
}

int note_client_change(std::int32_t client_id) {
  const auto file = open_changes();
  if (!file) return status::Failed;
  // Two changes within a moment, or a clock that was put back, still make a new stamp.
  const FileTime time = std::max(current_file_time(), newest_in(*file, client_id) + 1);
  Record change(client_change::layout());
  write_file_time(change, client_change::kTimeLow, client_change::kTimeHigh, time);
  file->key = {client_id, client_change::kRecord, 1};
  return insert_or_update(*file, change);
}

}  // namespace quay
