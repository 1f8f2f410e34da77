#pragma once

#include <cstdint>

#include "platform/suite/suite.h"
#include "trading/averaging/averaging_calc.h"

namespace quay {

inline constexpr const char* kEarlierTaxIsUnknown =
    "The tax of an earlier year could not be worked out, so the change that averaging makes to the tax of earlier "
    "years is left out.";

// Averaging of the current client's year. It computes each earlier year of a claim twice, without and with the claim.
// Those runs write nothing back, but they take the place of the last run: the year's own comes after them.
class FarmersAveraging {
 public:
  explicit FarmersAveraging(Telemetry::TaxCalc::TriggerSourceId trigger) : trigger_(trigger) {}

  const PersonalTax::FarmersAveragingCalc& calc() const { return calc_; }

  // Before the year's run: stores the adjustments of its profits and the change in the tax of earlier years.
  void Calculate();
  // After it.
  void save_warnings() const;

  // For a caller who tries claims out. These store nothing. The setters ignore an involvement that isn't known.
  void ProcessInvolvements();
  void SetCalcAveraging(std::int32_t involvement, bool on);
  void SetPeriodLength(std::int32_t involvement, int years);
  void SetLossCarriedBack(std::int32_t involvement, int tax_year, double amount);
  void RefreshCalculation();  // computes the liabilities that are missing or out of date

 private:
  void CheckFollowingYearFinalReturn() const;

  Telemetry::TaxCalc::TriggerSourceId trigger_;
  PersonalTax::FarmersAveragingCalc calc_;
};

// What the figures of the last run rest on.
PersonalTax::FarmersAveragingCalc& averaging_of_last_run();

}  // namespace quay
