#include "trading/carried_amounts.h"

#include "records/fields/self_employment.h"

namespace quay {
namespace {

bool has_trade(const PMCO_INT_REF& client, int tax_year) {
  using PersonalTax::Data::InvolvementsDA;
  return InvolvementsDA(client).Read(InvolvementsDA::kTrades, tax_year_start(tax_year), tax_year_end(tax_year));
}

// A partnership's amounts are its own to carry, unless the client ran it alone all year.
void carry_sole_trades_forward(const PMCO_INT_REF& client, int from_year, int to_year) {
  for (const Trade& trade : trades_of(client)) {
    const auto year = ComputeTradeBasisPeriods(trade, from_year);
    if (trade.is_partnership() && (!year || year->periods_excluded)) continue;
    bring_forward(trade, to_year, year ? carried_forward(*year) : CarriedByTrade());
  }
}

}  // namespace

CarriedByTrade carried_forward(const SoleTradeYear& year) {
  if (year.basis.year_of_trade == YearOfTrade::kClosing) return {};
  if (year.lacks_accounts) {
    return {year.overlap_brought_forward, year.claims.loss_brought_forward,
            year.claims.transition_profit_brought_forward};
  }
  return {year.figures.overlap_carried_forward, year.result.losses_carried_forward,
          year.result.transition_profit_carried_forward};
}

void bring_overlap_forward(const Trade& trade, int tax_year, const Overlap& overlap) {
  using namespace trade_overlap;
  trade.change(layout(), trade.overlap_record(), tax_year, [&](Record& record) {
    if (is_entered(record.money(kBroughtForward))) return;
    record.set_integer(kDaysBroughtForward, overlap.days);
    bring_forward(record, kBroughtForward, overlap.profit);
  });
}

void bring_forward(const Trade& trade, int tax_year, const CarriedByTrade& carried) {
  bring_overlap_forward(trade, tax_year, carried.overlap);
  trade.change(trade_year::layout(), trade.year_record(), tax_year,
               [&](Record& record) { bring_forward(record, trade_year::kLossBroughtForward, carried.losses); });
  auto basis = trade.basis_data(tax_year);
  mm_buffer transition_profit = basis.GetTransitionProfitBroughtForward();
  if (!bring_forward(transition_profit, carried.transition_profit)) return;
  basis.SetTransitionProfitBroughtForward(transition_profit);
  PersonalTax::Data::TradeBasisDA(trade.client(), tax_year, trade.number()).Write(basis);
}

const CarriedAmount kAmountsOfSoleTrades{has_trade, carry_sole_trades_forward};

}  // namespace quay
