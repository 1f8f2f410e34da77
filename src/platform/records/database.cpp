#include "platform/records/database.h"

#include <unistd.h>

#include <array>
#include <cerrno>
#include <stdexcept>
#include <utility>

#include "platform/files/followed_file.h"
#include "platform/records/checked_pages.h"
#include "platform/records/record_file.h"
#include "platform/text/text.h"

namespace quay {
namespace {

constexpr int kApplicationId = 0x51564F58, kFormatVersion = 2;

// Others hold the practice for a moment only. Whoever waits looks again at once, since somebody who writes one record
// after the other leaves but short gaps.
int wait_for_others(void*, int tries) {
  constexpr int kMicroseconds = 500, kTenSeconds = 10'000'000;
  usleep(kMicroseconds);
  return tries < kTenSeconds / kMicroseconds;
}

int status_of(int sqlite_code, int system_error) {
  if (sqlite_code == SQLITE_IOERR_DATA) return status::Damaged;
  switch (sqlite_code & 0xFF) {
    case SQLITE_CONSTRAINT:
      return status::Duplicate;
    case SQLITE_BUSY:
      return status::Busy;
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
      return status::Damaged;
    case SQLITE_READONLY:
    case SQLITE_PERM:
      return status::NoRight;
    case SQLITE_CANTOPEN:
      return system_error == EACCES || system_error == EPERM ? status::NoRight : status::Failed;
    default:
      return status::Failed;
  }
}

// What the user can do about it.
const char* advice_for(int failure) {
  switch (failure) {
    case status::Damaged:
      return "; put back its last good copy: move everything out of its folder, then copy the whole backup into it";
    case status::NoRight:
      return "; you need the right to read and write it and its folder";
    case status::Busy:
      return "; others are writing to it, so try again";
    default:
      return "";
  }
}

struct WouldWrite {};  // no std::exception, so that nobody on the way takes it for a failure

}  // namespace

std::string table_name(std::string_view file_name) {
  for (const char c : file_name) {
    const bool allowed =
        (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '.' || c == '_';
    if (!allowed) throw std::logic_error("\"" + std::string(file_name) + "\" can't be the name of a record file");
  }
  return '"' + lower_case(file_name) + '"';
}

std::string key_column(std::size_t key_number) {
  return "k" + std::to_string(key_number);
}

Statement::Statement(Database& database, const std::string& sql) : database_(database) {
  sqlite3_stmt* statement = nullptr;
  const int code =
      sqlite3_prepare_v3(database.handle(), sql.c_str(), -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
  if (code != SQLITE_OK) database.fail(code);
  statement_.reset(statement);
}

Query::Query(Statement& statement) : database_(statement.database_), statement_(statement.statement_.get()) {
  if (database_.damage()) throw *database_.damage();
  if (database_.lost_its_transaction()) {
    throw DatabaseFailure{status::Failed, database_.file().string() + ": an earlier failure undid the whole step"};
  }
  database_.prepare_for(!sqlite3_stmt_readonly(statement_));
}

void Query::bind(std::int64_t number) {
  sqlite3_bind_int64(statement_, ++bound_, number);
}

void Query::bind(std::string_view bytes) {
  sqlite3_bind_blob64(statement_, ++bound_, bytes.empty() ? "" : bytes.data(), bytes.size(), SQLITE_STATIC);
}

void Query::bind(Text text) {
  sqlite3_bind_text64(statement_, ++bound_, text.value.data(), text.value.size(), SQLITE_STATIC, SQLITE_UTF8);
}

bool Query::next() {
  const int code = sqlite3_step(statement_);
  if (code != SQLITE_ROW && code != SQLITE_DONE) database_.fail(code);
  return code == SQLITE_ROW;
}

std::string_view Query::bytes(int column) const {
  const void* from = sqlite3_column_blob(statement_, column);
  return {static_cast<const char*>(from),
          from ? static_cast<std::size_t>(sqlite3_column_bytes(statement_, column)) : 0};
}

std::filesystem::path name_without_links(const std::filesystem::path& file) {
  const FollowedFile followed(file);
  if (!followed.objection.empty()) throw DatabaseFailure{status::NoRight, followed.objection};
  return followed.path;
}

Database::Database(const std::filesystem::path& file, Kind kind) : file_(file) {
  constexpr int kFlags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX;
  const int code = kind == Kind::Practice ? sqlite3_open_v2(name_without_links(file).c_str(), &handle_,
                                                            kFlags | SQLITE_OPEN_NOFOLLOW, checked_pages_layer())
                                          : sqlite3_open_v2("", &handle_, kFlags | SQLITE_OPEN_CREATE, nullptr);
  try {
    if (code != SQLITE_OK) fail(code);
    set_up(kind);
  } catch (...) {
    statements_.clear();
    sqlite3_close_v2(handle_);
    throw;
  }
}

Database::~Database() {
  statements_.clear();
  sqlite3_close_v2(handle_);
}

void Database::set_up(Kind kind) {
  sqlite3_extended_result_codes(handle_, 1);
  if (kind == Kind::Practice) {
    sqlite3_busy_handler(handle_, wait_for_others, nullptr);
    run("PRAGMA synchronous = EXTRA");
    run("PRAGMA secure_delete = ON");  // else a page that is freed at once stays unwritten, without a checksum
  } else {
    run("PRAGMA journal_mode = MEMORY");
    run("PRAGMA synchronous = OFF");
  }
}

void Database::fail(int sqlite_code) {
  const int failure = status_of(sqlite_code, sqlite3_system_errno(handle_));
  const std::string reason = std::string(": ") +
                             (sqlite_code == SQLITE_IOERR_DATA ? "the file is damaged" : sqlite3_errmsg(handle_)) +
                             advice_for(failure);
  if (failure != status::Damaged) throw DatabaseFailure{failure, file_.string() + reason};
  const std::string objection = objection_to_header();
  damage_ = {failure, file_.string() + (objection.empty() ? reason : objection)};
  throw *damage_;
}

// Read past SQLite, since it can't even open a database without checksums.
std::string Database::objection_to_header() const {
  constexpr int kVersionAt = 60, kApplicationAt = 68;
  std::array<unsigned char, kFileHeaderSize> header{};
  const auto number_at = [&](int at) {
    return header[at] << 24 | header[at + 1] << 16 | header[at + 2] << 8 | header[at + 3];
  };
  sqlite3_file* file = nullptr;
  sqlite3_file_control(handle_, "main", SQLITE_FCNTL_FILE_POINTER, static_cast<void*>(&file));
  if (!file || !file->pMethods) return {};
  const int code = file->pMethods->xRead(file, header.data(), kFileHeaderSize, 0);
  if (code == SQLITE_IOERR_SHORT_READ) return std::string(" is empty") + advice_for(status::Damaged);
  if (code != SQLITE_OK) return {};
  if (number_at(kApplicationAt) != kApplicationId) return " isn't a practice, or is damaged";
  if (number_at(kVersionAt) == kFormatVersion) return {};
  return " was made by another version of this program; import its clients into a new practice";
}

Statement& Database::statement(const std::string& sql) {
  const auto found = statements_.find(sql);
  return found != statements_.end() ? found->second : statements_.try_emplace(sql, *this, sql).first->second;
}

void Database::make_format() {
  run("PRAGMA page_size = " + std::to_string(kPageSize));
  leave_room_for_checksums(handle_);
  begin();
  run("PRAGMA application_id = " + std::to_string(kApplicationId));
  run("PRAGMA user_version = " + std::to_string(kFormatVersion));
  run("CREATE TABLE files(name TEXT PRIMARY KEY COLLATE NOCASE, typed INTEGER, record_length INTEGER, keys TEXT)");
  run("CREATE TABLE counters(number INTEGER PRIMARY KEY, value INTEGER)");
  commit();
  is_checked_ = true;
}

void Database::check_format() {
  if (is_checked_) return;
  const std::string objection = objection_to_header();
  if (!objection.empty()) throw DatabaseFailure{status::Damaged, file_.string() + objection};
  is_checked_ = true;
}

void Database::add_files(const std::vector<FileDefinition>& files) {
  check_format();
  begin();
  try {
    for (const FileDefinition& file : files) {
      FileDefinition existing;
      if (find_file(file.name, existing)) continue;
      std::string columns;
      for (std::size_t number = 0; number < file.keys.size(); ++number) {
        if (!file.keys[number].empty()) columns += key_column(number) + " BLOB NOT NULL UNIQUE, ";
      }
      run("CREATE TABLE " + table_name(file.name) + "(id INTEGER PRIMARY KEY, revision INTEGER, " + columns +
          "data BLOB)");
      Query(statement("INSERT INTO files VALUES(?1, ?2, ?3, ?4)"), Text{file.name}, std::int64_t{file.typed},
            std::int64_t{file.record_length}, Text{keys_to_text(file.keys)})
          .run();
    }
    commit();
  } catch (...) {
    roll_back();
    throw;
  }
}

bool Database::find_file(std::string_view name, FileDefinition& definition) {
  if (const auto known = known_files_.find(name); known != known_files_.end()) {
    definition = known->second;
    return true;
  }
  Query file(statement("SELECT name, typed, record_length, keys FROM files WHERE name = ?1"), Text{name});
  if (!file.next()) return false;
  definition = {std::string(file.bytes(0)), file.number(1) != 0, static_cast<std::uint32_t>(file.number(2)),
                keys_from_text(file.bytes(3))};
  if (joined_reads_wanted_ || depth_ > 0) known_files_.emplace(name, definition);
  return true;
}

void Database::drop_file(std::string_view name) {
  known_files_.clear();
  begin();
  try {
    Query(statement("DELETE FROM files WHERE name = ?1"), Text{name}).run();
    run("DROP TABLE " + table_name(name));
    commit();
  } catch (...) {
    roll_back();
    throw;
  }
}

void Database::run(const std::string& sql) {
  Statement once(*this, sql);
  Query(once).run();
}

void Database::want_joined_reads(bool wanted) {
  join_reads(false);
  joined_reads_wanted_ = wanted;
  known_files_.clear();
}

void Database::join_reads(bool now) {
  if (!joined_reads_wanted_ || depth_ > 0) return;
  const bool are_joined = !sqlite3_get_autocommit(handle_);
  if (are_joined != now) sqlite3_exec(handle_, now ? "BEGIN" : "COMMIT", nullptr, nullptr, nullptr);
}

void Database::prepare_for(bool writing) {
  if (writing && !may_write_) throw WouldWrite();
  join_reads(!writing);
}

bool Database::is_done_without_writing(const std::function<void()>& work) {
  struct OnlyReading {
    ~OnlyReading() { may_write = before; }
    bool& may_write;
    const bool before = std::exchange(may_write, false);
  } const reading{may_write_};
  try {
    work();
    return true;
  } catch (const WouldWrite&) {
    return false;
  }
}

void Database::begin() {
  run(depth_ == 0 ? "BEGIN IMMEDIATE" : "SAVEPOINT nested");
  ++depth_;
}

void Database::commit() {
  run(depth_ == 1 ? "COMMIT" : "RELEASE nested");
  if (--depth_ == 0 && !joined_reads_wanted_) known_files_.clear();
}

void Database::roll_back() {
  known_files_.clear();
  if (!lost_its_transaction()) {
    sqlite3_exec(handle_, depth_ == 1 ? "ROLLBACK" : "ROLLBACK TO nested; RELEASE nested", nullptr, nullptr, nullptr);
  }
  --depth_;
}

}  // namespace quay
