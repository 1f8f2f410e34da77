#include "worksheets/run_records.h"

#include "engine/client/current_client.h"
#include "records/session_files.h"

namespace quay {

std::vector<Record> read_run_records(const Layout& layout, ReturnRecordType type) {
  std::vector<Record> records;
  walk_return_records(layout, current_client().client_id, type, [&](const Key&, Record& record) {
    records.push_back(record);
    return true;
  });
  return records;
}

Record read_run_record(const Layout& layout, ReturnRecordType type, std::int32_t a) {
  Record record(layout);
  read_return_record(record, current_client().client_id, type, a);
  return record;
}

}  // namespace quay
