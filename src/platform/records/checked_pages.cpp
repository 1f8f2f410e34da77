#include "platform/records/checked_pages.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>

namespace quay {
namespace {

using DatabasePage = std::array<std::uint64_t, kPageSize / sizeof(std::uint64_t)>;  // the last word is the checksum

// Every step can be undone, so a change within one word always shows. With the page's place in it, neither a page of
// zeros passes nor a good one that was written to the wrong place.
std::uint64_t checksum(const DatabasePage& page, sqlite3_int64 place) {
  constexpr std::uint64_t kOdd = 0x9E3779B97F4A7C15;
  std::uint64_t sum = static_cast<std::uint64_t>(place) + 1;
  for (const std::uint64_t *word = page.data(), *end = &page.back(); word != end; ++word) {
    sum = (sum ^ *word) * kOdd;
    sum ^= sum >> 32;
  }
  return sum;
}

// SQLite's own backup changes three counters of the file's header and knows nothing of checksums.
DatabasePage without_counters(const void* bytes, sqlite3_int64 place) {
  constexpr struct { int offset, size; } kCounters[] = {{24, 4}, {40, 4}, {92, 8}};
  DatabasePage page;
  std::memcpy(page.data(), bytes, kPageSize);
  if (place != 0) return page;
  for (const auto& [offset, size] : kCounters) std::fill_n(reinterpret_cast<char*>(page.data()) + offset, size, 0);
  return page;
}

// The system's own file stands right behind ours.
sqlite3_file* below(sqlite3_file* file) {
  return file + 1;
}

template <auto method, typename... Arguments>
int pass_on(sqlite3_file* file, Arguments... arguments) {
  return (below(file)->pMethods->*method)(below(file), arguments...);
}

int read_page(sqlite3_file* file, void* bytes, int size, sqlite3_int64 offset) {
  if (offset + size <= kFileHeaderSize) return pass_on<&sqlite3_io_methods::xRead>(file, bytes, size, offset);
  const sqlite3_int64 place = offset - offset % kPageSize;
  if (offset + size > place + kPageSize) return SQLITE_IOERR_DATA;
  DatabasePage page;
  const int code = pass_on<&sqlite3_io_methods::xRead>(file, static_cast<void*>(page.data()), kPageSize, place);
  if (code != SQLITE_OK && code != SQLITE_IOERR_SHORT_READ) return code;
  if (page.back() != checksum(without_counters(page.data(), place), place)) return SQLITE_IOERR_DATA;
  std::memcpy(bytes, reinterpret_cast<const char*>(page.data()) + (offset - place), static_cast<std::size_t>(size));
  return SQLITE_OK;
}

int write_page(sqlite3_file* file, const void* bytes, int size, sqlite3_int64 place) {
  if (size != kPageSize || place % kPageSize != 0) return SQLITE_IOERR_WRITE;
  const DatabasePage::value_type sum = checksum(without_counters(bytes, place), place);
  // SQLite's own page gets it: the next journal is written from that, and other tools play it back as it stands.
  std::memcpy(static_cast<char*>(const_cast<void*>(bytes)) + kPageSize - sizeof sum, &sum, sizeof sum);
  return pass_on<&sqlite3_io_methods::xWrite>(file, bytes, size, place);
}

// Of version 1, which has no mapped memory: that would pass the checks by.
const sqlite3_io_methods& checking_methods() {
  using Methods = sqlite3_io_methods;
  static const Methods methods = [] {
    Methods ours{};
    ours.iVersion = 1;
    ours.xRead = read_page;
    ours.xWrite = write_page;
    ours.xClose = pass_on<&Methods::xClose>;
    ours.xTruncate = pass_on<&Methods::xTruncate>;
    ours.xSync = pass_on<&Methods::xSync>;
    ours.xFileSize = pass_on<&Methods::xFileSize>;
    ours.xLock = pass_on<&Methods::xLock>;
    ours.xUnlock = pass_on<&Methods::xUnlock>;
    ours.xCheckReservedLock = pass_on<&Methods::xCheckReservedLock>;
    ours.xFileControl = pass_on<&Methods::xFileControl>;
    ours.xSectorSize = pass_on<&Methods::xSectorSize>;
    ours.xDeviceCharacteristics = pass_on<&Methods::xDeviceCharacteristics>;
    return ours;
  }();
  return methods;
}

sqlite3_vfs* system_layer() {
  static sqlite3_vfs* const layer = sqlite3_vfs_find(nullptr);
  return layer;
}

int open_file(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* given_flags) {
  // A practice is a database of its own. A journal that says otherwise was planted, and what it names would be deleted.
  if (flags & SQLITE_OPEN_SUPER_JOURNAL) return SQLITE_CANTOPEN;
  sqlite3_vfs* system = system_layer();
  if (!(flags & SQLITE_OPEN_MAIN_DB)) return system->xOpen(system, name, file, flags, given_flags);
  const int code = system->xOpen(system, name, below(file), flags, given_flags);
  file->pMethods = below(file)->pMethods ? &checking_methods() : nullptr;
  return code;
}

}  // namespace

const char* checked_pages_layer() {
  static sqlite3_vfs layer{};
  if (layer.zName) return layer.zName;
  layer = *system_layer();
  layer.zName = "checked pages";
  layer.szOsFile += static_cast<int>(sizeof(sqlite3_file));
  layer.xOpen = open_file;
  sqlite3_vfs_register(&layer, 0);
  return layer.zName;
}

void leave_room_for_checksums(sqlite3* database) {
  int room = sizeof(DatabasePage::value_type);
  sqlite3_file_control(database, "main", SQLITE_FCNTL_RESERVE_BYTES, &room);
}

}  // namespace quay
