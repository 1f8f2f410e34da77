#pragma once

#include <sqlite3.h>

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "platform/records/file_definition.h"

namespace quay {

// What the record files stand on: one SQLite connection to a practice, or to a scratch file.

// Thrown by everything here and turned into a status where the store's own calls end.
struct DatabaseFailure {
  int status;
  std::string reason;  // names the database's file
};

class Database;

// A statement, prepared once.
class Statement {
 public:
  Statement(Database& database, const std::string& sql);

 private:
  friend class Query;
  struct Finalize {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
  };
  Database& database_;
  std::unique_ptr<sqlite3_stmt, Finalize> statement_;
};

struct Text {
  std::string_view value;
};

// One use of a statement, with its values: numbers, bytes (string_view) and Text. What they refer to must outlive it.
// The statement is reset at its end, so that no lock outlives a call.
class Query {
 public:
  explicit Query(Statement& statement);
  template <typename... Values>
  Query(Statement& statement, const Values&... values) : Query(statement) {
    (bind(values), ...);
  }
  ~Query() { sqlite3_reset(statement_); }
  Query(const Query&) = delete;
  Query& operator=(const Query&) = delete;

  void bind(std::int64_t number);  // values are bound from left to right
  void bind(std::string_view bytes);
  void bind(Text text);
  bool next();  // false behind the last row
  void run() {
    while (next()) {
    }
  }
  std::int64_t number(int column) const { return sqlite3_column_int64(statement_, column); }
  std::string_view bytes(int column) const;  // until the next step

 private:
  Database& database_;
  sqlite3_stmt* statement_;
  int bound_ = 0;
};

// What SQLite opens, since it refuses all links. Fails at somebody else's, which might lead into another practice.
std::filesystem::path name_without_links(const std::filesystem::path& file);

class Database {
 public:
  enum class Kind { Practice, Scratch };

  // Of a practice's existing file. A scratch database has a name but no file that could outlive its process.
  Database(const std::filesystem::path& file, Kind kind);
  ~Database();
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  const std::filesystem::path& file() const { return file_; }
  sqlite3* handle() const { return handle_; }
  Statement& statement(const std::string& sql);  // kept for the next use
  void run(const std::string& sql);
  std::int64_t changed_rows() const { return sqlite3_changes64(handle_); }

  void make_format();   // in an empty one
  void check_format();  // fails when it isn't a database of record files that this program reads
  void add_files(const std::vector<FileDefinition>& files);  // those that it lacks
  // False when there is none of this name.
  bool find_file(std::string_view name, FileDefinition& definition);
  void drop_file(std::string_view name);

  // Transactions may be nested. Each is undone on its own; the outermost makes them last.
  void begin();
  void commit();
  void roll_back();
  bool is_in_transaction() const { return depth_ > 0; }
  // Outside a transaction. False when the work was broken off, since it was about to write.
  bool is_done_without_writing(const std::function<void()>& work);
  // While somebody wants it, reads outside a transaction join into one. A write, or whoever says false here, ends that
  // one, and the next read begins another.
  void want_joined_reads(bool wanted);
  void join_reads(bool now);
  bool keeps_others_from_writing() const { return !sqlite3_get_autocommit(handle_); }
  void prepare_for(bool writing);  // before each statement

  // A failure such as a full disk undoes everything: what follows must not be done on its own.
  bool lost_its_transaction() const { return depth_ > 0 && sqlite3_get_autocommit(handle_); }

  [[noreturn]] void fail(int sqlite_code);
  // Whoever took damage for a missing record mustn't get far: after it, nothing more is read or written.
  const std::optional<DatabaseFailure>& damage() const { return damage_; }

 private:
  void set_up(Kind kind);
  std::string objection_to_header() const;

  std::filesystem::path file_;
  sqlite3* handle_ = nullptr;
  std::unordered_map<std::string, Statement> statements_;
  int depth_ = 0;
  bool may_write_ = true;
  bool joined_reads_wanted_ = false;
  std::map<std::string, FileDefinition, std::less<>> known_files_;  // while nobody else can drop one
  bool is_checked_ = false;
  std::optional<DatabaseFailure> damage_;
};

// A record file's table, and the column of one of its keys.
std::string table_name(std::string_view file_name);
std::string key_column(std::size_t key_number);

}  // namespace quay
