#include "records/client_years.h"

#include <memory>
#include <stdexcept>

#include "platform/records/record_file.h"
#include "platform/records/record_walk.h"
#include "records/clients.h"
#include "records/file_names.h"
#include "records/practice_files.h"

namespace quay {
namespace {

constexpr std::size_t kYearLength = 10, kClient = 0, kTaxYear = 4, kMark = 8;
constexpr std::int16_t kInHand = 2;

[[noreturn]] void fail(const char* file, int record_status) {
  throw std::runtime_error(std::string(file) + " can't be read: " + failure_reason(record_status));
}

std::unique_ptr<RecordFile> open(const char* name) {
  int open_status = status::Ok;
  auto file = open_record_file(practice_directory(), name, &open_status);
  if (!file) fail(name, open_status);
  return file;
}

// Without all of them the answer would be wrong, so a failure throws.
std::vector<RawRecord> read_all(const char* name, const Key& under, std::size_t parts) {
  const auto file = open(name);
  std::vector<RawRecord> records;
  RecordWalk walk(file.get(), under, parts, {.reports_failure = false});
  for (RawRecord record; walk.next(record);) records.push_back(record);
  if (walk.failure() != status::Ok) fail(name, walk.failure());
  return records;
}

}  // namespace

std::vector<ClientOfPractice> clients_of_practice() {
  constexpr std::size_t kReferenceWidth = 11, kKind = 11, kId = 12, kFlags = 20;
  constexpr std::int32_t kInUse = 0x02;
  std::vector<ClientOfPractice> clients;
  for (const RawRecord& entry : read_all(file_name::kIndex, {}, 0)) {
    if (entry.byte(kKind) != PMCO_INT_REF::kClient || !(entry.long_at(kFlags) & kInUse)) continue;
    clients.push_back({entry.text_at(0, kReferenceWidth), entry.long_at(kId)});
  }
  return clients;
}

std::vector<int> years_of_client(std::int32_t client_id) {
  std::vector<int> years;
  for (const RawRecord& year : read_all(file_name::kBatchClients, {client_id}, 1))
    years.push_back(year.long_at(kTaxYear));
  return years;
}

int note_client_year(std::int32_t client_id, int tax_year) {
  RawRecord year(kYearLength);
  year.put_long(kClient, client_id);
  year.put_long(kTaxYear, tax_year);
  year.put_short(kMark, kInHand);
  const int inserted = open(file_name::kBatchClients)->insert_raw(year);
  return inserted == status::Duplicate ? status::Ok : inserted;
}

}  // namespace quay
