#pragma once

#include <deque>
#include <filesystem>
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <vector>

#include "platform/dates/dates.h"
#include "platform/records/record_file.h"
#include "platform/settings/settings.h"

namespace quay {

// Opens the shared files of the practice in use once for everybody: the first user opens a file, the last one closes
// it. The latest requests are kept for the history page.
//
//   Open_KELP4002();
//   KELP4002().key = {1, client};
//   ...
//   Close_KELP4002();
//
// The wrappers answer how many users the file has after the request. An open that fails is fatal: it is reported and
// throws FatalSetupError. KELP4002() throws std::logic_error while the file is closed.
#define MANAGED_FILE(short_name, file, clears_key)                                                           \
  int Open_##short_name(int flag = 0, const std::source_location& where = std::source_location::current());  \
  int Close_##short_name(int flag = 1, const std::source_location& where = std::source_location::current()); \
  RecordFile& short_name();
#include "records/managed_files.inc"
#undef MANAGED_FILE

// The client progress file, KELP4000.TTL.
void OpenProgressFile(const std::source_location& where = std::source_location::current());
void CloseProgressFile(const std::source_location& where = std::source_location::current());

class FILE_OPEN_CLOSE {
 public:
  FILE_OPEN_CLOSE(std::filesystem::path data_directory, bool counting, std::string_view history_name,
                  const std::source_location& creator);

  int open(std::string_view name, bool clears_key, int flag, const std::source_location& caller);
  int close(std::string_view name, int flag, const std::source_location& caller);
  RecordFile* file(std::string_view name) const;  // null while it is closed

  // While off, files stay open and only the counts move.
  void set_counting(bool on) { counting_ = on; }
  void write_history(const std::source_location& caller) const;

 private:
  struct Event {
    std::string source;
    unsigned line;
    int code;  // the caller's flag, and kPhysical when the request opened or closed the file
    ClockTime time;
  };
  struct Entry {
    std::string name;
    std::optional<TK_CONF> practice;
    int count = 0;
    std::deque<Event> events;  // the latest ones
    std::unique_ptr<RecordFile> file;
  };
  const Entry* find(std::string_view name) const;
  Entry& entry(std::string_view name);
  int record(Entry& entry, int change, int code, const std::source_location& caller);
  static std::string table_of(const Entry& entry);

  std::vector<Entry> entries_;  // in order of first use
  std::filesystem::path data_directory_;
  std::string history_name_;
  bool counting_;
  Event creation_;
};

// The one manager; null before the first CreateFileOpenClose and after the last FreeFileOpenClose.
extern std::unique_ptr<FILE_OPEN_CLOSE> go_file_open_close;

void CreateFileOpenClose(const std::filesystem::path& data_directory, bool counting, std::string_view history_name,
                         const std::source_location& creator = std::source_location::current());
void FreeFileOpenClose();
void SetOpenClose(bool counting);
void Ref_Counter_Dump(const std::source_location& caller = std::source_location::current());  // the history page

}  // namespace quay
