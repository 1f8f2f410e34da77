#include "trading/averaging/averaging_records.h"

#include <algorithm>
#include <vector>

#include "prepare/brought_forward.h"
#include "records/client_years.h"
#include "records/fields/calculation_details.h"
#include "records/fields/self_employment.h"
#include "store/trade_figures.h"
#include "trading/sole_trade_year.h"

namespace quay {
namespace {

using PersonalTax::AveragingYearEntry, PersonalTax::FarmersAveragingCalc;

double pounds(const Record& entered, MoneyField field) {
  return to_pounds(entered.money(field), kRoundNearest).amount;
}

AveragingYearEntry read_claim(const Trade& trade, int tax_year) {
  using namespace trade_year;
  const Record entered = trade.entered_for(tax_year);
  AveragingYearEntry entry{tax_year};
  entry.claims_averaging = PersonalTax::Data::averaging_is_calculated(entered.money(kAveragingAdjustment));
  if (!entry.claims_averaging) entry.entered_adjustment = pounds(entered, kAveragingAdjustment);
  if (entered.integer(kAveragingYears) > 0) entry.period_length = entered.integer(kAveragingYears);
  entry.losses_brought_forward = pounds(entered, kLossBroughtForward);
  if (entered.yes(kSetsLossAgainstAveragedYears)) {
    std::ranges::transform(kLossAgainstEachAveragedYear, entry.losses_carried_back.begin(),
                           [&](MoneyField field) { return pounds(entered, field); });
  }
  return entry;
}

// Years that the claim needs, with its own.
int reach_of(const AveragingYearEntry& entry) {
  return entry.claims_averaging ? std::clamp(entry.period_length, 1, kLongAveragingPeriod) : 1;
}

void add_figures(AveragingYearEntry& entry, const Trade& trade) {
  const auto year = year_of_business(trade, entry.tax_year);
  if (!year || year->lacks_accounts) return;
  entry.has_figures = true;
  entry.uses_cash_basis = is_on_cash_basis(*year);
  entry.profit = year->figures.profit;
  entry.losses_used = year->result.loss_against_profit;
  entry.carries_own_loss_back = is_positive(year->result.loss_uses.carried_back);
}

// Without any claim, the accounts aren't looked at.
std::vector<AveragingYearEntry> read_years(const Trade& trade, int tax_year, int period) {
  const TradeDates dates = trade.dates(tax_year);
  const std::vector<int> held = years_of_client(trade.client().id);
  std::vector<AveragingYearEntry> entries;
  for (int year = tax_year, oldest = tax_year - period + 1; year >= oldest; --year) {
    AveragingYearEntry& entry = entries.emplace_back(read_claim(trade, year));
    oldest = std::min(oldest, year - reach_of(entry) + 1);
    entry.is_held = std::ranges::find(held, year) != held.end();
    entry.is_first = dates.joined >= tax_year_start(year);
    entry.is_last = dates.left != kNoDate && dates.left <= tax_year_end(year);
    if (entry.is_held && period > 1) add_figures(entry, trade);
  }
  return entries;
}

}  // namespace

FarmersAveragingCalc read_averaging_claims(const PMCO_INT_REF& client, int tax_year, int least_period) {
  const std::vector<Trade> trades = trades_of(client);
  // A trade without a claim this year may have had one that changed the tax of the years that another's reaches.
  int period = least_period;
  for (const Trade& trade : trades) period = std::max(period, reach_of(read_claim(trade, tax_year)));
  FarmersAveragingCalc calc(tax_year);
  for (const Trade& trade : trades) {
    calc.AddInvolvement({trade.number(),
                         trade.name(),
                         trade.is_partnership(),
                         {read_years(trade, tax_year, period), trade.is_partnership()}});
  }
  return calc;
}

bool has_averaging_claim(const PMCO_INT_REF& client, int tax_year) {
  return std::ranges::any_of(trades_of(client), [&](const Trade& trade) {
    const AveragingYearEntry entry = read_claim(trade, tax_year);
    return entry.claims_averaging || !is_zero(entry.entered_adjustment);
  });
}

void StoreAveragingAdjustments(const PMCO_INT_REF& client, const FarmersAveragingCalc& calc) {
  using namespace trade_year;
  for (const FarmersAveragingCalc::Involvement& each : calc.GetInvolvements()) {
    if (!each.logic.GetCalcAveraging()) continue;
    for (const Trade& trade : trades_of(client)) {
      if (trade.number() != each.number) continue;
      trade.change(layout(), trade.year_record(), calc.GetTaxYear(), [&](Record& record) {
        record.set_money(kAveragingAdjustment, {each.logic.GetAveragingAdjustment(), 0, mm_buffer::kComputed});
        record.set_money(kLossAgainstAveragedYears, each.logic.GetTotalLossesCarriedBack());
      });
    }
  }
}

void StoreTaxOverpayment(const PMCO_INT_REF& client, const FarmersAveragingCalc& calc) {
  using namespace calculation_details;
  // A trade that was removed may have left its figure behind.
  if (calc.GetInvolvements().empty() && !has_year_record(client.id, calc.GetTaxYear(), kRecord)) return;
  bring_forward(client.id, calc.GetTaxYear(), kRecord, kOverpaidByAveraging,
                calc.has_all_liabilities() ? calc.GetTaxOverpayment() : 0);
}

}  // namespace quay
