#include "run/run_key.h"

#include <cstdint>

#include "engine/client/current_client.h"
#include "engine/client/spouse.h"
#include "engine/environment.h"
#include "records/client_changes.h"
#include "records/fields/main_return.h"
#include "records/main_return.h"
#include "records/session_files.h"

namespace quay {
namespace {

using namespace main_return_page;

struct RunKey {
  std::int32_t client_id = 0;
  int tax_year = 0;
  DayNumber date_of_birth = kNoDate;
  DayNumber spouse_date_of_birth = kNoDate;
  friend bool operator==(const RunKey&, const RunKey&) = default;
};

RunKey& LastRunKey() {
  static RunKey key;
  return key;
}

FileTime& change_at_beginning() {
  static FileTime time = 0;
  return time;
}

RunKey current_key() {
  const CurrentClientContext& current = current_client();
  return {current.client_id, current.tax_year, current.client.date_of_birth,
          GetSpouseData(current.client_id, current.year_end).spouse.date_of_birth};
}

bool data_has_changed(std::int32_t client_id) {
  Record flags(pages_layout());
  return !read_return_record(flags, client_id, kRecord) ||
         read_file_time(flags, kDataChangedAtLow, kDataChangedAtHigh) != GetNewestChangeStamp(client_id);
}

}  // namespace

bool IsComputationCurrent() {
  const EnvironmentSwitches* switches = environment();
  if (switches && (switches->drill_down.requested || switches->recalculate_figures)) return false;
  const CurrentClientContext& current = current_client();
  if (current.client_id == 0 || current.tax_year == 0) return false;
  if (LastRunKey().client_id != current.client_id || LastRunKey().tax_year != current.tax_year) return false;
  return LastRunKey() == current_key() && !data_has_changed(current.client_id);
}

void InvalidateComputationCache() {
  LastRunKey() = {};
}

void BeginRunKey() {
  InvalidateComputationCache();
  change_at_beginning() = GetNewestChangeStamp(current_client().client_id);
}

void StoreLastRunKey() {
  LastRunKey() = current_key();
}

void WriteMainReturnStamps() {
  const std::int32_t client = current_client().client_id;
  Record& main_return = main_return_areas().main_return;
  write_file_time(main_return, kComputedAtLow, kComputedAtHigh, current_file_time());
  write_file_time(main_return, kDataChangedAtLow, kDataChangedAtHigh, change_at_beginning());
  write_return_record(main_return.part(pages_layout()), client, kRecord);
}

}  // namespace quay
