#include "trading/carried_amounts.h"

#include <algorithm>

#include "records/fields/partnership.h"
#include "records/fields/self_employment.h"
#include "store/trade_figures.h"
#include "trading/partnership_year.h"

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

bool has_partnership(const PMCO_INT_REF& client, int tax_year) {
  using namespace PersonalTax::Data;
  InvolvementsDA involvements(client);
  involvements.Read(InvolvementsDA::kTrades, tax_year_start(tax_year), tax_year_end(tax_year));
  return std::ranges::any_of(involvements.get_Trades(),
                             [](const TradeData& trade) { return trade.business.kind != BusinessData::kSoleTrade; });
}

// In the fields in which the next year has them.
Record left_of_other_income(const PartnershipYear& year) {
  using namespace partner_income_year;
  namespace page = partnership_page;
  const Trade& trade = year.share.trade;
  if (year.share.basis.year_of_trade == YearOfTrade::kClosing) return Record(layout());
  if (year.share.lacks_accounts) return trade.read(layout(), kRecord, year.share.tax_year());

  PersonalTax::Data::PartnershipTaxYearDA costs(trade.client(), year.share.tax_year(), trade.number());
  costs.Read();
  Record left(layout());
  left.set_money(kOtherUkLossBroughtForward, year.page.money(page::kOtherUkLossCarriedForward));
  left.set_money(kOtherForeignLossBroughtForward, year.page.money(page::kOtherForeignLossCarriedForward));
  left.set_money(kPropertyLossBroughtForward, year.page.money(page::kPropertyLossCarriedForward) -
                                                  year.page.money(page::kPropertyLossAgainstHolidayLettings));
  left.set_money(kPropertyFinanceCostsBroughtForward, costs.get_Data().get_ULPResidentialFinanceCostsCfwd());
  left.set_money(kForeignFinanceCostsBroughtForward, costs.get_Data().get_OUFResidentialFinanceCostsCfwd());
  return left;
}

void bring_other_income_forward(const Trade& trade, int tax_year, const Record& left) {
  using namespace partner_income_year;
  trade.change(layout(), kRecord, tax_year, [&](Record& record) {
    for (const MoneyField field :
         {kOtherUkLossBroughtForward, kOtherForeignLossBroughtForward, kPropertyLossBroughtForward,
          kPropertyFinanceCostsBroughtForward, kForeignFinanceCostsBroughtForward}) {
      bring_forward(record, field, left.money(field));
    }
  });
}

Overlap untaxed_overlap_left(const PartnershipYear& year) {
  if (year.share.basis.year_of_trade == YearOfTrade::kClosing) return {};
  return year.share.lacks_accounts ? untaxed_overlap_brought_forward(year.share.trade, year.share.tax_year())
                                   : year.untaxed_overlap_carried_forward;
}

void carry_partnerships_forward(const PMCO_INT_REF& client, int from_year, int to_year) {
  for (const Trade& trade : trades_of(client)) {
    if (!trade.is_partnership()) continue;
    const auto year = partnership_year(trade, from_year);
    if (!year && ComputeTradeBasisPeriods(trade, from_year)) continue;
    bring_forward(trade, to_year, year ? carried_forward(year->share) : CarriedByTrade());
    bring_untaxed_overlap_forward(trade, to_year, year ? untaxed_overlap_left(*year) : Overlap());
    bring_other_income_forward(trade, to_year,
                               year ? left_of_other_income(*year) : Record(partner_income_year::layout()));
  }
}

void bring_overlap_into(const Trade& trade, int tax_year, const Overlap& overlap, NumberField days, MoneyField profit) {
  trade.change(trade_overlap::layout(), trade.overlap_record(), tax_year, [&](Record& record) {
    if (is_entered(record.money(profit))) return;
    record.set_integer(days, overlap.days);
    bring_forward(record, profit, overlap.profit);
  });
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
  bring_overlap_into(trade, tax_year, overlap, trade_overlap::kDaysBroughtForward, trade_overlap::kBroughtForward);
}

void bring_untaxed_overlap_forward(const Trade& trade, int tax_year, const Overlap& overlap) {
  bring_overlap_into(trade, tax_year, overlap, trade_overlap::kUntaxedDaysBroughtForward,
                     trade_overlap::kUntaxedBroughtForward);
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
const CarriedAmount kAmountsOfPartnerships{has_partnership, carry_partnerships_forward};

}  // namespace quay
