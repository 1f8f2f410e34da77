#include "run/run_key.h"

#include <cstdint>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/environment.h"
#include "records/client_changes.h"
#include "records/fields/main_return.h"
#include "records/main_return.h"
#include "records/practice_files.h"
#include "records/session_files.h"

namespace quay {
namespace {

using namespace main_return_page;

struct RunKey {
  std::filesystem::path practice;
  std::int32_t client_id = 0;
  int tax_year = 0;
  DayNumber day = kNoDate;  // some warnings depend on it
  DayNumber date_of_birth = kNoDate;
  ClientState state;
  friend bool operator==(const RunKey&, const RunKey&) = default;
};

RunKey& LastRunKey() {
  static RunKey key;
  return key;
}

RunKey& key_at_beginning() {
  static RunKey key;
  return key;
}

RunKey current_key() {
  const CurrentClientContext& current = current_client();
  return {practice_directory(),
          current.client_id,
          current.tax_year,
          today(),
          current.client.date_of_birth,
          state_of_client(current.client_id, current.tax_year)};
}

bool has_return_data(const RunKey& run) {
  Record flags(pages_layout());
  return read_return_record(flags, run.client_id, kRecord) &&
         read_file_time(flags, kDataChangedAtLow, kDataChangedAtHigh) == run.state.change;
}

}  // namespace

bool IsComputationCurrent() {
  const EnvironmentSwitches* switches = environment();
  if (switches && (switches->drill_down.requested || switches->recalculate_figures)) return false;
  const CurrentClientContext& current = current_client();
  if (current.client_id == 0 || current.tax_year == 0) return false;
  if (LastRunKey().client_id != current.client_id || LastRunKey().tax_year != current.tax_year) return false;
  return LastRunKey() == current_key() && has_return_data(LastRunKey());
}

void InvalidateComputationCache() {
  LastRunKey() = {};
}

void BeginRunKey() {
  InvalidateComputationCache();
  key_at_beginning() = current_key();
}

void StoreLastRunKey() {
  LastRunKey() = key_at_beginning();
}

void WriteMainReturnStamps() {
  const std::int32_t client = current_client().client_id;
  Record& main_return = main_return_areas().main_return;
  write_file_time(main_return, kComputedAtLow, kComputedAtHigh, current_file_time());
  write_file_time(main_return, kDataChangedAtLow, kDataChangedAtHigh, key_at_beginning().state.change);
  write_return_record(main_return.part(pages_layout()), client, kRecord);
}

}  // namespace quay
