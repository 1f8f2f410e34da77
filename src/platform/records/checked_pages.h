#pragma once

#include <sqlite3.h>

namespace quay {

// SQLite trusts the disk. A database that is opened through this layer has a checksum at the end of each page, and
// reading a page that doesn't fit its checksum fails with SQLITE_IOERR_DATA.

const char* checked_pages_layer();  // its name, for sqlite3_open_v2

// Of a database that is still empty.
void leave_room_for_checksums(sqlite3* database);

inline constexpr int kPageSize = 4096;
inline constexpr int kFileHeaderSize = 100;  // can be read alone, and is then unchecked

}  // namespace quay
