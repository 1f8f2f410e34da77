#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "platform/dates/dates.h"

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

// What the suite around this module is, what it knows and what it wants to be told: docs/suite.md. The host fills it;
// by default nobody answers.
struct Suite {
  bool standalone_calculator = false;
  bool marks_offline_reports = true;  // computations say when a connected online calculation wasn't used

  // Before each run (ZOLRefresh::RefreshZOLRecords). True: the records have changed, and earlier figures are stale.
  std::function<bool(std::int32_t client_id, std::int32_t tax_year)> refresh_linked_records;
  // Before a run from 2017 reads it. True: the suite has stored one just now, which the host's workspace must show.
  std::function<bool(std::int32_t client_id, std::int32_t tax_year)> ensure_taxpayer_status;
  // The number of shares that a holding had on a day.
  std::function<std::optional<double>(std::int32_t holding, DayNumber day)> count_shares;
  // The text of one of the practice's notes on its clients (PANT_LoadNote).
  std::function<std::optional<std::string>(std::int32_t note)> load_client_note;

  // What must hold before a client's year is printed as final.
  std::function<bool(std::int32_t client_id, std::int32_t tax_year)> may_be_final;
  std::function<void(std::int32_t client_id, std::int32_t tax_year)> mark_client_in_use;

  // After a print that is no draft.
  std::function<void(std::int32_t client_id)> mark_for_data_mining;
  // Of a computation: an event of the client's history, and the lock on a final one.
  std::function<void(std::int32_t client_id, std::int32_t tax_year, std::int32_t event)> note_event;
  std::function<void(std::int32_t client_id, std::int32_t tax_year)> lock_computation;
  // Of a return: the event, until 2007; whether a final one moves the client's job on, and the move.
  std::function<void(std::int32_t client_id, std::int32_t tax_year, std::int32_t event)> declare_event;
  std::function<bool(std::int32_t client_id, std::int32_t tax_year)> job_has_next_stage;
  std::function<void(std::int32_t client_id, std::int32_t tax_year)> move_job_on;

  // For the statistics of use.
  std::function<void(std::int32_t tax_year, Telemetry::TaxCalc::TriggerSourceId)> count_computation;
  std::function<void(std::int32_t tax_year)> count_final_return;
};
Suite& suite();

inline int IsRunningStandalonePersonalTaxCalc() {
  return suite().standalone_calculator ? 1 : 0;
}

}  // namespace quay
