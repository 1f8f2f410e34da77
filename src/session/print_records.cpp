#include "session/print_records.h"

#include "records/practice_files.h"

namespace quay {

PrintRecords::PrintRecords(char status) {
  if (status != 'U') changes_.emplace(practice_directory());
}

bool PrintRecords::settle(bool written) {
  const bool is_kept = written && (!changes_ || changes_->commit() == status::Ok);
  if (written && !is_kept) BTError(nullptr, "PrintRecords", __LINE__);
  changes_.reset();
  return is_kept;
}

}  // namespace quay
