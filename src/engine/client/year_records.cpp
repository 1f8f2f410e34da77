#include "engine/client/year_records.h"

#include "engine/client/current_client.h"
#include "records/fields/foreign.h"
#include "records/fields/residence.h"
#include "records/layouts.h"
#include "records/session_files.h"
#include "store/self_assessment.h"

namespace quay {
namespace {

bool read_single_record(Record& record, YearRecordType type) {
  if (!year_file()) return false;
  Record found = record;
  PushPopWELD(0);
  year_file()->key = {current_client().client_id, type, 0, 0};
  const bool success = getWELD(op::Equal, year_file(), &found);
  PushPopWELD(1);
  if (success) record = found;
  return success;
}

}  // namespace

bool ReadResidenceRecord(Record& record) {
  return read_single_record(record, residence::kRecord);
}

bool ReadYearRecord101(Record& foreign_information) {
  return read_single_record(foreign_information, foreign_details::kRecord);
}

std::optional<mm_buffer> entered_foreign_tax_credit() {
  const Record details = read_year_record(foreign_details::kRecord);
  const char answer = details.letter(foreign_details::kClaimsForeignTaxRelief);
  if (answer != 'Y' && answer != 'y') return std::nullopt;
  return details.money(foreign_details::kReliefClaimed);
}

bool ClientIsSelfAssessing() {
  PersonalTax::Data::MiscSelfDA access(current_client().int_ref(), current_client().tax_year);
  access.Read();
  return access.get_Data().get_SelfAssessing() == 1;
}

std::optional<Record> find_year_record(YearRecordType type) {
  Record record(year_layout(type));
  return read_single_record(record, type) ? std::optional(record) : std::nullopt;
}

Record read_year_record(YearRecordType type) {
  return find_year_record(type).value_or(Record(year_layout(type)));
}

}  // namespace quay
