#include "platform/records/record_walk.h"

#include <utility>

namespace quay {

RecordWalk::RecordWalk(RecordFile* file, const Key& under, std::size_t parts, const std::source_location& where)
    : RecordWalk(file, under, parts, Options(), where) {}

RecordWalk::RecordWalk(RecordFile* file, const Key& under, std::size_t parts, const Options& options,
                       const std::source_location& where)
    : file_(file),
      under_(under),
      parts_(parts),
      options_(options),
      where_(where),
      position_(options.from.value_or(under)) {}

template <typename Read>
bool RecordWalk::step(Read read) {
  if (!file_) return false;
  std::swap(file_->key, position_);
  const int answer = read(std::exchange(operation_, op::Greater));
  std::swap(file_->key, position_);

  const bool has_text = under_.text().empty() || position_.text() == under_.text();
  if (answer == status::Ok && has_text && position_.starts_like(under_, parts_)) return true;
  if (answer != status::Ok && !ends_search(answer)) {
    failure_ = answer;
    if (options_.reports_failure) BTError(file_, where_.function_name(), static_cast<int>(where_.line()), where_);
  }
  file_ = nullptr;
  return false;
}

bool RecordWalk::next(Record& record) {
  return step([&](int operation) { return file_->read(operation, &record, options_.key_number); });
}

bool RecordWalk::next(RawRecord& record) {
  return step([&](int operation) { return file_->read_raw(operation, record, options_.key_number); });
}

bool RecordWalk::next() {
  return step([&](int operation) { return file_->read(operation + op::KeyOnly, nullptr, options_.key_number); });
}

}  // namespace quay
