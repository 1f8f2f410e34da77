#pragma once

#include <cstdint>

#include "session/averaging.h"
#include "session/session_blocks.h"

namespace quay {

// Lets another module try claims to averaging out, for the host's selected client and year. The claims that it sets are
// stored nowhere. One at a time, and none beside a report. What fails is reported, and the answer is then 0 or null.
extern "C" {

FarmersAveraging* FarmersAveragingBlackBoxFactory(const ttdllctl* host);
int FarmersAveragingBlackBoxCleanup(FarmersAveraging* box, const ttdllctl* host);  // answers as VOXDllExit

// Reads the trades with their stored claims, so it comes before the setters. False, and nothing read, when the year's
// computation is current and no `refresh` is asked for.
bool FarmersAveragingBlackBoxProcessInvolvements(FarmersAveraging* box, bool refresh);
void FarmersAveragingBlackBoxSetCalcAveraging(FarmersAveraging* box, std::int32_t involvement, bool on);
void FarmersAveragingBlackBoxSetPeriodLength(FarmersAveraging* box, std::int32_t involvement, std::int32_t years);
void FarmersAveragingBlackBoxSetLossCarriedBack(FarmersAveraging* box, std::int32_t involvement, std::int32_t tax_year,
                                                double amount);
// Brings the tax of the earlier years up to date.
void FarmersAveragingBlackBoxRefreshCalculation(FarmersAveraging* box);
const PersonalTax::FarmersAveragingCalc* FarmersAveragingBlackBoxGetCalc(const FarmersAveraging* box);

}  // extern "C"

}  // namespace quay
