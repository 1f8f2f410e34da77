#pragma once

#include "rules/trades/partners_income.h"
#include "trading/sole_trade_year.h"

namespace quay {

// One tax year of a partner in one firm.
struct PartnershipYear {
  SoleTradeYear share;  // of the firm's trade. When it lacks accounts, the page is empty
  Record page;          // partnership_page
  bool needs_full_pages = false;
  UntaxedOverlapRelief untaxed_relief = {};
  Overlap untaxed_overlap_carried_forward = {};
};

// Like ComputeTradeBasisPeriods they write nothing and warn nobody, so they serve for any year.
std::optional<PartnershipYear> partnership_year(const Trade& trade, int tax_year,
                                                const PersonalTax::Adjustments* adjustments = nullptr);
std::vector<PartnershipYear> partnership_years(const PMCO_INT_REF& client, int tax_year,
                                               const PersonalTax::Adjustments* adjustments = nullptr);

Overlap untaxed_overlap_brought_forward(const Trade& trade, int tax_year);

}  // namespace quay
