#pragma once

#include <string>

#include "platform/money/money.h"
#include "rules/rates.h"
#include "worksheets/results.h"

namespace quay {

// The run's worksheet step for tax years from 2000: works out the current client's tax from what the steps before it
// left and from Class 4, and stores the results. Throws MissingRate for a year without rates.
void RunWorksheetComputation(const mm_buffer& class_4);

// Writes the bands in which gains are taxed. The worksheet step does so before 2008. From 2008 the bands come from the
// box computation, so the run calls this after the tax figure.
void ComputeCgtRateBands(const GainsTaxResult& gains);

// A scheme gives relief on no more than its limit for a year. `scheme` is its name in the rates.
mm_buffer within_scheme_limit(const mm_buffer& invested, const std::string& scheme, const RatesData& rates);

// The current client's fees, before tax, on which the computation gives basic rate relief. The relief ended in 2001.
mm_buffer vocational_training_relieved(const FurtherFiguresResult& further);

// Whether the client has the married couple's allowance in place of the children's tax credit, which is no larger.
bool couples_allowance_replaces_credit(const AllowancesResult& allowances);

// Of the last run, 0 when it left none.
mm_buffer GetWorksheetCapitalGainsTax();

struct TopSlicing {
  mm_buffer slices, relief;
};
TopSlicing GetTopSlicingResults();

}  // namespace quay
