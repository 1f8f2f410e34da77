#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <source_location>
#include <string>
#include <string_view>

#include "platform/records/record_file.h"
#include "records/record_types.h"
#include "rules/rates.h"

namespace quay {

// The files that a client's year is worked on with: the session's return-data file, and the client data year files of
// the current tax year and the one before.

// The return-data file: key {client, record type, a, b, c}. Throws std::logic_error outside a session.
RecordFile& return_data();
bool return_data_is_open();
void use_return_data(RecordFile* file);  // by whoever owns it; null when it is closed

// Makes a session's return-data file and answers its name, such as ROTA2345.ttl for session 12345. When this process
// has a file of that name, it takes the next free number. Empty when it can't be made, which is reported.
std::string create_return_data_file(const std::filesystem::path& directory, unsigned session_number,
                                    const std::source_location& where = std::source_location::current());
void DeleteSessionFiles(const std::filesystem::path& directory, std::string_view name);  // close it first

// The next three leave the key of their record in return_data().key, and make it the current record.

// Reads the record with exactly this key. False when there is none; other failures are reported and answer false.
bool read_return_record(Record& record, std::int32_t client, ReturnRecordType type, std::int32_t a = 0,
                        std::int32_t b = 0, std::int32_t c = 0,
                        const std::source_location& where = std::source_location::current());
// Inserts it, or updates these fields of the one that is there.
void write_return_record(const Record& record, std::int32_t client, ReturnRecordType type, std::int32_t a = 0,
                         std::int32_t b = 0, std::int32_t c = 0,
                         const std::source_location& where = std::source_location::current());
// Calls `visit` with each record of the type in key order until it answers false. Reads inside `visit` don't disturb
// it.
void walk_return_records(const Layout& layout, std::int32_t client, ReturnRecordType type,
                         const std::function<bool(const Key&, Record&)>& visit,
                         const std::source_location& where = std::source_location::current());
// Deletes the client's records of types 1 to 129, those of one computation run.
void delete_run_records(std::int32_t client);
// Deletes the client's records of these types whose key is `chosen`.
void delete_return_records(
    std::int32_t client, ReturnRecordType first_type, ReturnRecordType last_type,
    const std::function<bool(const Key&)>& chosen = [](const Key&) { return true; });

// The client data year files: key {client, record type, a, b}. A year that was never set up has no file: null.
RecordFile* year_file();
RecordFile* previous_year_file();
const RatesData& year_rates();  // the open year's; all zero for a year without rates

// Opens the files of a year and of the one before, and takes a copy of the year's rates. 1 when the year has a file.
// Each call, whatever it answers, is matched by one of CloseYearFile, which brings back what was open before.
int OpenYearFile(int tax_year);
void CloseYearFile();

class OpenYear {
 public:
  explicit OpenYear(int tax_year) : has_file_(OpenYearFile(tax_year) != 0) {}
  ~OpenYear() { CloseYearFile(); }
  OpenYear(const OpenYear&) = delete;
  OpenYear& operator=(const OpenYear&) = delete;
  bool has_file() const { return has_file_; }

 private:
  bool has_file_;
};

// One read from a year file. True when it succeeded and found the same client and record type as the key asked for.
bool getWELD(int operation, RecordFile* file, Record* record,
             const std::source_location& where = std::source_location::current());

// Saves (0) or puts back the key of the current year's file around a nested search.
void PushPopWELD(int pop);

}  // namespace quay
