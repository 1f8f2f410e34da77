#include "trading/sole_trade_year.h"

#include "platform/text/text.h"
#include "prepare/brought_forward.h"
#include "records/fields/self_employment.h"
#include "rules/tax_years.h"
#include "store/capital_assets.h"
#include "store/page_notes.h"
#include "trading/taxed_income.h"

namespace quay {
namespace {

constexpr const char* kNoClass4 = "NIC may not be shown on the tax return or computation. Please check.";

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

// Their qualifying amount, most of what they receive, is entered as other expenses.
bool is_foster_carers(const Trade& trade) {
  return PersonalTax::Data::description_of_trade(trade.client(), trade.number()).get_FosterCarer();
}

TradeAccounts read_accounts(SoleTradeYear& year, const AccountPeriod& period) {
  const TradeAccounts accounts = is_sole_trade_in(year.trade, period)
                                     ? ComputeAccountPeriodFigures(year.trade, period, year.tax_year())
                                     : partners_accounts(year.trade, year.dates, period);
  if (!accounts.were_entered) {
    year.lacks_accounts |= period.number == 0;  // the time before the first accounts
    warn(year, "no figures for period end " + short_date(period.end) + ". The Class 4 " + kNoClass4);
  }
  if (accounts.other_expenses_look_large && !is_foster_carers(year.trade)) {
    warn_of_exception(year,
                      "Exception: The amount in other expenses is quite large.\n"
                      "Please check that accounting information has been transcribed to the correct boxes.\n"
                      "HMRC may investigate cases where there is a significant entry in other expenses.\n"
                      "If it is right, say \"other_expenses_checked\": true in the accounts.");
  }
  return accounts;
}

std::vector<TradeAccounts> attach_accounts(SoleTradeYear& year, const Period& days) {
  const AccountsCovering covering = AttachAccountPeriods(year.dates, days, year.tax_year());
  if (covering.gap == AccountsCovering::Gap::kAtStart) {
    lack_accounts(year, (year.as_partner ? "no figures found for period ending " : "no accounts covering period end ") +
                            short_date(days.start));
  } else if (covering.gap == AccountsCovering::Gap::kAtEnd) {
    lack_accounts(
        year, (year.as_partner ? "insufficient figures entered for basis period ending " : "no accounts covering ") +
                  short_date(days.end));
  } else if (days.end == year.dates.left && covering.periods.back().end < days.end) {
    warn(year, "the accounts end on " + short_date(covering.periods.back().end) +
                   ", so the days after them, to the end on " + short_date(days.end) +
                   ", bear no tax. If they made a profit or a loss, enter accounts up to that day.");
  }
  std::vector<TradeAccounts> periods;
  for (const AccountPeriod& period : covering.periods) {
    if (year.as_partner || is_sole_trade_in(year.trade, period)) {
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

BasisProfit basis_profit_of(const SoleTradeYear& year) {
  const BasisAccounts accounts{{year.periods.begin(), year.periods.end()},
                               {year.relevant_periods.begin(), year.relevant_periods.end()},
                               year.overlap_brought_forward,
                               entered_basis_adjustment(year),
                               year.periods.back().keeps_periods_apart};
  return ComputeBasisPeriodFigures(year.dates, year.basis, accounts);
}

// Under the old rules the firm was assessed, and the partner has a share of that in place of accounts.
void attach_share_of_assessment(SoleTradeYear& year) {
  if (year.basis.rule == BasisRule::kCurrentYear) year.basis.rule = BasisRule::kTransitional;  // joined in 1997
  year.basis.relevant_period.reset();
  if (!year.basis.dates.is_set()) year.basis.dates = days_of_tax_year(year.tax_year());
  TradeAccounts& share = year.periods.emplace_back();
  share.period = {year.basis.dates};
  share.adjusted_result = entered_pounds(year, trade_year::kShareUnderOldRules);
  if (!IsMegaSet(year.entered.money(trade_year::kShareUnderOldRules))) {
    warn(year, "the firm is taxed under the old rules, and no share of its profit is entered for this tax year.");
  }
}

void add_to_result(BasisProfit& figures, double amount) {
  const double result = figures.profit - figures.loss + amount;
  figures.profit = std::max(result, 0.0);
  figures.loss = std::max(-result, 0.0);
}

BasisProfit share_of_assessment(const SoleTradeYear& year) {
  const TradeAccounts& share = year.periods.front();
  BasisProfit figures;
  figures.rule = year.basis.rule;
  figures.days_used = {share.period.days()};
  figures.apportioned = share.profit();
  figures.apportioned_loss = share.loss();
  figures.adjustment = entered_pounds(year, trade_year::kBasisAdjustment);
  figures.overlap_carried_forward = year.overlap_brought_forward;
  add_to_result(figures, share.adjusted_result + figures.adjustment);
  return figures;
}

// The firm's accounts know nothing of these.
void add_partners_own_amounts(SoleTradeYear& year) {
  const int tax_year = year.tax_year();
  if (taxes_support_grants(tax_year)) {
    year.support_scheme_grant = support_scheme_grant_in(year.trade, year.periods.back().period, year.as_partner);
  }
  year.foreign_tax_as_expense = GetPartnershipForeignTaxDeduction(year.trade, tax_year);
  add_to_result(year.figures, year.support_scheme_grant - year.foreign_tax_as_expense);
}

// The client's businesses give up their losses in their order.
void set_loss_against_gains(SoleTradeYear& year) {
  if (!is_positive(year.result.loss_left)) return;
  double wanted = trading_losses_against_gains(year.trade.client(), year.tax_year());
  if (!is_positive(wanted)) return;
  for (const Trade& earlier : trades_of(year.trade.client())) {
    if (earlier.number() == year.trade.number()) break;
    if (const auto its_year = year_of_business(earlier, year.tax_year())) wanted -= its_year->loss_against_gains;
  }
  year.loss_against_gains = std::min(wanted, year.result.loss_left);
  year.claims.loss_uses.otherwise += year.loss_against_gains;
  year.result = ComputeTaxYearFigures(year.basis, year.figures, year.claims);
}

// A loss counts as a profit of nothing, so no average is below it: ITTOIA 2005 s221(5).
void cut_averaging_to_profit(SoleTradeYear& year) {
  if (!is_negative(year.figures.profit + year.claims.averaging_adjustment)) return;
  year.claims.averaging_adjustment = minus(year.figures.profit).amount;
  warn(year, strprintf("the averaging adjustment takes off more than the profit. Averaging makes no loss, so it is cut "
                       "to £%.0f: please check.",
                       year.figures.profit));
}

void work_out_tax_year(SoleTradeYear& year) {
  cut_averaging_to_profit(year);
  const BasisProfit& figures = year.figures;
  const double before_allowances =
      figures.profit - figures.loss + figures.overlap_used.profit + year.periods[figures.deciding].net_allowances();
  year.change_of_basis = ComputeCatchUpCharge(year.trade, year.tax_year(), before_allowances);
  year.claims.change_of_basis = year.change_of_basis.of_year();
  year.result = ComputeTaxYearFigures(year.basis, figures, year.claims);
  set_loss_against_gains(year);
}

// A greater claim would come off the client's other income.
void claim_relief_of_new_resident(SoleTradeYear& year) {
  const double claimed = entered_pounds(year, trade_year::kProfitUnderForeignIncomeClaim);
  year.profit_under_foreign_income_claim = std::min(claimed, std::max(year.result.trading_profit, 0.0));
  if (is_above(claimed, year.profit_under_foreign_income_claim)) {
    warn(year, strprintf("a new resident's relief is claimed for £%.0f, but only £%.0f can be relieved.", claimed,
                         year.profit_under_foreign_income_claim));
  }
}

void check_claims(SoleTradeYear& year) {
  claim_relief_of_new_resident(year);
  if (year.tax_year() < kFirstYearOfTaxYearBasis && is_positive(year.result.loss_uses.against_income) &&
      is_on_cash_basis(year)) {  // ITA 2007 s74E
    warn(year, "a loss on the cash basis can't be set against other income before 2025. Please check the claim.");
  }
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

std::optional<SoleTradeYear> begin_year(const Trade& trade, int tax_year) {
  const TradeDates dates = trade.dates(tax_year);
  if (!dates.is_taxed_in(tax_year)) return std::nullopt;
  return SoleTradeYear{.trade = trade,
                       .dates = dates,
                       .basis = basis_period_of(dates, tax_year),
                       .entered = trade.entered_for(tax_year)};
}

bool was_always_alone(const SoleTradeYear& year) {
  if (year.periods.empty())
    return InvolvementsDoNotOverlap(year.trade, {year.dates.joined, tax_year_end(year.tax_year())});
  return std::ranges::all_of(
      year.periods, [&](const TradeAccounts& accounts) { return is_sole_trade_in(year.trade, accounts.period); });
}

}  // namespace

void warn(SoleTradeYear& year, const std::string& text) {
  year.warnings.push_back({kComputationWarning, "", year.trade.name() + ":  " + text});
}

std::optional<SoleTradeYear> ComputeTradeBasisPeriods(const Trade& trade, int tax_year,
                                                      const PersonalTax::Adjustments* adjustments) {
  auto year = begin_year(trade, tax_year);
  if (!year) return year;
  attach_all_accounts(*year);
  if (trade.is_partnership() && year->periods.empty()) return std::nullopt;
  LoadTradeTaxYearFigures(*year, adjustments);
  if (year->lacks_accounts) return year;
  year->figures = basis_profit_of(*year);
  work_out_tax_year(*year);
  check_claims(*year);
  return year;
}

std::optional<SoleTradeYear> partners_trade_year(const Trade& trade, int tax_year,
                                                 const PersonalTax::Adjustments* adjustments) {
  auto year = trade.is_partnership() ? begin_year(trade, tax_year) : std::nullopt;
  if (!year) return year;
  year->as_partner = true;
  const bool has_own_basis_period = IsPartnershipOnCurrentYearBasis(year->dates, tax_year);
  if (has_own_basis_period) attach_all_accounts(*year);
  if (was_always_alone(*year)) return std::nullopt;
  if (!has_own_basis_period) attach_share_of_assessment(*year);
  LoadTradeTaxYearFigures(*year, adjustments);
  if (year->lacks_accounts) return year;
  year->figures = has_own_basis_period ? basis_profit_of(*year) : share_of_assessment(*year);
  add_partners_own_amounts(*year);
  work_out_tax_year(*year);
  check_claims(*year);
  return year;
}

std::optional<SoleTradeYear> year_of_business(const Trade& trade, int tax_year) {
  auto year = partners_trade_year(trade, tax_year, nullptr);
  return year ? year : ComputeTradeBasisPeriods(trade, tax_year);
}

std::optional<double> entered_basis_adjustment(const SoleTradeYear& year) {
  const mm_buffer entered = year.entered.money(trade_year::kBasisAdjustment);
  if (!is_entered(entered) || (year.basis.transition_part && is_zero(entered))) return std::nullopt;
  return to_pounds(entered, kRoundNearest).amount;
}

double loss_against_earlier_years(const SoleTradeYear& year) {
  const LossUses& uses = year.result.loss_uses;
  const bool has_terminal_loss = year.basis.year_of_trade == YearOfTrade::kClosing;  // ITA 2007 s89
  return uses.carried_back + (has_terminal_loss ? uses.otherwise - year.loss_against_gains : 0);
}

bool is_on_cash_basis(const SoleTradeYear& year) {
  using namespace business_details;
  const auto later = std::ranges::find_if(year.periods.begin() + 1, year.periods.end(), [&](const TradeAccounts& each) {
    return each.period.end > tax_year_end(year.tax_year());
  });
  const AccountPeriod& accounts = std::prev(later)->period;
  const Record details =
      year.trade.read(layout(), year.trade.is_partnership() ? kPartnersRecord : kRecord, accounts.number);
  const bool cash_is_usual = tax_year_of(accounts.end) >= kFirstYearOfTaxYearBasis;
  return cash_is_usual != (details.integer(kOtherThanUsualBasis) != 0);
}

double largest_trading_allowance(const SoleTradeYear& year) {
  double largest = 0;
  for (const TradeAccounts& accounts : year.periods_on_return()) {
    largest = std::max(largest, accounts.allowance_used());
  }
  return largest;
}

bool claims_allowance_beside_expenses(std::span<const SoleTradeYear> years) {
  bool has_allowance = false, has_expenses = false;
  for (const SoleTradeYear& year : years) {
    if (year.lacks_accounts) continue;
    const TradeAccounts& accounts = year.periods[year.figures.deciding];
    has_allowance |= accounts.trading_allowance.has_value();
    has_expenses |= !is_zero(accounts.direct_costs + accounts.total_expenses + accounts.capital_allowances);
  }
  return has_allowance && has_expenses;
}

double trading_losses_against_gains(const PMCO_INT_REF& client, int tax_year) {
  using namespace PersonalTax::Data;
  if (is_zero(data_of<CapitalAssetsYearDataDA>(client, tax_year).get_TradingLosses())) return 0;
  const auto gains = PersonalTax::gains_of(client, tax_year);
  return gains ? to_pounds(gains->year.losses_used.of_trade, kRoundNearest).amount : 0;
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
