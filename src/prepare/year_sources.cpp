#include "prepare/year_sources.h"

#include <utility>

#include "engine/client/current_client.h"
#include "platform/records/record_walk.h"
#include "records/fields/joint_holding.h"
#include "records/iterators.h"
#include "records/session_files.h"

namespace quay {

std::vector<Record> read_year_records(YearRecordType type) {
  std::vector<Record> records;
  WELD_SINGLE found(current_client().tax_year, current_client().client_id, type);
  while (found.get()) records.push_back(found.record());
  return records;
}

std::vector<Record> read_year_records(YearRecordType type, std::int32_t employment) {
  std::vector<Record> records;
  Record record(year_layout(type));
  RecordWalk walk(year_file(), {current_client().client_id, type, employment, 0}, 3);
  while (walk.next(record)) records.push_back(record);
  return records;
}

std::vector<YearSource> read_year_sources(YearRecordType type, YearRecordType entry_type) {
  std::vector<YearSource> sources;
  WELD_PC found(current_client().tax_year, current_client().client_id, type, entry_type);
  while (found.next_parent()) {
    YearSource source{found.parent_key(), found.parent(), {}, client_share(found.parent())};
    while (found.next_child()) source.entries.push_back(found.child());
    sources.push_back(std::move(source));
  }
  return sources;
}

std::vector<YearAccount> read_year_accounts(YearRecordType institution_type, YearRecordType account_type,
                                            YearRecordType entry_type) {
  std::vector<YearAccount> accounts;
  WELD_GPC found(current_client().tax_year, current_client().client_id, institution_type, account_type, entry_type);
  while (found.next_gparent()) {
    while (found.next_parent()) {
      YearAccount account{{found.parent_key(), found.parent(), {}, client_share(found.parent())}, found.grandparent()};
      while (found.next_child()) account.entries.push_back(found.child());
      accounts.push_back(std::move(account));
    }
  }
  return accounts;
}

mm_buffer total_of_records(YearRecordType type, std::initializer_list<MoneyField> fields) {
  mm_buffer total;
  for (const Record& record : read_year_records(type)) total += record.sum(fields);
  return total;
}

mm_buffer YearSource::total(MoneyField field) const {
  mm_buffer sum;
  for (const Record& entry : entries) sum += entry.money(field);
  return times(sum, share);
}

double client_share(const Record& source) {
  const bool joint = source.has_field(joint_holding::kIsJoint) && source.yes(joint_holding::kIsJoint);
  return joint ? source.real(joint_holding::kSharePercent) / 100 : 1;
}

}  // namespace quay
