#include "trading/carried_amounts.h"

#include <algorithm>

#include "platform/dates/date_difference.h"
#include "platform/text/text.h"
#include "records/fields/partnership.h"
#include "records/fields/self_employment.h"
#include "store/trade_figures.h"
#include "trading/partnership_year.h"

namespace quay {
namespace {

bool has_losses_after_end(const Trade& trade, int tax_year) {
  return trade.ended_before(tax_year) && IsMegaSet(trade.entered_for(tax_year).money(trade_year::kLossBroughtForward));
}

bool has_trade(const PMCO_INT_REF& client, int tax_year) {
  using PersonalTax::Data::InvolvementsDA;
  return InvolvementsDA(client).Read(InvolvementsDA::kTrades, tax_year_start(tax_year), tax_year_end(tax_year)) ||
         std::ranges::any_of(trades_of(client),
                             [&](const Trade& trade) { return has_losses_after_end(trade, tax_year); });
}

CarriedByTrade carried_after_end(const Trade& trade, int tax_year) {
  return {.losses = change_of_basis_after_end(trade, tax_year).losses_left};
}

// A partnership's amounts are its own to carry, unless the client ran it alone all year.
void carry_sole_trades_forward(const PMCO_INT_REF& client, int from_year, int to_year) {
  for (const Trade& trade : trades_of(client)) {
    const auto year = ComputeTradeBasisPeriods(trade, from_year);
    if (trade.is_partnership() && (!year || year->periods_excluded)) continue;
    bring_forward(trade, to_year, year ? carried_forward(*year) : carried_after_end(trade, from_year));
  }
}

// Then what this one brings forward is entered for that one, and here 0.
bool goes_on_as_another(const Trade& trade, int tax_year) {
  if (trade.ended_before(tax_year) || !trade.ended_before(tax_year + 1)) return false;
  return std::ranges::any_of(trades_of(trade.client()),
                             [&](const Trade& other) { return DateInTaxYear(other.dates(tax_year).joined, tax_year); });
}

bool has_partnership(const PMCO_INT_REF& client, int tax_year) {
  using namespace PersonalTax::Data;
  InvolvementsDA involvements(client);
  involvements.Read(InvolvementsDA::kTrades, tax_year_start(tax_year), tax_year_end(tax_year));
  return std::ranges::any_of(involvements.get_Trades(),
                             [](const TradeData& trade) { return trade.business.kind != BusinessData::kSoleTrade; }) ||
         std::ranges::any_of(trades_of(client), [&](const Trade& trade) {
           return trade.is_partnership() && has_losses_after_end(trade, tax_year);
         });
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
  constexpr std::pair<MoneyField, const char*> kAmounts[] = {
      {kOtherUkLossBroughtForward, R"("loss_brought_forward" of "other_uk_income")"},
      {kOtherForeignLossBroughtForward, R"("loss_brought_forward" of "other_foreign_income")"},
      {kPropertyLossBroughtForward, R"("loss_brought_forward" of "uk_property")"},
      {kPropertyFinanceCostsBroughtForward, R"("finance_costs_brought_forward" of "uk_property")"},
      {kForeignFinanceCostsBroughtForward, R"("finance_costs_brought_forward" of "other_foreign_income")"}};
  const bool is_0_meant = goes_on_as_another(trade, tax_year);
  trade.change(layout(), kRecord, tax_year, [&](Record& record) {
    for (const auto& [field, word] : kAmounts) {
      bring_forward(record, field, left.money(field), word + (" of " + trade.name()), {}, is_0_meant);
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
    bring_forward(trade, to_year, year ? carried_forward(year->share) : carried_after_end(trade, from_year));
    bring_untaxed_overlap_forward(trade, to_year, year ? untaxed_overlap_left(*year) : Overlap());
    bring_other_income_forward(trade, to_year,
                               year ? left_of_other_income(*year) : Record(partner_income_year::layout()));
  }
}

// Empty when what is left says nothing of the amount that the user knows.
std::string word_of(const Trade& trade, const char* word, bool is_known) {
  return is_known ? strprintf("\"%s\" of %s", word, trade.name().c_str()) : "";
}

void bring_overlap_into(const Trade& trade, int tax_year, const Overlap& overlap, NumberField days, MoneyField profit,
                        const char* word) {
  const bool is_0_meant = goes_on_as_another(trade, tax_year);
  trade.change(trade_overlap::layout(), trade.overlap_record(), tax_year, [&](Record& record) {
    const bool stays = is_entered(record.money(profit));
    bring_forward(record, profit, overlap.profit, word_of(trade, word, is_positive(overlap.profit)),
                  "Leave the word out, and what is left comes by itself.", is_0_meant);
    if (!stays) record.set_integer(days, overlap.days);
  });
}

// What a business that ends passes on by hand is taxed in the one that goes on.
std::string advice_on_transition_profit(const Trade& trade, int tax_year, bool is_lowered) {
  if (is_lowered && trade.ended_before(tax_year + 1)) {
    return "Leave the word out, unless the client carries the business on with a partner, or alone after one. If 2024 "
           "lacks \"overlap_brought_forward\", enter it there.";
  }
  return "If 2024 lacks \"overlap_brought_forward\", enter it there; else leave the word out, and what is left comes "
         "by itself.";
}

}  // namespace

CarriedByTrade carried_forward(const SoleTradeYear& year) {
  if (year.basis.year_of_trade == YearOfTrade::kClosing) {
    return {.losses =
                std::min(year.result.losses_carried_forward, std::max(year.change_of_basis.of_later_years(), 0.0))};
  }
  if (year.lacks_accounts) {
    return {year.overlap_brought_forward, year.claims.loss_brought_forward,
            year.claims.transition_profit_brought_forward};
  }
  return {year.figures.overlap_carried_forward, year.result.losses_carried_forward,
          year.result.transition_profit_carried_forward, true};
}

void bring_overlap_forward(const Trade& trade, int tax_year, const Overlap& overlap) {
  bring_overlap_into(trade, tax_year, overlap, trade_overlap::kDaysBroughtForward, trade_overlap::kBroughtForward,
                     "overlap_brought_forward");
}

void bring_untaxed_overlap_forward(const Trade& trade, int tax_year, const Overlap& overlap) {
  bring_overlap_into(trade, tax_year, overlap, trade_overlap::kUntaxedDaysBroughtForward,
                     trade_overlap::kUntaxedBroughtForward, "other_overlap_brought_forward");
}

void bring_forward(const Trade& trade, int tax_year, const CarriedByTrade& carried) {
  bring_overlap_forward(trade, tax_year, carried.overlap);
  const bool is_0_meant = goes_on_as_another(trade, tax_year);
  trade.change(trade_year::layout(), trade.year_record(), tax_year, [&](Record& record) {
    bring_forward(record, trade_year::kLossBroughtForward, carried.losses,
                  word_of(trade, "loss_brought_forward", carried.is_known), {}, is_0_meant);
  });
  auto basis = trade.basis_data(tax_year);
  mm_buffer transition_profit = basis.GetTransitionProfitBroughtForward();
  const bool is_known = is_positive(carried.transition_profit),
             is_lowered = is_below(transition_profit, carried.transition_profit);
  if (!bring_forward(transition_profit, carried.transition_profit,
                     word_of(trade, "transition_profit_brought_forward", is_known),
                     advice_on_transition_profit(trade, tax_year, is_lowered), is_0_meant)) {
    return;
  }
  basis.SetTransitionProfitBroughtForward(transition_profit);
  PersonalTax::Data::TradeBasisDA(trade.client(), tax_year, trade.number()).Write(basis);
}

const CarriedAmount kAmountsOfSoleTrades{has_trade, carry_sole_trades_forward};
const CarriedAmount kAmountsOfPartnerships{has_partnership, carry_partnerships_forward};

}  // namespace quay
