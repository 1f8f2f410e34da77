#pragma once

#include <cstdint>
#include <functional>

namespace quay {

namespace Telemetry::TaxCalc {

// What started a computation run.
enum TriggerSourceId : std::int32_t {
  kWorkingSheets = 0,
  kTaxReturn = 1,
  kReturnWithoutDialogs = 3,
  kOtherOnlineCommand = 4,  // of another module
  kRepaymentClaim = 5,
  kSchedulesOfData = 6,
  kTaxComputation = 8,
  kTradeComputation = 9,
  kFigureOfMode5 = 10,  // another module asks for the total tax, and says how by a mode
  kForeignTaxCredit = 11,
  kFigureOfMode9 = 12,
  kStudentLoan = 13,
  kChildBenefitCharge = 14,
  kCappedReliefs = 15,
  kTopSlicingRelief = 16,
  kFinanceCosts = 18,
  kBlackBox = 19,
  kFarmersAveraging = 20,
  kDataMining = 21
};

}  // namespace Telemetry::TaxCalc

// What the suite around this module is, and what it wants to be told. The host fills it; by default nobody listens.
struct Suite {
  bool standalone_calculator = false;
  std::function<void(std::int32_t tax_year, Telemetry::TaxCalc::TriggerSourceId)> count_computation;
  // Before each run (ZOLRefresh::RefreshZOLRecords). True: the records have changed, and earlier figures are stale.
  std::function<bool(std::int32_t client_id, std::int32_t tax_year)> refresh_linked_records;
  std::function<void(std::int32_t tax_year)> count_final_return;

  bool marks_offline_reports = true;  // computations say when a connected online calculation wasn't used
  // After a computation was printed: an event of the client's history, and the lock on a final one.
  std::function<void(std::int32_t client_id, std::int32_t tax_year, std::int32_t event)> note_event;
  std::function<void(std::int32_t client_id, std::int32_t tax_year)> lock_computation;
  std::function<void(std::int32_t client_id, std::int32_t tax_year)> mark_client_in_use;
};
Suite& suite();

inline int IsRunningStandalonePersonalTaxCalc() {
  return suite().standalone_calculator ? 1 : 0;
}

}  // namespace quay
