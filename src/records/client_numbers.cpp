#include "records/client_numbers.h"

#include <memory>
#include <string>

#include "platform/records/record_walk.h"
#include "platform/text/text.h"
#include "records/file_names.h"
#include "records/practice_files.h"

namespace quay {
namespace {

constexpr std::size_t kHeldNumberLength = 14, kHeldNumber = 0, kHeldNumberWidth = 10, kHolder = 10;

std::unique_ptr<RecordFile> open() {
  int open_status = status::Ok;
  auto file = open_record_file(practice_directory(), file_name::kClientNumbers, &open_status);
  if (!file) BTError(nullptr, file_name::kClientNumbers, open_status);
  return file;
}

// However it is written.
std::string plain_number(std::string_view number) {
  return upper_case(StripSpacesAndHyphens(number)).substr(0, kHeldNumberWidth);
}

int erase_number(RecordFile& file, const std::string& number, std::int32_t client_id) {
  file.key = {number, client_id};
  const int found = file.read(op::Equal + op::KeyOnly);
  return found == status::Ok ? file.erase() : ends_search(found) ? status::Ok : found;
}

int insert_number(RecordFile& file, const std::string& number, std::int32_t client_id) {
  file.key = {number, client_id};
  const int found = file.read(op::Equal + op::KeyOnly);
  if (!ends_search(found)) return found;
  RawRecord record(kHeldNumberLength);
  record.put_text(kHeldNumber, kHeldNumberWidth, number);
  record.put_long(kHolder, client_id);
  return file.insert_raw(record);
}

}  // namespace

std::optional<std::int32_t> find_other_client(std::string_view number, std::int32_t client_id,
                                              const std::function<bool(std::int32_t)>& counts) {
  const std::string wanted = plain_number(number);
  if (wanted.empty()) return std::nullopt;
  const auto file = open();
  RecordWalk walk(file.get(), {wanted}, 1);
  while (walk.next()) {
    const std::int32_t other = walk.key()[1];
    if (other != client_id && counts(other)) return other;
  }
  return std::nullopt;
}

int replace_client_numbers(std::int32_t client_id, const ClientDetails& before, const ClientDetails& now) {
  const auto file = open();
  if (!file) return status::Failed;
  for (const auto number : {&ClientDetails::tax_reference, &ClientDetails::ni_number}) {
    const std::string old_number = plain_number(before.*number), new_number = plain_number(now.*number);
    int written = status::Ok;
    if (!old_number.empty() && old_number != new_number) written = erase_number(*file, old_number, client_id);
    if (written == status::Ok && !new_number.empty()) written = insert_number(*file, new_number, client_id);
    if (written != status::Ok) return written;
  }
  return status::Ok;
}

}  // namespace quay
