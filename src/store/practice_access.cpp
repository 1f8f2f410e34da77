#include "store/practice_access.h"

#include "records/practice_files.h"
#include "store/data_access.h"

namespace PersonalTax::Data {

std::unique_ptr<quay::RecordFile> open_practice_file(const char* name) {
  int open_status = 0;
  auto file = quay::open_record_file(quay::practice_directory(), name, &open_status);
  if (!file) throw DataException(std::string(name) + " can't be opened", 0, open_status);
  return file;
}

bool was_found(const quay::RecordFile& file, int operation, int read_status) {
  if (read_status == quay::status::Ok) return true;
  if (quay::ends_search(read_status)) return false;
  throw DataException(file.name() + " can't be read", operation, read_status);
}

void check_written(const quay::RecordFile& file, int operation, int write_status) {
  if (write_status != quay::status::Ok) throw DataException(file.name() + " can't be written", operation, write_status);
}

}  // namespace PersonalTax::Data
