#pragma once

#include "trading/trades.h"

namespace quay {

struct IncomeLeftOut {
  mm_buffer profit = {};
  mm_buffer interest = {};  // these two of a partner
  mm_buffer dividends = {};
};

// Makes sources for foreign tax credit relief of the parts of a trade's profit that bore foreign tax. Answers the
// income that this pass of the run must leave out.
IncomeLeftOut RecordTradeIncomeTaxedAtSource(const Trade& trade, int tax_year);

// From 2008: the foreign tax on a partner's share of the trade for which no credit is claimed. TIOPA 2010 s112.
double GetPartnershipForeignTaxDeduction(const Trade& trade, int tax_year);

}  // namespace quay
