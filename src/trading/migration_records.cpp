#include "trading/migration_records.h"

#include <algorithm>

#include "engine/client/one_state.h"

namespace quay {
namespace {

template <typename Data>
void replace_records_of_year(const std::vector<Data>& records, const PMCO_INT_REF& client, int tax_year) {
  using namespace PersonalTax::Data;
  const auto is_renewed = [&](const StoreKey& key) {
    return std::ranges::any_of(records, [&](const Data& record) {
      return record.record_number() == key.number && record.parent_number() == key.parent;
    });
  };
  RecordListDA<Data> stored(client, tax_year);
  if (!std::ranges::all_of(find_records(Data::stored_class(), client, tax_year), is_renewed)) stored.DeleteAll();
  stored.Write(records);
}

}  // namespace

MigrationRecords& migration_records() {
  static MigrationRecords records;
  return records;
}

void store_migration_records(const MigrationRecords& records, const PMCO_INT_REF& client, int tax_year) {
  if (tax_year < kFirstYearOfMigrationRecords) return;
  as_one_step([&] {
    replace_records_of_year(records.bases, client, tax_year);
    replace_records_of_year(records.transitions, client, tax_year);
  });
}

}  // namespace quay
