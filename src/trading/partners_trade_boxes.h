#pragma once

#include "trading/sole_trade_year.h"

namespace quay {

// Fills the dates of a partnership_page, and its boxes for the trade.
void set_partners_trade_boxes(Record& page, const SoleTradeYear& share);

}  // namespace quay
