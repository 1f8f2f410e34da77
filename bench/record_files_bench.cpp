// The record files beside the same work done with SQLite's own statements, on a practice file and on return data.

#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <cstdlib>
#include <cstring>
#include <optional>
#include <string>
#include <vector>

#include "records/practice_files.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

constexpr int kStored = 20'000, kPerClient = 100;
constexpr const char* kReturnDataName = "ROTA0002.ttl";

enum class Place { Practice, ReturnData };

const Layout& layout() {
  return fac_layout_45000_760();
}

Record sample() {
  Record record(layout());
  for (std::size_t i = 0; i < layout().fields().size(); i += 2) {
    record.set_money(layout().fields()[i].id, 1000.01 * static_cast<double>(i + 1));
  }
  return record;
}

// SQLite leaves a page alone when nothing in it changes.
void change(Record& record) {
  record.add(layout().fields().front().id, 1.0);
}

void must(bool done) {
  if (!done) std::abort();
}

class RecordFiles {
 public:
  explicit RecordFiles(Place place) {
    std::string name = "KELP2010.ttl";
    if (place == Place::ReturnData) {
      name = kReturnDataName;
      must(create_scratch_file(practice_.directory(), return_data_definition(name)) == status::Ok);
    }
    file_ = practice_.open(name);
  }

  void begin() { step_.emplace(practice_.directory()); }
  void commit() {
    must(step_->commit() == status::Ok);
    step_.reset();
  }
  void insert(int number) {
    set_key(number);
    must(file_->insert(record_) == status::Ok);
  }
  void read(int number) {
    set_key(number);
    must(file_->read(op::Equal, &record_) == status::Ok);
  }
  void start() { set_key(0); }
  void next() { must(file_->read(op::Greater, &record_) == status::Ok); }
  void update() {
    change(record_);
    must(file_->update(record_) == status::Ok);
  }
  void erase() { must(file_->erase() == status::Ok); }

 private:
  void set_key(int number) { file_->key = {number / kPerClient, 1, number % kPerClient}; }

  Practice practice_;
  std::unique_ptr<RecordFile> file_;
  std::optional<Transaction> step_;
  Record record_ = sample();
};

// One table with the same kind of key, and the record's bytes as they stand in memory.
class BareStatements {
 public:
  explicit BareStatements(Place place) {
    must(sqlite3_open((directory_ / "bare.db").c_str(), &database_) == SQLITE_OK);
    if (place == Place::Practice) {
      run("PRAGMA synchronous = EXTRA");
    } else {
      run("PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = MEMORY; PRAGMA synchronous = OFF");
    }
    run("CREATE TABLE records(id INTEGER PRIMARY KEY, key BLOB NOT NULL UNIQUE, data BLOB)");
    insert_ = prepare("INSERT INTO records(key, data) VALUES(?1, ?2)");
    read_ = prepare("SELECT id, key, data FROM records WHERE key = ?1");
    next_ = prepare("SELECT id, key, data FROM records WHERE key > ?1 ORDER BY key LIMIT 1");
    update_ = prepare("UPDATE records SET data = ?2 WHERE id = ?1");
    erase_ = prepare("DELETE FROM records WHERE id = ?1");
  }
  ~BareStatements() {
    for (sqlite3_stmt* statement : {insert_, read_, next_, update_, erase_}) sqlite3_finalize(statement);
    sqlite3_close(database_);
  }

  void begin() { run("BEGIN"); }
  void commit() { run("COMMIT"); }
  void insert(int number) {
    set_key(number);
    bind_key(insert_);
    bind_data(insert_);
    finish(insert_);
  }
  void read(int number) {
    set_key(number);
    find(read_);
  }
  void start() { set_key(0); }
  void next() { find(next_); }
  void update() {
    change(record_);
    sqlite3_bind_int64(update_, 1, id_);
    bind_data(update_);
    finish(update_);
  }
  void erase() {
    sqlite3_bind_int64(erase_, 1, id_);
    finish(erase_);
  }

