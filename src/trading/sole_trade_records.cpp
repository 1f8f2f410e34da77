#include "trading/sole_trade_records.h"

#include <map>
#include <set>

#include "records/fields/self_employment.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "store/practice_access.h"
#include "trading/carried_amounts.h"
#include "trading/migration_records.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

mm_buffer computed(double amount) {
  return is_zero(amount) ? mm_buffer() : mm_buffer(amount, 0, mm_buffer::kComputed);
}

int kind_of_business(const SoleTradeYear& year) {
  return year.as_partner ? BusinessData::kPartnership : BusinessData::kSoleTrade;
}

void set_result(Record& page, double result) {
  page.set_money(trade_figures::kProfit, not_below_zero(result));
  page.set_money(trade_figures::kLoss, not_below_zero(-result));
}

void set_trading_allowance(Record& page, const PeriodAccounts& accounts) {
  page.set_integer(trade_figures::kClaimsTradingAllowance, accounts.trading_allowance.has_value());
  page.set_money(trade_figures::kTradingAllowance, accounts.trading_allowance.value_or(0));
}

void set_dates(Record& page, const SoleTradeYear& year) {
  using namespace basis_period_page;
  page.set_date(kJoined, year.dates.joined);
  page.set_date(kLeft, year.dates.left);
  page.set_date(kStart, year.basis.dates.start);
  page.set_date(kEnd, year.basis.dates.end);
  page.set_date(kPreviousEnd, year.basis.previous_end);
  page.set_integer(kYearOfTrade, static_cast<int>(year.basis.year_of_trade));
  page.set_integer(kRule, static_cast<int>(year.figures.rule));
  page.set_integer(kBusinessKind, kind_of_business(year));
  page.set_integer(kPeriodsExcluded, year.periods_excluded);
}

void set_basis_profit(Record& page, const SoleTradeYear& year) {
  using namespace basis_period_page;
  const BasisProfit& figures = year.figures;
  page.set_money(kProfit, figures.apportioned);
  page.set_money(kLoss, figures.apportioned_loss);
  if (year.tax_year() >= kFirstYearOfTaxYearBasis) set_result(page, figures.profit - figures.loss);
  page.set_money(kCapitalAllowances, figures.capital_allowances);
  page.set_money(kBalancingCharges, figures.balancing_charges);
  page.set_money(kBasisAdjustment,
                 {figures.adjustment, 0, entered_basis_adjustment(year) ? std::uint8_t() : mm_buffer::kComputed});
  set_trading_allowance(page, year.periods[figures.deciding]);
  page.set_real(kOverlapArising, figures.overlap_arising.profit);
  page.set_integer(kOverlapDaysArising, figures.overlap_arising.days);
  page.set_real(kOverlapUsed, figures.overlap_used.profit);
  page.set_integer(kOverlapDaysUsed, figures.overlap_used.days);
}

void set_transition(Record& page, const SoleTradeYear& year) {
  using namespace basis_period_page;
  page.set_money(kLossAgainstTransitionProfit, year.result.loss_against_transition_profit);
  if (!year.figures.transition) return page.set_money(kTransitionProfit, year.result.transition_profit);
  const TransitionPart& part = *year.figures.transition;
  page.set_integer(kIsTransition, 1);
  page.set_integer(kTransitionPartDays, year.basis.transition_part->days());
  page.set_money(kTransitionPartProfit, part.result);
  page.set_money(kOverlapAgainstTransitionPart, year.figures.overlap_used.profit);
  page.set_money(kTransitionPartAfterOverlap, part.after_overlap);
  page.set_money(kTransitionProfit, part.to_spread);
  page.set_money(kTransitionProfitOf2024, year.result.transition_profit);
  page.set_money(kProfitOfTransitionYear, year.figures.profit + year.result.transition_profit);
}

