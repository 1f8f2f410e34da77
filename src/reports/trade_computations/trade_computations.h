#pragma once

namespace quay {

// "Print Trade Computation": for each sole trade and partnership of the current client how its accounts become the
// year's profit, and then National Insurance. Prints what the last run left. True when the report was written.
bool PrintTradeComputationsReport();

// The same into a report that is open.
void WriteTradeComputationsReport();

bool has_trade_computations();  // the last run left a page of a trade or a partnership

}  // namespace quay
