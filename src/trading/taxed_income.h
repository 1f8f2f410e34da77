#pragma once

#include "trading/trades.h"

namespace quay {

struct IncomeByKind {
  mm_buffer profit = {};
  mm_buffer interest = {};  // these two of a partner
  mm_buffer dividends = {};
};

// Makes sources for foreign tax credit relief of the parts of a trade's profit that bore foreign tax. Answers the
// income that this pass of the run must leave out.
IncomeByKind RecordTradeIncomeTaxedAtSource(const Trade& trade, int tax_year);

struct TaxedAbroad {
  IncomeByKind with_credit = {};
  mm_buffer tax_as_expense = {};  // from 2008: on a share of the trade, without a claim. TIOPA 2010 s112
  mm_buffer unrelieved_tax = {};
};
TaxedAbroad taxed_abroad(const Trade& trade, int tax_year);

double GetPartnershipForeignTaxDeduction(const Trade& trade, int tax_year);

}  // namespace quay
