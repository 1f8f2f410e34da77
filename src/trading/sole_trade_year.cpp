#include "trading/sole_trade_year.h"

#include "platform/text/text.h"
#include "prepare/brought_forward.h"
#include "records/fields/self_employment.h"

namespace quay {
namespace {

constexpr const char* kNoClass4 = "NIC may not be shown on the tax return or computation. Please check.";

void warn(SoleTradeYear& year, const std::string& text) {
  year.warnings.push_back({kComputationWarning, "", year.trade.name() + ":  " + text});
}

void warn_of_exception(SoleTradeYear& year, const std::string& text) {
  year.warnings.push_back({kTaxReturnWarning, "", text});
}

void lack_accounts(SoleTradeYear& year, const std::string& text) {
  year.lacks_accounts = true;
  warn(year, text);
}

bool is_sole_trade_in(const Trade& trade, const Period& days) {
  return !trade.is_partnership() || InvolvementsDoNotOverlap(trade, days);
}

TradeAccounts read_accounts(SoleTradeYear& year, const AccountPeriod& period) {
  const TradeAccounts accounts = ComputeAccountPeriodFigures(year.trade, period, year.tax_year());
  if (!accounts.were_entered) {
    warn(year, "no figures for period end " + short_date(period.end) + ". The Class 4 " + kNoClass4);
  }
  if (accounts.other_expenses_look_large) {
    warn_of_exception(year,
                      "Exception: The amount in other expenses is quite large.\n"
                      "Please check that accounting information has been transcribed to the correct boxes.\n"
                      "HMRC may investigate cases where there is a significant entry in other expenses.");
  }
  return accounts;
}

std::vector<TradeAccounts> attach_accounts(SoleTradeYear& year, const Period& days) {
  const AccountsCovering covering = AttachAccountPeriods(year.dates, days, year.tax_year());
  if (covering.gap == AccountsCovering::Gap::kAtStart) {
    lack_accounts(year, "no accounts covering period end " + short_date(days.start));
  } else if (covering.gap == AccountsCovering::Gap::kAtEnd) {
    lack_accounts(year, "no accounts covering " + short_date(days.end));
  }
  std::vector<TradeAccounts> periods;
  for (const AccountPeriod& period : covering.periods) {
    if (is_sole_trade_in(year.trade, period)) {
      periods.push_back(read_accounts(year, period));
    } else {
      year.periods_excluded = true;
    }
  }
  return periods;
}

void attach_all_accounts(SoleTradeYear& year) {
  const BasisPeriod& basis = year.basis;
  if (basis.lacks_accounting_dates || !basis.dates.is_set()) {
    return lack_accounts(year, std::string("Cannot establish the figures for the basis period because one or more "
                                           "account period is missing. The class 4 ") +
                                   kNoClass4);
  }
  year.periods = attach_accounts(year, basis.days_taxed);
  if (!basis.relevant_period || basis.relevant_period->days() == 0) return;
  year.relevant_periods = attach_accounts(year, *basis.relevant_period);
  if (basis.relevant_period_is_assumed) {
    warn(year,
         "Cannot establish start of relevant period for transition computation; assuming 12 months\n"
         "You should register all period ends after 6/4/93");
  }
}

double entered_pounds(const SoleTradeYear& year, MoneyField field) {
  return to_pounds(year.entered.money(field), kRoundNearest).amount;
}

void LoadTradeTaxYearFigures(SoleTradeYear& year, const PersonalTax::Adjustments* adjustments) {
  using namespace trade_year;
  const Trade& trade = year.trade;
  const auto entered = [&](MoneyField field) { return entered_pounds(year, field); };
  TradeClaims& claims = year.claims;
  if (const auto* averaging = FindFarmersAveragingAdjustment(adjustments, trade.number())) {
    claims.averaging_not_for_losses = to_pounds(averaging->amount, kRoundNearest).amount;
  }
  claims.averaging_adjustment = entered(kAveragingAdjustment) + claims.averaging_not_for_losses;
  claims.other_business_income = entered(kOtherBusinessIncome);
  claims.disguised_remuneration = entered(kDisguisedRemuneration);
  claims.loss_brought_forward = entered(kLossBroughtForward) - entered(kLossAgainstAveragedYears);
  claims.loss_uses = {entered(kLossUnderForeignIncomeClaim), entered(kLossAgainstIncome), entered(kLossCarriedBack),
                      entered(kLossUsedOtherwise)};
  const auto basis = trade.basis_data(year.tax_year());
  claims.transition_profit_brought_forward = basis.GetTransitionProfitBroughtForward().amount;
  claims.extra_transition_profit = basis.GetAcceleratedTransitionProfit().amount;

  const Record overlap = trade.read(trade_overlap::layout(), trade.overlap_record(), year.tax_year());
  year.overlap_brought_forward = {overlap.integer(trade_overlap::kDaysBroughtForward),
                                  to_pounds(overlap.money(trade_overlap::kBroughtForward), kRoundNearest).amount};
  const Record deducted = trade.read(trade_tax_deducted::layout(), trade_tax_deducted::kRecord, year.tax_year());
  year.deducted_by_contractors = deducted.money(trade_tax_deducted::kByContractors);
  year.other_tax_deducted = deducted.money(trade_tax_deducted::kOtherTax);
}

void work_out(SoleTradeYear& year) {
  const BasisAccounts accounts{{year.periods.begin(), year.periods.end()},
                               {year.relevant_periods.begin(), year.relevant_periods.end()},
                               year.overlap_brought_forward,
                               entered_pounds(year, trade_year::kBasisAdjustment),
                               year.periods.back().keeps_periods_apart};
  const BasisProfit& figures = year.figures = ComputeBasisPeriodFigures(year.dates, year.basis, accounts);
  const double before_allowances =
      figures.profit - figures.loss + figures.overlap_used.profit + year.periods[figures.deciding].net_allowances();
  year.change_of_basis = ComputeCatchUpCharge(year.trade, year.tax_year(), before_allowances);
  year.claims.change_of_basis = year.change_of_basis.of_year();
  year.result = ComputeTaxYearFigures(year.basis, figures, year.claims);
}

void check_claims(SoleTradeYear& year) {
  if (year.figures.allowance_hides_loss) {
    warn_of_exception(year,
                      "Exception: Trading allowance has been claimed where there is an adjusted loss in the period. "
                      "Check the loss does not exceed the amount of overlap relief claimed.");
  }
  const mm_buffer used = year.entered.money(trade_year::kLossBroughtForwardUsed);
  if (is_entered(used) && !is_equal(used, year.result.loss_against_profit)) {
    warn_of_exception(year, strprintf("Overwriting losses brought forward value in data entry of £%.2f with computed "
                                      "value £%.2f",
                                      used.amount, year.result.loss_against_profit));
  }
  if (is_above(year.claims.loss_uses.total(), year.result.loss)) {
    warn(year, strprintf("relief is claimed for a loss of £%.0f, but the year's loss is £%.0f. Only that is relieved.",
                         year.claims.loss_uses.total(), year.result.loss));
  }
}

}  // namespace

std::optional<SoleTradeYear> ComputeTradeBasisPeriods(const Trade& trade, int tax_year,
                                                      const PersonalTax::Adjustments* adjustments) {
  const TradeDates dates = trade.dates(tax_year);
  if (!dates.is_taxed_in(tax_year)) return std::nullopt;
  SoleTradeYear year{.trade = trade,
                     .dates = dates,
                     .basis = basis_period_of(dates, tax_year),
                     .entered = trade.entered_for(tax_year)};
  attach_all_accounts(year);
  if (trade.is_partnership() && year.periods.empty()) return std::nullopt;
  LoadTradeTaxYearFigures(year, adjustments);
  if (year.lacks_accounts) return year;
  work_out(year);
  check_claims(year);
  return year;
}

std::vector<SoleTradeYear> sole_trade_years(const PMCO_INT_REF& client, int tax_year,
                                            const PersonalTax::Adjustments* adjustments) {
  std::vector<SoleTradeYear> years;
  for (const Trade& trade : trades_of(client)) {
    if (auto year = ComputeTradeBasisPeriods(trade, tax_year, adjustments)) years.push_back(std::move(*year));
  }
  return years;
}

}  // namespace quay
