#include "reports/data_mining.h"

#include <algorithm>
#include <stack>

#include "engine/output/print_files.h"
#include "platform/errors/errors.h"
#include "records/client_years.h"
#include "reports/tax_computation/tax_computation.h"
#include "rules/tax_years.h"
#include "run/computation_run.h"
#include "session/environment.h"
#include "session/exported_entry.h"
#include "store/return_dates.h"

namespace quay {
namespace {

// So that an end without a beginning takes nobody else's environment.
std::stack<SessionInUse>& miners = *new std::stack<SessionInUse>;

int mine_years(std::int32_t client_id, bool only_complete) {
  using namespace PersonalTax::Data;
  int count = 0;
  for (const int year : years_of_client(client_id)) {
    if (only_complete && !data_of<ReturnDatesDA>({PMCO_INT_REF::kClient, client_id}, year).GetDataEntryComplete())
      continue;
    count += pt_set_data_mining_year(client_id, year);
  }
  return count;
}

}  // namespace

int pt_init_data_mining() try {
  if (computation_is_under_way()) return 0;
  New_VOX_Env_Standalone(kStandaloneRun, false, true);
  miners.emplace(session_globals().session, nullptr);
  SetComputationReportDataMining(true);
  vox_env->OpenCurrencySetupFiles();
  vox_env->OpenTaxReturnFiles();
  return vox_env->OpenOtherFiles();
} catch (...) {
  return failed_entry(0);
}

int pt_init_MTD_data_mining() {
  return pt_init_data_mining();
}

int init_standalone_pt_taxcomp_run() {
  return pt_init_data_mining();
}

int pt_free_data_mining() try {
  if (miners.empty()) return 0;
  vox_env->CloseOtherFiles();
  vox_env->CloseTaxReturnFiles();
  vox_env->CloseCurrencySetupFiles();
  Free_VOX_Env();
  miners.pop();
  return 1;
} catch (...) {
  return failed_entry(0);
}

int free_standalone_pt_taxcomp_run() {
  return pt_free_data_mining();
}

int pt_set_data_mining_year(std::int32_t client_id, std::int32_t tax_year) try {
  if (miners.empty() || tax_year < kFirstYearOfWorksheets || computation_is_under_way()) return 0;
  if (std::ranges::count(years_of_client(client_id), tax_year) == 0) return 0;
  const std::size_t errors_before = reported_error_count();
  vox_env->trigger_source = Telemetry::TaxCalc::kDataMining;
  ReturnPrintSelection summary;
  if (vox_env->SetDataMiningYear(summary, client_id, tax_year) != VOX_ENVIRONMENT::kReady) return 0;
  const PrintFiles files;
  return CaptureTaxComputation({ReportOptions::kInterim}) && reported_error_count() == errors_before;
} catch (...) {
  return failed_entry(0);
}

int pt_set_data_mining(std::int32_t client_id) try { return mine_years(client_id, false); } catch (...) {
  return failed_entry(0);
}

int pt_set_data_mining_DEcomplete(std::int32_t client_id) try { return mine_years(client_id, true); } catch (...) {
  return failed_entry(0);
}

}  // namespace quay