void set_tax_year_figures(Record& page, const SoleTradeYear& year) {
  using namespace basis_period_page;
  const TradeYear& result = year.result;
  page.set_money(kAveragingAdjustment, year.claims.averaging_adjustment);
  page.set_money(kOtherBusinessIncome, year.claims.other_business_income);
  page.set_money(kDisguisedRemuneration, year.claims.disguised_remuneration);
  page.set_money(kProfitUnderForeignIncomeClaim, year.profit_under_foreign_income_claim);
  page.set_money(kLossUnderForeignIncomeClaim, result.loss_uses.under_foreign_income_claim);
  page.set_money(kLossAgainstIncome, result.loss_uses.against_income);
  page.set_money(kLossCarriedBack, result.loss_uses.carried_back);
  page.set_money(kLossCarriedForward, result.loss_left);
  page.set_money(kLossBroughtForward, year.claims.loss_brought_forward);
  page.set_money(kLossBroughtForwardUsed, result.loss_against_profit);
  page.set_money(kTradingProfit, result.trading_profit);
  page.set_money(kDeductedByContractors, year.deducted_by_contractors);
}

// The partnership's pages tax it, as an adjustment of theirs, and have the losses.
void leave_profit_to_partnership(Record& page) {
  using namespace basis_period_page;
  page.set_money(kBasisAdjustment, page.money(kProfit));
  for (const MoneyField field : {kProfit, kTradingProfit, kLossAgainstIncome, kLossCarriedBack})
    page.set_money(field, {});
}

void add_to_trade(Record& trade, const SoleTradeYear& year) {
  using namespace trade_page;
  const Record basis = basis_period_page_of(year);
  for (const MoneyField field : {kProfit,
                                 kLoss,
                                 kBalancingCharges,
                                 kCapitalAllowances,
                                 kAveragingAdjustment,
                                 kLossAgainstIncome,
                                 kLossCarriedBack,
                                 kLossCarriedForward,
                                 kLossBroughtForward,
                                 kLossBroughtForwardUsed,
                                 kTradingProfit,
                                 kOtherBusinessIncome,
                                 kDeductedByContractors,
                                 kTransitionPartProfit,
                                 kOverlapAgainstTransitionPart,
                                 kTransitionPartAfterOverlap,
                                 kTransitionProfit,
                                 kTransitionProfitOf2024,
                                 kLossAgainstTransitionProfit,
                                 kProfitOfTransitionYear}) {
    trade.add(field, basis.money(field));
  }
  trade.add(kOtherTaxDeducted, year.other_tax_deducted);
}

// The trading allowance covers it, and nobody wants to see it.
bool needs_no_page(const TradeAccounts& accounts) {
  return accounts.trading_allowance && is_zero(accounts.gross_profit()) && is_zero(accounts.other_income) &&
         !accounts.wants_pages_despite_allowance;
}

}  // namespace

void write_basis_period_marker(std::int32_t client_id, int tax_year) {
  const std::int32_t words[] = {client_id, basis_period_marker::kRecord.number, tax_year, 0, 0, -1};  // key, then mark
  RawRecord marker(sizeof words);
  for (std::size_t i = 0; i < std::size(words); ++i) marker.put_long(i * sizeof words[0], words[i]);
  RecordFile& file = return_data();
  const int result = file.insert_raw(marker);
  if (result != status::Duplicate) check_written(file, op::Insert, result);  // a later pass of the run finds it there
}

std::int32_t write_basis_period(const SoleTradeYear& year, std::int32_t sequence) {
  using account_period_page::kIsFirst, account_period_page::kIsLast;
  const std::int32_t client = year.trade.client().id, business = year.trade.business();
  std::int32_t running_number = 0;
  const auto write_period = [&](const Record& page, const TradeAccounts& accounts) {
    write_return_record(page, client, account_period_page::kRecord, sequence, ++running_number, accounts.period.number);
  };
  write_return_record(basis_period_page_of(year), client, basis_period_page::kRecord, business, year.trade.number(),
                      sequence);
  for (std::size_t i = 0; i < year.periods.size(); ++i) {
    Record page = account_period_page_of(year.periods[i], year.figures.days_used[i]);
    page.set_integer(kIsFirst, i == 0 && year.relevant_periods.empty());
    page.set_integer(kIsLast, i >= year.figures.deciding);
    write_period(page, year.periods[i]);
  }
  if (!year.basis.relevant_period) return sequence + 1;

  write_return_record(relevant_period_page_of(year), client, relevant_period_page::kRecord, business, sequence,
                      sequence + 1);
  ++sequence;
  for (const TradeAccounts& accounts : year.relevant_periods) {
    Record page = account_period_page_of(accounts, accounts.period.DaysIn(*year.basis.relevant_period));
    page.set_integer(kIsFirst, &accounts == &year.relevant_periods.front());
    write_period(page, accounts);
  }
  return sequence + 1;
}