 private:
  void run(const char* sql) { must(sqlite3_exec(database_, sql, nullptr, nullptr, nullptr) == SQLITE_OK); }
  sqlite3_stmt* prepare(const char* sql) {
    sqlite3_stmt* statement = nullptr;
    must(sqlite3_prepare_v3(database_, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr) == SQLITE_OK);
    return statement;
  }
  void set_key(int number) {
    const std::uint32_t words[] = {static_cast<std::uint32_t>(number / kPerClient), 1,
                                   static_cast<std::uint32_t>(number % kPerClient), 0, 0};
    for (std::size_t i = 0; i < 5; ++i) {
      const std::uint32_t sorted = __builtin_bswap32(words[i]);
      std::memcpy(key_ + 4 * i, &sorted, 4);
    }
  }
  void bind_key(sqlite3_stmt* statement) { sqlite3_bind_blob(statement, 1, key_, sizeof key_, SQLITE_STATIC); }
  void bind_data(sqlite3_stmt* statement) {
    sqlite3_bind_blob(statement, 2, record_.bytes(), static_cast<int>(layout().length()), SQLITE_STATIC);
  }
  static void finish(sqlite3_stmt* statement) {
    must(sqlite3_step(statement) == SQLITE_DONE);
    sqlite3_reset(statement);
  }
  void find(sqlite3_stmt* statement) {
    bind_key(statement);
    must(sqlite3_step(statement) == SQLITE_ROW);
    id_ = sqlite3_column_int64(statement, 0);
    const void* key = sqlite3_column_blob(statement, 1);
    const void* data = sqlite3_column_blob(statement, 2);
    unsigned char found[sizeof key_];
    std::memcpy(found, key, sizeof found);
    std::memcpy(record_.bytes(), data, layout().length());
    sqlite3_reset(statement);
    std::memcpy(key_, found, sizeof found);
  }

  TemporaryDirectory directory_;
  sqlite3* database_ = nullptr;
  sqlite3_stmt *insert_, *read_, *next_, *update_, *erase_;
  unsigned char key_[20];
  std::int64_t id_ = 0;
  Record record_ = sample();
};

// Numbers from 1 to kStored, scattered.
int scattered(int turn) {
  return 1 + static_cast<int>(turn * 7919LL % kStored);
}

template <typename Store>
void fill(Store& store) {
  store.begin();
  for (int number = 1; number <= kStored; ++number) store.insert(number);
  store.commit();
}

template <typename Store, Place place>
void insert(benchmark::State& state) {
  Store store(place);
  fill(store);
  int number = kStored;
  for (auto _ : state) store.insert(++number);
}

template <typename Store, Place place>
void read_by_key(benchmark::State& state) {
  Store store(place);
  fill(store);
  int turn = 0;
  for (auto _ : state) store.read(scattered(++turn));
}

template <typename Store, Place place>
void walk(benchmark::State& state) {
  Store store(place);
  fill(store);
  int left = 0;
  for (auto _ : state) {
    if (left-- == 0) {
      store.start();
      left = kStored - 1;
    }
    store.next();
  }
}

template <typename Store, Place place>
void read_and_update(benchmark::State& state) {
  Store store(place);
  fill(store);
  int turn = 0;
  for (auto _ : state) {
    store.read(scattered(++turn));
    store.update();
  }
}

template <typename Store, Place place>
void read_and_delete(benchmark::State& state) {
  Store store(place);
  fill(store);
  int turn = 0;
  for (auto _ : state) {
    store.read(scattered(++turn));
    store.erase();
  }
}

#define BESIDE_BARE_STATEMENTS(work, place, times)                  \
  BENCHMARK(work<BareStatements, Place::place>)->Iterations(times); \
  BENCHMARK(work<RecordFiles, Place::place>)->Iterations(times)

BESIDE_BARE_STATEMENTS(insert, Practice, 5'000);
BESIDE_BARE_STATEMENTS(read_by_key, Practice, 100'000);
BESIDE_BARE_STATEMENTS(walk, Practice, 100'000);
BESIDE_BARE_STATEMENTS(read_and_update, Practice, 5'000);
BESIDE_BARE_STATEMENTS(read_and_delete, Practice, 5'000);
BESIDE_BARE_STATEMENTS(insert, ReturnData, 15'000);
BESIDE_BARE_STATEMENTS(read_by_key, ReturnData, 100'000);
BESIDE_BARE_STATEMENTS(walk, ReturnData, 100'000);
BESIDE_BARE_STATEMENTS(read_and_update, ReturnData, 15'000);
BESIDE_BARE_STATEMENTS(read_and_delete, ReturnData, 15'000);

}  // namespace
}  // namespace quay
