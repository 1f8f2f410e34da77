#include "platform/records/record_file.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <random>
#include <stdexcept>

#include "platform/errors/errors.h"
#include "platform/records/open_databases.h"
#include "platform/records/stored_fields.h"
#include "platform/records/stored_key.h"
#include "platform/text/text.h"

namespace quay {
namespace {

struct Search {
  int operation;
  const char* comparison;
  const char* order;
  int missing;  // the status when there is no such record
};
constexpr std::array<Search, 5> kSearches = {{{op::Equal, "=", "", status::NotFound},
                                              {op::Greater, ">", "", status::EndOfFile},
                                              {op::GreaterOrEqual, ">=", "", status::EndOfFile},
                                              {op::Less, "<", " DESC", status::EndOfFile},
                                              {op::LessOrEqual, "<=", " DESC", status::EndOfFile}}};

std::size_t search_number(int operation) {
  const auto found = std::find_if(kSearches.begin(), kSearches.end(),
                                  [&](const Search& search) { return search.operation == operation % op::KeyOnly; });
  if (found == kSearches.end()) throw std::logic_error("operation " + std::to_string(operation) + " is no read");
  return static_cast<std::size_t>(found - kSearches.begin());
}

// Every version of a record has a number of its own, over all processes.
std::int64_t new_revision() {
  static std::mt19937_64 numbers(std::random_device{}());
  return static_cast<std::int64_t>(numbers());
}

std::string_view as_text(std::span<const std::uint8_t> bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Fields of typed records that hold a part of their key, byte for byte.
struct Mirror {
  std::int32_t field;
  std::size_t offset_in_field;
  std::size_t offset_in_key;
  std::size_t width;
};

std::vector<Mirror> mirrors_of(const KeySegments& segments) {
  std::vector<Mirror> mirrors;
  for (const KeySegment& segment : segments) {
    if (!segment.field) continue;
    const auto first = std::find_if(segments.begin(), segments.end(),
                                    [&](const KeySegment& other) { return other.field == segment.field; });
    mirrors.push_back({segment.field, std::size_t(segment.offset - first->offset), segment.offset, segment.width});
  }
  return mirrors;
}

class TableFile final : public RecordFile {
 public:
  TableFile(std::shared_ptr<Database> database, FileDefinition definition)
      : database_(std::move(database)),
        definition_(std::move(definition)),
        table_(table_name(definition_.name)),
        searches_(definition_.keys.size()) {
    if (definition_.typed) mirrors_ = mirrors_of(definition_.keys.at(0));
  }

  int read(int operation, Record* record, int key_number) override {
    if (record) must_have_fields();
    return attempt([&] {
      const int found = find(operation, key_number);
      if (found == status::Ok && record && operation < op::KeyOnly) load(*record);
      return found;
    });
  }

  int read_raw(int operation, RawRecord& record, int key_number) override {
    return attempt([&] {
      const int found = find(operation, key_number);
      if (found == status::Ok && operation < op::KeyOnly) load_raw(record);
      return found;
    });
  }

  int insert(const Record& record) override {
    must_have_fields();
    return attempt([&] { return add(area_with_fields(key, record), stored_fields(record)); });
  }

  int insert_raw(const RawRecord& record) override {
    return attempt([&] { return add(record.bytes(), stored_raw(record)); });
  }

  int update(const Record& record) override {
    must_have_fields();
    return change([&] {
      do {
        const std::string merged = merge_fields(current_->data, record);
        if (mirrors_.empty() ? replace(merged) : replace(merged, area_with_fields(current_key(), record))) {
          return status::Ok;
        }
      } while (read_again());
      return status::Changed;
    });
  }

  int update_raw(const RawRecord& record) override {
    return change([&] { return replace(stored_raw(record), record.bytes()) ? status::Ok : status::Changed; });
  }

  int erase() override {
    return change([&] {
      const Current erased = *std::exchange(current_, std::nullopt);
      if (!erase_) erase_ = &database_->statement("DELETE FROM " + table_ + " WHERE id = ? AND revision = ?");
      Query(*erase_, erased.id, erased.revision).run();
      return database_->changed_rows() == 1 ? status::Ok : status::Changed;
    });
  }

  int last_status() const override { return last_status_; }
  const std::string& name() const override { return definition_.name; }

 private:
  struct Current {
    std::int64_t id = 0;
    std::int64_t revision = 0;
    std::string key;  // key 0 as stored
    std::string data;
  };
  using Bytes = std::vector<std::uint8_t>;

  template <typename Operation>
  int attempt(Operation operation) {
    last_status_ = status_of_attempt(operation);
    return last_status_;
  }

  template <typename Operation>
  int change(Operation operation) {
    return attempt([&] { return current_ ? operation() : status::NoCurrentRecord; });
  }

  void must_have_fields() const {
    if (!definition_.typed) throw std::logic_error(name() + " keeps plain bytes");
  }

  int find(int operation, int key_number) {
    const std::size_t search = search_number(operation);
    const KeySegments& segments = definition_.keys.at(static_cast<std::size_t>(key_number));
    const std::string wanted = stored_key(segments, key);
    std::optional<Current> before = std::exchange(current_, std::nullopt);
    Query found(finder(search, static_cast<std::size_t>(key_number)), wanted);
    if (!found.next()) return kSearches[search].missing;
    current_ = before ? std::move(before) : Current();
    take_current(found);
    key = key_from_stored(segments, found.bytes(4));
    return status::Ok;
  }

  void take_current(const Query& found) {
    current_->id = found.number(0);
    current_->revision = found.number(1);
    current_->key = found.bytes(2);
    current_->data = found.bytes(3);
  }

  // False when the record that was read is no longer there.
  bool read_again() {
    if (!reread_) reread_ = &database_->statement("SELECT id, revision, k0, data FROM " + table_ + " WHERE id = ?");
    Query found(*reread_, current_->id);
    if (!found.next() || found.bytes(2) != current_->key) return false;
    take_current(found);
    return true;
  }

  Statement& finder(std::size_t search, std::size_t key_number) {
    Statement*& found = searches_[key_number][search];
    if (!found) {
      const std::string column = key_column(key_number);
      found = &database_->statement("SELECT id, revision, k0, data, " + column + " FROM " + table_ + " WHERE " +
                                    column + " " + kSearches[search].comparison + " ? ORDER BY " + column +
                                    kSearches[search].order + " LIMIT 1");
    }
    return *found;
  }

  Key current_key() const { return key_from_stored(definition_.keys[0], current_->key); }

  // Calls `visit` with the bytes of each mirror that the record has. The practice's own word on its keys isn't trusted.
  template <typename AnyRecord, typename Visit>
  void for_each_mirror(AnyRecord& record, Visit visit) const {
    for (const Mirror& mirror : mirrors_) {
      for (std::size_t area = 0; area < record.area_count(); ++area) {
        const Field* field = record.layout(area).find(mirror.field);
        if (!field) continue;
        if (mirror.offset_in_field > field->width || mirror.width > field->width - mirror.offset_in_field) {
          throw DatabaseFailure{status::Damaged,
                                database_->file().string() + ": the keys of " + name() + " are damaged"};
        }
        visit(mirror, record.bytes(area) + field->offset + mirror.offset_in_field);
      }
    }
  }

  void load(Record& record) const {
    if (!load_fields(current_->data, record)) {
      throw DatabaseFailure{status::Damaged, database_->file().string() + ": a record of " + name() + " is damaged"};
    }
    if (mirrors_.empty()) return;
    const Bytes area = key_area(definition_.keys[0], current_key());
    for_each_mirror(record, [&](const Mirror& mirror, std::uint8_t* field) {
      std::memcpy(field, area.data() + mirror.offset_in_key, mirror.width);
    });
  }

  void load_raw(RawRecord& record) const {
    std::string_view data = current_->data;
    Bytes& bytes = record.bytes();
    bytes.clear();
    if (definition_.typed) {
      bytes = key_area(definition_.keys[0], current_key());
      data = plain_bytes(data);
    }
    bytes.insert(bytes.end(), data.begin(), data.end());
  }

  std::string stored_raw(const RawRecord& record) const {
    const std::string_view bytes = as_text(record.bytes());
    if (definition_.typed) return stored_plain_bytes(bytes.substr(key_area_length(definition_.keys[0])));
    if (definition_.record_length && bytes.size() != definition_.record_length) {
      throw std::logic_error("a record of " + name() + " has " + std::to_string(definition_.record_length) + " bytes");
    }
    return std::string(bytes);
  }

  // The key as it stands in a record. Where the record's fields hold the key and are filled, they count.
  Bytes area_with_fields(const Key& without_fields, const Record& record) const {
    const Bytes area = key_area(definition_.keys[0], without_fields);
    Bytes from_fields = area;
    bool filled = false;
    for_each_mirror(record, [&](const Mirror& mirror, const std::uint8_t* field) {
      std::memcpy(from_fields.data() + mirror.offset_in_key, field, mirror.width);
      filled = filled || std::any_of(field, field + mirror.width, [](std::uint8_t byte) { return byte != 0; });
    });
    return filled ? from_fields : area;
  }

  std::vector<std::string> stored_keys(const Bytes& area) const {
    std::vector<std::string> keys;
    for (const KeySegments& segments : definition_.keys) {
      if (!segments.empty()) keys.push_back(stored_key(segments, area));
    }
    return keys;
  }

  std::string key_columns(const char* before, const char* after) const {
    std::string columns;
    for (std::size_t number = 0; number < definition_.keys.size(); ++number) {
      if (!definition_.keys[number].empty()) columns += before + key_column(number) + after;
    }
    return columns;
  }

  int add(const Bytes& area, std::string_view data) {
    const std::vector<std::string> keys = stored_keys(area);
    const std::int64_t revision = new_revision();
    if (!insert_) {
      std::string values;
      for (std::size_t i = 0; i < keys.size(); ++i) values += ", ?";
      insert_ = &database_->statement("INSERT INTO " + table_ + "(revision, data" + key_columns(", ", "") +
                                      ") VALUES(?, ?" + values + ")");
    }
    Query insertion(*insert_, revision, data);
    for (const std::string& stored : keys) insertion.bind(stored);
    insertion.run();
    current_ = Current{sqlite3_last_insert_rowid(database_->handle()), revision, keys[0], std::string(data)};
    key = current_key();
    return status::Ok;
  }

  // Writes the current record anew. False when it isn't as it was read.
  bool replace(const std::string& data) {
    if (!update_) {
      update_ = &database_->statement("UPDATE " + table_ + " SET revision = ?, data = ? WHERE id = ? AND revision = ?");
    }
    return replace(*update_, data, {});
  }
  bool replace(const std::string& data, const Bytes& area) {
    if (!update_with_keys_) {
      update_with_keys_ = &database_->statement("UPDATE " + table_ + " SET revision = ?, data = ?" +
                                                key_columns(", ", " = ?") + " WHERE id = ? AND revision = ?");
    }
    return replace(*update_with_keys_, data, stored_keys(area));
  }
  bool replace(Statement& statement, const std::string& data, const std::vector<std::string>& keys) {
    const std::int64_t revision = new_revision();
    Query change(statement, revision, data);
    for (const std::string& stored : keys) change.bind(stored);
    change.bind(current_->id);
    change.bind(current_->revision);
    change.run();
    if (database_->changed_rows() == 0) return false;
    current_->revision = revision;
    current_->data = data;
    if (!keys.empty()) current_->key = keys[0];
    return true;
  }

  std::shared_ptr<Database> database_;
  FileDefinition definition_;
  std::string table_;
  std::vector<Mirror> mirrors_;
  std::optional<Current> current_;
  int last_status_ = status::Ok;

  // Prepared at their first use, and kept by the database.
  std::vector<std::array<Statement*, kSearches.size()>> searches_;
  Statement *insert_ = nullptr, *update_ = nullptr, *update_with_keys_ = nullptr, *erase_ = nullptr, *reread_ = nullptr;
};

std::shared_ptr<Database> find_database(const std::filesystem::path& directory, std::string_view name,
                                        FileDefinition& definition) {
  auto database = find_scratch(directory, name);
  if (!database) database = open_practice(directory);
  if (!database->find_file(name, definition)) {
    throw DatabaseFailure{status::NoFile, database->file().string() + " has no " + std::string(name)};
  }
  return database;
}

const char* words_for(int record_status) {
  switch (record_status) {
    case status::NotFound:
      return "no such record";
    case status::Duplicate:
      return "there is a record with this key already";
    case status::EndOfFile:
      return "no further record";
    case status::NoCurrentRecord:
      return "no record was read before";
    case status::Changed:
      return "another user changed or deleted the record";
    default:
      return "the operation failed";
  }
}

}  // namespace

int insert_or_update(RecordFile& file, const Record& record) {
  const int inserted = file.insert(record);
  if (inserted != status::Duplicate) return inserted;
  const int found = file.read(op::Equal);
  return found == status::Ok ? file.update(record) : found;
}

std::unique_ptr<RecordFile> open_record_file(const std::filesystem::path& directory, std::string_view name,
                                             int* open_status) {
  std::unique_ptr<RecordFile> file;
  const int result = status_of_attempt([&] {
    FileDefinition definition;
    auto database = find_database(directory, name, definition);
    file = std::make_unique<TableFile>(std::move(database), std::move(definition));
    return status::Ok;
  });
  if (open_status) *open_status = result;
  return file;
}

int create_scratch_file(const std::filesystem::path& directory, const FileDefinition& definition) {
  return status_of_attempt([&] {
    make_scratch(directory, definition.name)->add_files({definition});
    return status::Ok;
  });
}

bool record_file_exists(const std::filesystem::path& directory, std::string_view name) {
  return status_of_attempt([&] {
           FileDefinition definition;
           find_database(directory, name, definition);
           return status::Ok;
         }) == status::Ok;
}

int delete_record_file(const std::filesystem::path& directory, std::string_view name) {
  return status_of_attempt([&] {
    FileDefinition definition;
    const auto database = find_database(directory, name, definition);
    if (find_scratch(directory, name)) {
      remove_scratch(database);
    } else {
      database->drop_file(name);
    }
    return status::Ok;
  });
}

int create_practice(const std::filesystem::path& directory, const std::vector<FileDefinition>& files) {
  return status_of_attempt([&] {
    make_or_complete_practice(directory, files);
    return status::Ok;
  });
}

Transaction::Transaction(const std::filesystem::path& directory) {
  begin_status_ = status_of_attempt([&] {
    const auto database = open_practice(directory);
    database->begin();
    database_ = database;
    return status::Ok;
  });
}

Transaction::~Transaction() {
  if (database_) database_->roll_back();
}

int Transaction::commit() {
  if (!database_) return begin_status_;
  return status_of_attempt([&] {
    database_->commit();
    database_.reset();
    return status::Ok;
  });
}

int do_as_one_step(const std::filesystem::path& directory, const std::function<void()>& change,
                   const std::function<void()>& check) {
  std::shared_ptr<Database> practice;
  const int opened = status_of_attempt([&] {
    practice = open_practice(directory);
    return status::Ok;
  });
  if (opened != status::Ok) return opened;
  const bool is_part_of_another = practice->is_in_transaction();
  if (!is_part_of_another && practice->is_done_without_writing(change)) return status::Ok;
  Transaction step(directory);
  if (step.begin_status() != status::Ok) return step.begin_status();
  if (check && !is_part_of_another) check();
  change();
  return step.commit();
}

std::int32_t next_sequence_number(const std::filesystem::path& directory, int sequence) {
  std::int32_t number = 0;
  const int result = status_of_attempt([&] {
    const auto database = open_practice(directory);
    Query next(database->statement("INSERT INTO counters VALUES(?, 1) "
                                   "ON CONFLICT(number) DO UPDATE SET value = value + 1 RETURNING value"),
               std::int64_t{sequence});
    if (next.next()) number = static_cast<std::int32_t>(next.number(0));
    next.run();
    return status::Ok;
  });
  return result == status::Ok ? number : 0;
}

std::string failure_reason(int failed_status) {
  const DatabaseFailure& failure = last_failure();
  const bool is_known = failed_status == failure.status || failed_status == status::Failed;
  return is_known && !failure.reason.empty() ? failure.reason : words_for(failed_status);
}

void BTError(const RecordFile* file, std::string_view routine, int number, const std::source_location& where) {
  const int failed = file ? file->last_status() : last_failure().status;
  std::string text = (file ? file->name() + ": " : "") + failure_reason(failed);
  text += strprintf(" (status %d", failed);
  if (!routine.empty()) text.append(", ").append(routine);
  exgen_error(number, text + ")", 0, where);
}

}  // namespace quay