MigrationBasisPeriodCalcData basis_for_migration(const SoleTradeYear& year, const TradeAccounts& accounts) {
  MigrationBasisPeriodCalcData data;
  data.SetBusinessType(kind_of_business(year));
  data.SetAccountPeriodRecNo(accounts.period.number);
  data.SetPermanentAccountPeriodChange(accounts.accounting_date_changed_for_good);
  data.SetMultipleAccountPeriodChanges(accounts.accounting_date_changed_again);
  if (&accounts != &year.periods.back() || year.periods_excluded) return data;
  data.SetBasisPeriodStartDate(year.basis.dates.start);
  data.SetBasisPeriodEndDate(year.basis.dates.end);
  data.SetBasisPeriodAdjustment(year.figures.adjustment);
  data.SetOverlapProfitArising(to_pounds(year.figures.overlap_arising.profit, kRoundUp));
  data.SetOverlapReliefUsed(year.figures.overlap_used.profit);
  return data;
}

MigrationTransitionPeriodCalcData transition_for_migration(const SoleTradeYear& year, const TradeAccounts& accounts) {
  using namespace basis_period_page;
  const Record page = basis_period_page_of(year);
  MigrationTransitionPeriodCalcData data;
  data.SetBusinessType(kind_of_business(year));
  data.SetAccountPeriodRecNo(accounts.period.number);
  data.SetStep2ApportionedProfitLoss(page.money(kTransitionPartProfit));
  data.SetOverlapProfit(page.money(kOverlapAgainstTransitionPart));
  data.SetTPPTaxable(page.money(kTransitionProfitOf2024));
  data.SetLossBfwdUsedAgainstTPP(page.money(kLossAgainstTransitionProfit));
  data.SetLossBfwdUsedThisYear(page.money(kLossBroughtForwardUsed));
  data.SetProfitArising(page.money(kTransitionPartAfterOverlap));
  return data;
}

Record trade_page_of(std::span<const SoleTradeYear> years, std::int32_t business) {
  using namespace trade_page;
  Record page(layout());
  page.set_integer(kBusiness, business);
  page.set_integer(kIsFirstTrade, years.front().trade.business() == business);
  for (const SoleTradeYear& year : years) {
    if (year.trade.business() != business) continue;
    page.set_date(kCommenced, year.dates.commenced);
    page.set_date(kCeased, year.dates.ceased);
    page.set_date(kYearStart, tax_year_start(year.tax_year()));
    page.set_date(kYearEnd, tax_year_end(year.tax_year()));
    page.set_integer(kOpeningYearsOnActualBasis, year.dates.options.opening_years_on_actual_basis);
    page.set_integer(kClosingYearsOnActualBasis, year.dates.options.closing_years_on_actual_basis);
    page.set_integer(kCeasesUnderTransitionalRule, year.dates.options.ceases_under_transitional_rule);
    add_to_trade(page, year);
  }
  return page;
}

Record basis_period_page_of(const SoleTradeYear& year) {
  Record page(basis_period_page::layout());
  set_dates(page, year);
  set_basis_profit(page, year);
  set_transition(page, year);
  set_tax_year_figures(page, year);
  if (year.periods_excluded) leave_profit_to_partnership(page);
  return page;
}

