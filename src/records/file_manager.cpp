#include "records/file_manager.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>

#include "platform/errors/errors.h"
#include "platform/files/whole_file.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "records/file_names.h"
#include "records/practice_files.h"

namespace quay {

std::unique_ptr<FILE_OPEN_CLOSE> go_file_open_close;

namespace {

constexpr int kPhysical = 100;
constexpr std::size_t kLongestHistoryName = 14;
constexpr std::size_t kMostEvents = 1000;

int creations = 0;

std::string source_name(const std::source_location& where) {
  return std::filesystem::path(where.file_name()).filename().string();
}

std::string history_file_name(std::string_view name) {
  if (name.empty()) return "ref_count.htm";
  std::string full(name);
  if (full.find('.') == std::string::npos) full += ".htm";
  return std::string(cut_text(full, kLongestHistoryName));
}

std::string clock_text(const ClockTime& time) {
  return strprintf("%02d:%02d:%02d.%03d", time.hour, time.minute, time.second, time.millisecond);
}

// The manager, or null after telling that there is none.
FILE_OPEN_CLOSE* manager() {
  if (!go_file_open_close) screen().message("NULL", "go_file_open_close");
  return go_file_open_close.get();
}

RecordFile& open_file(std::string_view name) {
  RecordFile* file = go_file_open_close ? go_file_open_close->file(name) : nullptr;
  if (!file) throw std::logic_error(std::string(name) + " is used while it is closed");
  return *file;
}

}  // namespace

FILE_OPEN_CLOSE::FILE_OPEN_CLOSE(std::filesystem::path data_directory, bool counting, std::string_view history_name,
                                 const std::source_location& creator)
    : data_directory_(std::move(data_directory)),
      history_name_(history_file_name(history_name)),
      counting_(counting),
      creation_{source_name(creator), creator.line(), 0, now()} {}

const FILE_OPEN_CLOSE::Entry* FILE_OPEN_CLOSE::find(std::string_view name) const {
  const auto found = std::find_if(entries_.begin(), entries_.end(), [&](const Entry& entry) {
    return entry.name == name && entry.practice == config_read();
  });
  return found == entries_.end() ? nullptr : &*found;
}

FILE_OPEN_CLOSE::Entry& FILE_OPEN_CLOSE::entry(std::string_view name) {
  if (const Entry* found = find(name)) return entries_[static_cast<std::size_t>(found - entries_.data())];
  Entry& added = entries_.emplace_back();
  added.name = name;
  added.practice = config_read();
  return added;
}

int FILE_OPEN_CLOSE::record(Entry& entry, int change, int code, const std::source_location& caller) {
  entry.count += change;
  if (entry.events.size() == kMostEvents) entry.events.pop_front();
  entry.events.push_back({source_name(caller), caller.line(), code, now()});
  return entry.count;
}

int FILE_OPEN_CLOSE::open(std::string_view name, bool clears_key, int flag, const std::source_location& caller) {
  Entry& opened = entry(name);
  if (!opened.file) {
    opened.file = open_record_file(practice_directory(), name);
    if (!opened.file) {
      BTError(nullptr, "Open", static_cast<int>(caller.line()), caller);
      throw FatalSetupError(std::string(name) + " can't be opened");
    }
    flag += kPhysical;
  }
  if (clears_key) opened.file->key = {};
  return record(opened, +1, flag, caller);
}

int FILE_OPEN_CLOSE::close(std::string_view name, int flag, const std::source_location& caller) {
  Entry& closed = entry(name);
  if (counting_ && closed.count < 2 && closed.file) {
    closed.file.reset();
    flag += kPhysical;
  }
  return record(closed, -1, flag, caller);
}

RecordFile* FILE_OPEN_CLOSE::file(std::string_view name) const {
  const Entry* found = find(name);
  return found ? found->file.get() : nullptr;
}

std::string FILE_OPEN_CLOSE::table_of(const Entry& entry) {
  std::string page = strprintf(
      "<hr width=90%%><font face=arial black size=2 color=%s><b><div align=center>%s, Count = %i</div></b></font><br>",
      entry.count ? "red" : "black", entry.name.c_str(), entry.count);
  page +=
      "<div align=center><table border=1  bgcolor=white  width=70%>"
      "<tr><td><b><div align=center>Info</div></b></td><td><b><div align=center>Module</div></b></td>"
      "<td><b><div align=center>Line</div></b></td><td><b><div align=center>Time</div></b></td></tr>";
  for (const Event& event : entry.events) {
    const bool physical = event.code >= kPhysical;
    const int flag = physical ? event.code - kPhysical : event.code;
    page += physical ? "<tr><td align=right><b><font size=2 " : "<tr><td align=left><font size=2 ";
    page += strprintf("color=%s>%d</font>%s</td>\n", flag ? "blue" : "green", flag, physical ? "</b>" : "");
    page += strprintf("<td><font size=2 color=black>%s</font></td>\n", event.source.c_str());
    page += strprintf("<td><font size=2 color=black>%u</font></td>\n", event.line);
    page += strprintf("<td><font size=2 color=black>%s</font></td></tr>\n", clock_text(event.time).c_str());
  }
  return page + "</table></div><BR>";
}

void FILE_OPEN_CLOSE::write_history(const std::source_location& caller) const {
  if (entries_.empty()) return;
  std::ostringstream page;
  page << "  <HTML><HEAD><TITLE>ORYX Personal Tax VOXR File Open/Close History</TITLE></HEAD>"
          "  <font face=arial black size=4 color=blue><b><div align=center>"
          "ORYX Personal Tax VOXR File Open/Close History</div></b></font><br>"
       << strprintf(
              "  <font face=arial black size=2 color=blue><b><div align=center><i>"
              "Logging Started Module: %s (%u)  at %s</i></div></b></font><br><BR><br><BR>",
              creation_.source.c_str(), creation_.line, clock_text(creation_.time).c_str());
  for (const Entry& entry : entries_) page << table_of(entry);
  page << strprintf(
      "<font face=arial black size=1 color=black><b><i><div align=left>figures generated at Module:%s Line:%u - (%s)"
      "</div></b></i></font><hr width=100%%><br><BR></HTML>",
      source_name(caller).c_str(), caller.line(), clock_text(now()).c_str());
  write_own_file(data_directory_ / history_name_, page.str());
}

#define MANAGED_FILE(short_name, file_name, clears_key)                 \
  int Open_##short_name(int flag, const std::source_location& where) {  \
    FILE_OPEN_CLOSE* files = manager();                                 \
    return files ? files->open(file_name, clears_key, flag, where) : 0; \
  }                                                                     \
  int Close_##short_name(int flag, const std::source_location& where) { \
    FILE_OPEN_CLOSE* files = manager();                                 \
    return files ? files->close(file_name, flag, where) : 0;            \
  }                                                                     \
  RecordFile& short_name() {                                            \
    return open_file(file_name);                                        \
  }
#include "records/managed_files.inc"
#undef MANAGED_FILE

void OpenProgressFile(const std::source_location& where) {
  Open_KELP4000(0, where);
}
void CloseProgressFile(const std::source_location& where) {
  Close_KELP4000(1, where);
}

void CreateFileOpenClose(const std::filesystem::path& data_directory, bool counting, std::string_view history_name,
                         const std::source_location& creator) {
  if (creations++ > 0) return;
  go_file_open_close = std::make_unique<FILE_OPEN_CLOSE>(data_directory, counting, history_name, creator);
}

void FreeFileOpenClose() {
  if (creations > 1) {
    --creations;
  } else if (manager()) {
    creations = 0;
    go_file_open_close.reset();
  }
}

void SetOpenClose(bool counting) {
  if (FILE_OPEN_CLOSE* files = manager()) files->set_counting(counting);
}

void Ref_Counter_Dump(const std::source_location& caller) {
  if (FILE_OPEN_CLOSE* files = manager()) files->write_history(caller);
}

}  // namespace quay
