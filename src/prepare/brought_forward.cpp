#include "prepare/brought_forward.h"

#include <cmath>
#include <utility>

#include "engine/client/one_state.h"
#include "platform/records/record_walk.h"
#include "records/layouts.h"
#include "records/practice_files.h"

namespace quay {
namespace {

// Null for a year that has no file.
std::unique_ptr<RecordFile> open_year(int tax_year) {
  int open_status = status::Ok;
  auto file = open_record_file(practice_directory(), year_file_name(tax_year), &open_status);
  if (!file && open_status != status::NoFile) BTError(nullptr, "amounts brought forward", open_status);
  return file;
}

std::vector<EnteredInstead>& entered_instead() {
  static std::vector<EnteredInstead> amounts;
  return amounts;
}

void compare(double entered, double left, const std::string& word, const std::string& advice, bool is_0_meant) {
  constexpr double kRounding = 1;  // of whoever enters whole pounds
  if (word.empty() || (is_zero(entered) && is_0_meant) || std::abs(entered - left) < kRounding) return;
  entered_instead().push_back({word, advice, entered, left});
}

}  // namespace

bool is_entered(const mm_buffer& amount) {
  return IsMegaSet(amount) && !(amount.flags & mm_buffer::kComputed);
}

std::vector<EnteredInstead> take_amounts_entered_instead() {
  return std::exchange(entered_instead(), {});
}

bool bring_forward(mm_buffer& brought_forward, const mm_buffer& left, const std::string& word,
                   const std::string& advice, bool is_0_meant) {
  if (is_entered(brought_forward)) compare(brought_forward.amount, left.amount, word, advice, is_0_meant);
  if (is_entered(brought_forward) || is_equal(brought_forward, left)) return false;
  brought_forward = is_zero(left) ? mm_buffer() : mm_buffer(left.amount, 0, mm_buffer::kComputed);
  return true;
}

bool bring_forward(Record& record, MoneyField brought_forward, const mm_buffer& left, const std::string& word,
                   const std::string& advice, bool is_0_meant) {
  mm_buffer amount = record.money(brought_forward);
  const bool changed = bring_forward(amount, left, word, advice, is_0_meant);
  record.set_money(brought_forward, amount);
  return changed;
}

void bring_forward(std::int32_t client_id, int to_year, YearRecordType type, MoneyField brought_forward,
                   const mm_buffer& left, const std::string& word) {
  const auto file = open_year(to_year);
  if (!file) return BTError(nullptr, "amounts brought forward", status::NoFile);
  as_one_step([&] {
    Record record(year_layout(type, brought_forward));
    file->key = {client_id, type, 0, 0};
    int answer = file->read(op::Equal, &record);
    if (answer == status::Ok || ends_search(answer)) {
      answer = bring_forward(record, brought_forward, left, word) ? insert_or_update(*file, record) : status::Ok;
    }
    if (answer != status::Ok) BTError(file.get(), "amounts brought forward", answer);
  });
}

bool has_year_record(std::int32_t client_id, int tax_year, YearRecordType type) {
  const auto file = open_year(tax_year);
  return RecordWalk(file.get(), {client_id, type}, 2).next();
}

}  // namespace quay
