#pragma once

#include <vector>

#include "store/migration_results.h"

namespace quay {

inline constexpr int kFirstYearOfMigrationRecords = 2020;

// What the steps of a pass work out about trades for whoever takes the client over. It is gathered first and stored
// after the run, so that a run with the results of the one before leaves the practice as it is.
struct MigrationRecords {
  std::vector<PersonalTax::Data::MigrationBasisPeriodCalcData> bases;
  std::vector<PersonalTax::Data::MigrationTransitionPeriodCalcData> transitions;
};
MigrationRecords& migration_records();

// In place of all that earlier runs, or another module for them, left with the client's year.
void store_migration_records(const MigrationRecords& records, const PMCO_INT_REF& client, int tax_year);

}  // namespace quay
