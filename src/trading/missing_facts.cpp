#include "trading/missing_facts.h"

#include <algorithm>

#include "platform/text/text.h"
#include "prepare/brought_forward.h"
#include "records/client_years.h"
#include "records/fields/self_employment.h"
#include "rules/tax_years.h"
#include "taxdata/tax_data.h"
#include "trading/sole_trade_year.h"

namespace quay {
namespace {

bool has_accounts_for(const Trade& trade, int tax_year) {
  const auto year = year_of_business(trade, tax_year);
  return !year || !year->lacks_accounts;
}

// The practice holds the year in which it arose, or somebody entered it.
bool overlap_is_known(const SoleTradeYear& year, const std::vector<int>& years_held) {
  const Trade& trade = year.trade;
  const DayNumber start = year.dates.joined + year.dates.start_margin();
  const int year_of_overlap = 1 + (began_under_old_rules(year.dates) && start < tax_year_start(kYearOfTransitionalBasis)
                                       ? kYearOfTransitionalBasis
                                       : tax_year_of(start));
  return year.tax_year() <= year_of_overlap || std::ranges::any_of(years_held, [&](int held) {
           const Record overlap = trade.read(trade_overlap::layout(), trade.overlap_record(), held);
           return held == year_of_overlap || is_entered(overlap.money(trade_overlap::kBroughtForward));
         });
}

// Accounts to the end of the tax year never overlapped.
bool misses_overlap_relief(const SoleTradeYear& year, const std::vector<int>& years_held) {
  const BasisPeriod& basis = year.basis;
  const bool would_relieve = ComputeOverlapReliefUsed(basis, {.days = 1}).days > 0;
  return would_relieve && basis.previous_end != kNoDate && !IsLateAccountingDate(basis.previous_end) &&
         is_zero(year.overlap_brought_forward.profit) && !overlap_is_known(year, years_held);
}

// Without the accounts of 2024 the accounting date of the earliest ones has to tell.
bool may_have_had_transition_part(const SoleTradeYear& year) {
  const std::vector<AccountPeriod>& periods = year.dates.accounts.periods();
  if (year.dates.joined + year.dates.start_margin() >= tax_year_start(kTransitionYear) || periods.empty()) return false;
  const auto before = year.dates.accounts.FindAccountPeriodEndingIn({kNoDate, tax_year_end(kTransitionYear - 1)});
  return !IsLateAccountingDate(before.value_or(periods.front()).end);
}

bool misses_transition_profit(const SoleTradeYear& year, const std::vector<int>& years_held) {
  if (year.tax_year() < kFirstYearOfTaxYearBasis || year.tax_year() > kLastYearOfTransitionProfit) return false;
  return may_have_had_transition_part(year) && std::ranges::none_of(years_held, [&](int held) {
           return held == kTransitionYear ||
                  is_entered(year.trade.basis_data(held).GetTransitionProfitBroughtForward());
         });
}

void add_doubts(std::vector<std::string>& doubts, const SoleTradeYear& year, const std::vector<int>& years_held) {
  const auto doubt = [&](const std::string& text) { doubts.push_back(year.trade.name() + ":  " + text); };
  for (const int held : years_held) {
    if (held == year.tax_year() || has_accounts_for(year.trade, held)) continue;
    doubt(
        strprintf("no accounts cover tax year %d. Losses, overlap and transition profit are brought forward as if "
                  "none arose or were used in it.",
                  held));
  }
  for (const int earlier : year.change_of_basis.earlier_years) {
    if (std::ranges::count(years_held, earlier) > 0) continue;
    doubt(
        strprintf("the practice doesn't hold tax year %d, so its part of the catch-up charge or UITF 40 adjustment "
                  "counts as untaxed. Enter this year's part.",
                  earlier));
    break;
  }
  if (misses_overlap_relief(year, years_held)) {
    doubt("overlap relief is due in this year, but no overlap is known. Enter \"overlap_brought_forward\", be it 0.");
  }
  if (misses_transition_profit(year, years_held)) {
    doubt(
        "no transition profit of 2024 is known, so none is taxed. Enter \"transition_profit_brought_forward\", be "
        "it 0.");
  }
}

}  // namespace

MissingTradeFacts missing_trade_facts(const PMCO_INT_REF& client, int tax_year) {
  MissingTradeFacts missing;
  double against_gains = 0;
  for (const Trade& trade : trades_of(client)) {
    const auto year = year_of_business(trade, tax_year);
    if (!year) continue;
    against_gains += year->loss_against_gains;
    if (year->lacks_accounts) {
      for (const Warning& warning : year->warnings) missing.accounts.push_back(warning.text);
      continue;
    }
    std::vector<int> years_held = years_of_client(client.id);
    std::erase_if(years_held, [&](int held) { return held > tax_year; });
    add_doubts(missing.doubts, *year, years_held);
  }
  if (const mm_buffer rest = excess(trading_losses_against_gains(client, tax_year), against_gains); is_positive(rest)) {
    missing.doubts.push_back("Trading losses of " + Mega2Text(rest) +
                             " are set against gains, beyond what the trades have left of this year's losses. If they "
                             "are the next year's, enter them there as \"loss_carried_back\".");
  }
  return missing;
}

void warn_of_wasted_losses() {
  const double claimed = tax_data().result(Result::kLossesOfTrades) + tax_data().result(Result::kLossesOfPartnerships);
  const double income =
      tax_data().result(Result::kTotalIncomeOfAllSources) + tax_data().result(Result::kTransitionProfit);
  if (!is_above(claimed, income)) return;
  excep_save(kComputationWarning, kNoKind,
             strprintf("Trading losses of £%.0f are set against an income of £%.0f. Lower the claim, or the rest is "
                       "neither relieved nor carried forward.",
                       claimed, income));
}

}  // namespace quay
