#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "records/clients.h"

namespace quay {

// The suite's own service that works out the tax figure over the Internet. The host fills it; by default there is no
// connection, and every run uses the computation file.
struct OnlineCalculation {
  std::function<bool()> is_connected;
  std::function<bool(const std::string& toggle)> is_enabled;  // by the toggle's full name
  // The answer as JSON with the objects "rates" and "calcOutput". Nothing when the service failed.
  std::function<std::optional<std::string>(const PMCO_INT_REF& client, int tax_year)> calculate;
  // Is given each answer as it came, where the practice keeps them (ExportTaxCalcJson).
  std::function<void(const std::string& answer, const PMCO_INT_REF& client, int tax_year)> save_answer;
  // Why a run fell back to the computation file. For the log "Oryx.Tax.OnlineTaxCalc"; the user sees nothing of it.
  std::function<void(std::string_view text)> log;
};
OnlineCalculation& online_calculation();

}  // namespace quay
