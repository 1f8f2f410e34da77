#pragma once

#include <limits>
#include <span>

#include "records/clients.h"
#include "run/computation_run.h"
#include "taxdata/foreign_tax_relief.h"

namespace quay {

// One run of the computation, as its steps see it.
struct ComputationRun {
  PMCO_INT_REF client;
  int tax_year;
  const PersonalTax::Adjustments* adjustments;  // may be null
  Telemetry::TaxCalc::TriggerSourceId trigger;
  std::string computation_file;  // empty: the year has none
  CForeignTaxReliefManager& tracker;

  // Set by the steps.
  bool last_pass = false;          // no step needs another one
  bool has_figures = true;         // false: the tax figure could not be worked out
  bool is_to_be_finished = false;  // the tax figure goes into the client's records and warnings
};

// What a run does, in order.
struct RunStep {
  int percent;
  const char* text;  // shown to the user
  void (*work)(ComputationRun& run);
  bool in_short_run = false;
  int first_tax_year = 0;
  int last_tax_year = std::numeric_limits<int>::max();
};
std::span<const RunStep> pass_steps();     // repeated while the tracker needs another pass
std::span<const RunStep> closing_steps();  // once, after the last pass

// Lets the host handle its events, and does what is due of these steps.
void do_steps(std::span<const RunStep> steps, ComputationRun& run);

}  // namespace quay
