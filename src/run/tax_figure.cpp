#include "run/tax_figure.h"

#include <nlohmann/json.hpp>

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "records/fields/main_return.h"
#include "records/main_return.h"
#include "run/offline_computation.h"
#include "run/online_calculation.h"
#include "run/online_switch.h"
#include "run/run_key.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

void log(std::string_view text) {
  if (online_calculation().log) online_calculation().log(text);
}

// False when the answer can't be used: then nothing of it is kept.
bool take_online_answer(const std::string& text) {
  const nlohmann::json answer = nlohmann::json::parse(text, nullptr, false);
  const auto output = answer.find("calcOutput"), rates = answer.find("rates");
  if (!answer.is_object() || output == answer.end() || !output->is_object() || output->empty()) return false;
  tax_data().OnlineCalcOutput = *output;
  if (rates != answer.end()) tax_data().OnlineRates = *rates;
  return true;
}

bool calculate_online(const ComputationRun& run) {
  const OnlineCalculation& service = online_calculation();
  const OthersMayWrite waiting;
  const auto answer = service.calculate ? service.calculate(run.client, run.tax_year) : std::nullopt;
  if (!answer) {
    log("Error Encountered whilst Attempting to Run the Online Tax Calculation - Please refer to Hub SDK.log");
    return false;
  }
  if (service.save_answer && !answer->empty()) service.save_answer(*answer, run.client, run.tax_year);
  if (!take_online_answer(*answer)) {
    log("The JSON Returned from the Online Tax Calculation was in an unexpected format");
    log("Falling Back to the Offline Tax Calculation");
    return false;
  }
  tax_data().OnlineResultTaken = true;
  return true;
}

}  // namespace

void mark_foreign_pages_of_gains() {
  Record& main_return = main_return_areas().main_return;
  if (main_return.yes(main_return_page::kHasForeignPages) || !(tax_data().GetTotalFtcrOnGains() > 0)) return;
  main_return.set_yes(main_return_page::kHasForeignPages, true);
  WriteMainReturnStamps();
  tax_data().MainReturnFlagsCopy = main_return.part(main_return_page::pages_layout());
}

void ComputeTaxFigure(ComputationRun& run) {
  load_pension_charges(run.client, run.tax_year);
  // The online calculation doesn't know of adjustments.
  const bool offline =
      run.adjustments || IntelligentSwitch(current_client(), run.trigger, tax_data()).UseOfflineCalculation();
  if (!offline && calculate_online(run)) {
    run.last_pass = run.is_to_be_finished = true;
  } else if (environment()->mode == kShortRun) {
    run.last_pass = true;
  } else if (tax_data().ComputationFileFound) {
    OfflineComputation(run).compute();
    run.last_pass = true;
    run.is_to_be_finished = !run.adjustments;
  } else {
    run.tracker.ClosePass();
    run.last_pass = !run.tracker.NeedsAnotherPass();
  }
  mark_foreign_pages_of_gains();
}

}  // namespace quay
