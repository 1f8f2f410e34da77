#pragma once

#include <memory>

#include "platform/records/record_file.h"

// The practice's shared files, for who works on them record by record. A failure throws DataException.

namespace PersonalTax::Data {

std::unique_ptr<quay::RecordFile> open_practice_file(const char* name);
bool was_found(const quay::RecordFile& file, int operation, int read_status);
void check_written(const quay::RecordFile& file, int operation, int write_status);

}  // namespace PersonalTax::Data