Record relevant_period_page_of(const SoleTradeYear& year) {
  Record page(relevant_period_page::layout());
  page.set_date(relevant_period_page::kStart, year.basis.relevant_period->start);
  page.set_date(relevant_period_page::kEnd, year.basis.relevant_period->end);
  set_result(page, year.figures.relevant_result);
  return page;
}

Record account_period_page_of(const TradeAccounts& accounts, int days_used) {
  using namespace account_period_page;
  Record page(layout());
  page.set_date(kStart, accounts.period.start);
  page.set_date(kEnd, accounts.period.end);
  page.set_integer(kDaysUsed, days_used);
  page.set_real(kFactor, apportion(1, days_used, accounts.period.days()).amount);
  page.set_money(kGrossProfit, accounts.gross_profit());
  page.set_money(kTotalExpenses, accounts.total_expenses);
  page.set_money(kNetProfit, accounts.net_profit());
  page.set_money(kDisallowable, accounts.disallowable);
  page.set_money(kTotalAdditions, accounts.disallowable + accounts.additions);
  set_result(page, accounts.adjusted_result);
  page.set_money(kCapitalAllowances, accounts.capital_allowances);
  page.set_money(kBalancingCharges, accounts.balancing_charges);
  set_trading_allowance(page, accounts);
  return page;
}

void WriteBasisPeriodRecords(std::span<const SoleTradeYear> years) {
  std::int32_t sequence = 1;
  std::set<std::int32_t> businesses;
  for (const SoleTradeYear& year : years) {
    sequence = write_basis_period(year, sequence);
    const std::int32_t business = year.trade.business();
    if (!businesses.insert(business).second) continue;
    write_return_record(trade_page_of(years, business), year.trade.client().id, trade_page::kRecord, business);
  }
}

void write_back(const SoleTradeYear& year, const mm_buffer& loss_left) {
  const Trade& trade = year.trade;
  const Overlap carried = carried_forward(year).overlap;
  bring_overlap_forward(trade, year.tax_year() + 1, carried);
  trade.change(trade_year::layout(), trade.year_record(), year.tax_year(), [&](Record& record) {
    record.set_money(trade_year::kLossCarriedForward, computed(loss_left.amount));
    record.set_money(trade_year::kLossBroughtForwardUsed, computed(year.result.loss_against_profit));
  });
  if (trade.is_partnership()) return;
  trade.change(trade_overlap::layout(), trade.overlap_record(), year.tax_year(), [&](Record& record) {
    record.set_integer(trade_overlap::kDaysRelieved, year.figures.overlap_used.days);
    record.set_money(trade_overlap::kRelieved, year.figures.overlap_used.profit);
    record.set_integer(trade_overlap::kDaysCarriedForward, carried.days);
    record.set_money(trade_overlap::kCarriedForward, carried.profit);
  });
}

void WriteMigrationBasisRecords(int tax_year, std::span<const SoleTradeYear> years) {
  if (tax_year < kFirstYearOfMigrationRecords) return;
  auto& [bases, transitions] = migration_records();
  std::map<std::int32_t, std::int32_t> written;  // for each business
  for (const SoleTradeYear& year : years) {
    const std::int32_t business = year.trade.business();
    for (const TradeAccounts& accounts : year.periods) {
      if (needs_no_page(accounts)) continue;
      const std::int32_t number = ++written[business];
      bases.emplace_back(basis_for_migration(year, accounts)).set_record_number(number, business);
      if (!year.figures.transition && tax_year < kFirstYearOfTaxYearBasis) continue;
      transitions.emplace_back(transition_for_migration(year, accounts)).set_record_number(number, business);
    }
  }
}

void UpdateTransitionPeriodStartDates(std::span<const SoleTradeYear> years) {
  for (const SoleTradeYear& year : years) {
    if (year.tax_year() != kTransitionYear) continue;
    TransitionYearTradeComputationData data;
    data.SetTransitionPeriodStartDate(year.basis.dates.start);
    TransitionYearTradeComputationDA(year.trade.client(), kTransitionYear, year.trade.number()).Update(data);
  }
}

}  // namespace quay
