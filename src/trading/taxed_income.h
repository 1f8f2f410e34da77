#pragma once

#include "trading/trades.h"

namespace quay {

// Makes sources for foreign tax credit relief of the parts of a trade's profit that bore foreign tax. Answers the
// income that this pass of the run must leave out.
mm_buffer RecordTradeIncomeTaxedAtSource(const Trade& trade, int tax_year);

}  // namespace quay
