#pragma once

#include <cstddef>
#include <optional>
#include <source_location>

#include "platform/records/record_file.h"

namespace quay {

// The records of a file whose keys begin alike, in key order:
//
//   Record payment(maintenance_payment::layout());
//   RecordWalk walk(file, {client, maintenance_payment::kRecord, arrangement}, 3);
//   while (walk.next(payment)) paid += payment.money(maintenance_payment::kAmount);
//
// It keeps its own position and leaves the file's key as it was, so other reads and walks may come between its steps.
// After a step its record is the file's current one, to update or erase. A read that fails is reported and ends the
// walk: what was summed up is then incomplete, and a run that sees a reported error fails.
class RecordWalk {
 public:
  struct Options {
    int key_number = 0;
    std::optional<Key> from = {};  // the first key wanted, where that is further on than the beginning
    bool reports_failure = true;   // false for who asks failure() and tells it in another way
  };

  // Under the first `parts` parts of the key. A file that isn't there (null) has no records.
  RecordWalk(RecordFile* file, const Key& under, std::size_t parts,
             const std::source_location& where = std::source_location::current());
  RecordWalk(RecordFile* file, const Key& under, std::size_t parts, const Options& options,
             const std::source_location& where = std::source_location::current());

  // False at the end. The record is then of no use.
  bool next(Record& record);
  bool next(RawRecord& record);
  bool next();  // the key only

  const Key& key() const { return position_; }
  int failure() const { return failure_; }  // the status of the read that failed, or status::Ok

 private:
  template <typename Read>
  bool step(Read read);

  RecordFile* file_;  // null once the walk is over
  Key under_;
  std::size_t parts_;
  Options options_;
  std::source_location where_;
  Key position_;
  int operation_ = op::GreaterOrEqual;
  int failure_ = status::Ok;
};

}  // namespace quay
