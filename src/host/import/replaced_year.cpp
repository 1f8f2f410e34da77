#include "host/import/replaced_year.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "host/entries/account_facts.h"
#include "host/entries/couples_year.h"
#include "host/entries/entry_records.h"
#include "host/words/word_table.h"
#include "platform/records/record_file.h"
#include "records/file_names.h"
#include "records/practice_files.h"
#include "store/data_access.h"

namespace quay {
namespace {

using PersonalTax::Data::DataException;

// What was told replaces itself, once it has been held against what is told now.
constexpr std::array<std::string_view, 5> kKept = {"ReturnDatesData", "PostedYearData", "MCATransferData",
                                                   "ToldYearData", "BusinessDetailsData"};

// Deletes the records whose key lies from `first` to before `end`.
void erase_all(RecordFile& file, const Key& first, const Key& end) {
  const auto is_within = [&] {
    for (std::size_t part = 0; part < Key::kMostParts; ++part) {
      if (file.key.number(part) != end.number(part)) return file.key.number(part) < end.number(part);
    }
    return false;
  };
  while (true) {
    file.key = first;
    const int read = file.read(op::GreaterOrEqual + op::KeyOnly);
    if (ends_search(read) || (read == status::Ok && !is_within())) return;
    const int done = read == status::Ok ? file.erase() : read;
    if (done != status::Ok) throw DataException(file.name() + " can't be changed", op::Delete, done);
  }
}

std::unique_ptr<RecordFile> open(const std::string& name) {
  int open_status = status::Ok;
  auto file = open_record_file(practice_directory(), name, &open_status);
  if (!file && open_status != status::NoFile) throw DataException(name + " can't be opened", 0, open_status);
  return file;
}

// Their keys name the tax year, or the source to which they belong.
void remove_listed_records(std::int32_t client, int tax_year) {
  const auto file = open(file_name::kBusinessRecords);
  for (const ListedRecord& listed : word_table().listed_records) {
    const int type = listed.key.at(0).get<int>();
    if (listed.key.at(1) == "year") {
      erase_all(*file, {client, type, tax_year}, {client, type, tax_year + 1});
    } else {
      erase_all(*file, {client, type, tax_year * kNumbersOfYear}, {client, type, (tax_year + 1) * kNumbersOfYear});
    }
  }
}

}  // namespace

void remove_year(const PMCO_INT_REF& client, int tax_year) {
  if (const auto year = open(year_file_name(tax_year))) erase_all(*year, {client.id}, {client.id + 1});
  remove_listed_records(client.id, tax_year);
  remove_payments_claim(client, tax_year);
  withdraw_couples_year(client, tax_year);
  for (const auto* record_class : PersonalTax::Data::RecordClass::all()) {
    if (std::ranges::find(kKept, record_class->name()) != kKept.end()) continue;
    for (const auto& key : find_records(*record_class, client, tax_year)) delete_record(*record_class, key);
  }
}

}  // namespace quay
