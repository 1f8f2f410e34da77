#include "store/class_4_details.h"

#include "records/fields/self_employment.h"
#include "records/file_names.h"
#include "store/practice_access.h"

namespace quay {

std::optional<Record> find_class_4_details(const PMCO_INT_REF& client, BusinessRecordType type, int tax_year,
                                           std::int32_t involvement) {
  const auto file = PersonalTax::Data::open_practice_file(file_name::kBusinessRecords);
  Record details(class_4_details::layout());
  file->key = {client.id, type, tax_year, involvement};
  if (!PersonalTax::Data::was_found(*file, op::Equal, file->read(op::Equal, &details))) return std::nullopt;
  return details;
}

}  // namespace quay
