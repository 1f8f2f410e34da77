#include "records/session_files.h"

#include <memory>
#include <stdexcept>
#include <vector>

#include "platform/errors/errors.h"
#include "platform/records/record_walk.h"
#include "platform/text/text.h"
#include "records/practice_files.h"

namespace quay {
namespace {

struct YearFiles {
  std::unique_ptr<RecordFile> current;
  std::unique_ptr<RecordFile> previous;
  RatesData rates;
};

struct SessionFiles {
  RecordFile* return_data = nullptr;
  std::vector<YearFiles> years;  // the last one is in use
  std::vector<Key> saved_keys;
};

SessionFiles& session() {
  static SessionFiles files;
  return files;
}

int line_of(const std::source_location& where) {
  return static_cast<int>(where.line());
}

// Reports a search that ended by a failure.
void check_end(const RecordFile& file, std::string_view routine, const std::source_location& where) {
  if (file.last_status() != status::Ok && !ends_search(file.last_status())) {
    BTError(&file, routine, line_of(where), where);
  }
}

std::unique_ptr<RecordFile> open_year_file(int tax_year, int error_number) {
  int open_status = status::Ok;
  auto file = open_record_file(practice_directory(), year_file_name(tax_year), &open_status);
  if (!file && open_status != status::NoFile) BTError(nullptr, "", error_number);
  return file;
}

}  // namespace

RecordFile& return_data() {
  if (!session().return_data) throw std::logic_error("return data is used outside a session");
  return *session().return_data;
}

bool return_data_is_open() {
  return session().return_data != nullptr;
}

void use_return_data(RecordFile* file) {
  session().return_data = file;
}

std::string create_return_data_file(const std::filesystem::path& directory, unsigned session_number,
                                    const std::source_location& where) {
  constexpr unsigned kNumbers = 10'000;
  std::string name = "ROTAyyyy.TTL";
  int made = status::Busy;
  for (unsigned tried = 0; tried < kNumbers && made == status::Busy; ++tried) {
    SetYearFileName(name, session_number + tried);
    made = create_scratch_file(directory, return_data_definition(name));
  }
  if (made == status::Ok) return name;
  BTError(nullptr, "create_return_data_file", line_of(where), where);
  return "";
}

void DeleteSessionFiles(const std::filesystem::path& directory, std::string_view name) {
  const int deleted = delete_record_file(directory, name);
  if (deleted == status::Ok || deleted == status::NoFile) return;
  exgen_error(3145, strprintf("Failure to delete %s (error code = %d)", std::string(name).c_str(), deleted));
}

bool read_return_record(Record& record, std::int32_t client, ReturnRecordType type, std::int32_t a, std::int32_t b,
                        std::int32_t c, const std::source_location& where) {
  RecordFile& file = return_data();
  file.key = {client, type, a, b, c};
  const bool found = file.read(op::Equal, &record) == status::Ok;
  check_end(file, "read_return_record", where);
  return found;
}

void write_return_record(const Record& record, std::int32_t client, ReturnRecordType type, std::int32_t a,
                         std::int32_t b, std::int32_t c, const std::source_location& where) {
  RecordFile& file = return_data();
  file.key = {client, type, a, b, c};
  if (insert_or_update(file, record) != status::Ok) BTError(&file, "write_return_record", line_of(where), where);
}

void walk_return_records(const Layout& layout, std::int32_t client, ReturnRecordType type,
                         const std::function<bool(const Key&, Record&)>& visit, const std::source_location& where) {
  Record record(layout);
  RecordWalk walk(&return_data(), {client, type}, 2, where);
  while (walk.next(record) && visit(walk.key(), record)) {
  }
}

void delete_run_records(std::int32_t client) {
  delete_return_records(client, kFirstRunRecord, kLastRunRecord);
}

void delete_return_records(std::int32_t client, ReturnRecordType first_type, ReturnRecordType last_type,
                           const std::function<bool(const Key&)>& chosen) {
  RecordFile& file = return_data();
  RecordWalk walk(&file, {client}, 1, {.from = Key{client, first_type}});
  while (walk.next() && walk.key()[1] <= last_type.number) {
    if (chosen(walk.key()) && file.erase() != status::Ok) BTError(&file, "delete_return_records", __LINE__);
  }
}

RecordFile* year_file() {
  return session().years.empty() ? nullptr : session().years.back().current.get();
}

RecordFile* previous_year_file() {
  return session().years.empty() ? nullptr : session().years.back().previous.get();
}

const RatesData& year_rates() {
  static const RatesData none;
  return session().years.empty() ? none : session().years.back().rates;
}

int OpenYearFile(int tax_year) {
  YearFiles& files = session().years.emplace_back();
  files.current = open_year_file(tax_year, 3079);
  files.previous = open_year_file(tax_year - 1, 3080);
  if (HasRates(tax_year)) files.rates = GetRates(tax_year);
  return files.current ? 1 : 0;
}

void CloseYearFile() {
  if (!session().years.empty()) session().years.pop_back();
}

bool getWELD(int operation, RecordFile* file, Record* record, const std::source_location& where) {
  if (!file) return false;
  const Key before = file->key;
  const bool found = file->read(operation, record) == status::Ok && file->key.starts_like(before, 2);
  check_end(*file, "getWELD", where);
  return found;
}

void PushPopWELD(int pop) {
  std::vector<Key>& keys = session().saved_keys;
  RecordFile* file = year_file();
  if (!pop) {
    keys.push_back(file ? file->key : Key());
  } else if (keys.empty()) {
    exgen_error(3082, "PushPopWELD: one too many POPs than PUSHes");
  } else {
    if (file) file->key = keys.back();
    keys.pop_back();
  }
}

}  // namespace quay
