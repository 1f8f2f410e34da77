#include "trading/sole_trade_step.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "platform/text/text.h"
#include "prepare/losses_carried_back.h"
#include "prepare/other_income.h"
#include "records/fields/main_return.h"
#include "records/fields/self_employment.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "store/trade_figures.h"
#include "taxdata/tax_data.h"
#include "trading/national_insurance.h"
#include "trading/sole_trade_records.h"
#include "trading/taxed_income.h"

namespace quay {
namespace {

// The short pages

constexpr const char* kVatThreshold = "vat_registration_threshold_at_start_of_year";

// For as many days as the accounts have.
double part_of_yearly_limit(double limit, const Period& accounts) {
  const int year = twelve_months_to(accounts.end).days();
  return apportion(limit, std::min(accounts.days(), year), year).amount;
}

// The turnover from which a business must register for VAT.
double get_FullSoleTradeTurnoverThreshold(const RatesData& rates, const Period& accounts) {
  return part_of_yearly_limit(rates.figure(kVatThreshold), accounts);
}

bool is_the_basis_period(const Period& accounts, const BasisPeriod& basis) {
  if (basis.tax_year >= kFirstYearOfTaxYearBasis || accounts == basis.dates) return true;
  return basis.tax_year == kTransitionYear && IsLateAccountingDate(accounts.end) &&
         basis.dates.end - accounts.end <= kDaysAfterMarch && basis.dates.start - accounts.start <= kDaysAfterMarch;
}

bool FullFormRequired(const TradeAccounts& accounts, const SoleTradeYear& year) {
  const Period& days = accounts.period;
  const bool is_whole = accounts.counts_as_twelve_months || IsTwelveMonthPeriod(days) ||
                        days.start == year.dates.joined || days.end == year.dates.left;
  return !is_whole || !is_the_basis_period(days, year.basis) || accounts.accounting_date_changed_for_good ||
         accounts.asks_for_full_pages || !is_zero(accounts.deductions) ||
         PersonalTax::Data::read_account_period(year.trade.involvement(), accounts.period.number).get_OnLastReturn() ||
         !is_below(accounts.has_only_result ? accounts.additions : accounts.turnover,
                   get_FullSoleTradeTurnoverThreshold(year_rates(), days));
}

bool FullFormRequired(const SoleTradeYear& year, const CalcClass4Nic& class_4) {
  const mm_buffer without_a_box[] = {year.figures.adjustment,
                                     year.figures.overlap_used.profit,
                                     year.result.transition_profit,
                                     year.claims.averaging_adjustment,
                                     year.claims.disguised_remuneration,
                                     year.change_of_basis.of_year(),
                                     year.deducted_by_contractors,
                                     year.other_tax_deducted,
                                     year.entered.money(trade_year::kProfitUnderForeignIncomeClaim),
                                     year.entered.money(trade_year::kLossUnderForeignIncomeClaim),
                                     class_4.GetInvolvementAdjustments(year.trade.number())};
  return year.periods_excluded || !std::ranges::all_of(without_a_box, is_zero) ||
         std::ranges::any_of(year.periods_on_return(),
                             [&](const TradeAccounts& accounts) { return FullFormRequired(accounts, year); });
}

// It would be lost with the pages of a trade that the trading allowance leaves nothing to tax of.
bool has_more_to_tell_than_income(const SoleTradeYear& year) {
  return is_positive(year.deducted_by_contractors + year.other_tax_deducted + year.result.loss_against_profit) ||
         CalcClass2Nic(year.trade.client().id, year.tax_year()).get_VoluntaryPayments();
}

void choose_pages(std::span<const SoleTradeYear> years) {
  CalcClass4Nic& class_4 = GetC4nicObject();
  class_4.Reset();
  class_4.InitSelfEmpFigures();
  for (const SoleTradeYear& year : years) {
    const std::int32_t number = year.trade.number();
    const auto periods = year.periods_on_return();
    class_4.involvement(number);  // a trade that leaves its profit to a partnership isn't in the list yet
    class_4.set_InvolvementTotalOffsetFullFormsRequired(number, FullFormRequired(year, class_4));
    class_4.set_InvolvementTotalOffsetTradingAllowanceClaimed(
        number,
        std::ranges::any_of(periods, [](const TradeAccounts& each) { return each.trading_allowance.has_value(); }));
    class_4.set_InvolvementTotalOffsetTradingAllowanceFormsRequired(
        number, has_more_to_tell_than_income(year) ||
                    std::ranges::any_of(periods, &TradeAccounts::wants_pages_despite_allowance));
  }
}

// Until 2007: one set for each accounting period.
int count_page_sets(const SoleTradeYear& year) {
  if (year.figures.rule == BasisRule::kTransitionalOfTwoYears) return 1;
  const auto is_another = [&](const TradeAccounts& accounts) {
    return accounts.period.number != year.periods.front().period.number;
  };
  return static_cast<int>(std::ssize(year.periods) + std::ranges::count_if(year.relevant_periods, is_another));
}

void count_pages(std::span<const SoleTradeYear> years, int tax_year) {
  if (tax_year >= kFirstYearOfNewReturn) return choose_pages(years);
  int sets = 0;
  for (const SoleTradeYear& year : years) sets += count_page_sets(year);
  main_return_areas().main_return.set_integer(main_return_page::kSelfEmploymentPages, sets);
}

// What the trading allowance takes the place of: one for all trades and casual earnings (ITTOIA 2005 Part 6A).
struct AllTrades {
  double income = 0, expenses = 0;
  double claimed = 0;
  double taxed = 0;  // the profit of those that don't claim it
};

// A profit below the limit for Class 2 earns none. Nor is one lost that a job earns.
bool loses_year_of_state_pension(const PMCO_INT_REF& client, int tax_year, double deduction) {
  CalcClass4Nic class_4(client.id, tax_year);
  class_4.Reset();
  const double least_profit = year_rates().GetNICs()[kClass2ProfitsThreshold];
  if (has_job_for_state_pension() || class_4.ExceptionApplies(Class4NicPage::kAny)) return false;
  double profit = 0;
  for (const Trade& trade : trades_of(client)) {
    if (const auto year = year_of_business(trade, tax_year)) profit += year->result.trading_profit;
  }
  return !is_below(profit, least_profit) && is_below(profit - deduction, least_profit);
}

void warn_of_unclaimed_allowance(std::span<const SoleTradeYear> years) {
  if (years.front().tax_year() < kFirstYearOfTradingAllowance) return;
  AllTrades all;
  for (const SoleTradeYear& year : years) {
    for (const TradeAccounts& accounts : year.periods_on_return()) {
      if (accounts.has_only_result || accounts.declines_trading_allowance) return;
      const double income = accounts.receipts();
      const double expenses = accounts.costs();
      all.income += income;
      all.expenses += expenses;
      all.claimed += accounts.allowance_used();
      if (!accounts.trading_allowance) all.taxed += income - expenses;
    }
  }
  if (!is_below(all.expenses, kMostTradingAllowance)) return;
  const bool covers_trades = !is_above(all.income, all.claimed);
  const CasualEarnings casual = casual_earnings();
  all.income += casual.income;
  (is_positive(all.claimed) ? all.claimed : all.expenses) += casual.expenses;
  if (!is_below(all.expenses, std::min(all.income, kMostTradingAllowance))) return;
  if (is_above(all.income, kMostTradingAllowance)) {
    const double left = kMostTradingAllowance - all.claimed;
    if (!is_positive(left)) return;
    if (covers_trades) {
      warn_about_return(strprintf(
          "£%.0f of the trading allowance is left for the casual earnings: add it to their \"expenses\".", left));
      return;
    }
    const bool loses_year =
        loses_year_of_state_pension(years.front().trade.client(), years.front().tax_year(), left - all.expenses);
    warn_about_return(
        strprintf("Exception: Client has trading expenses of less than £1,000 but has not claimed the trading income "
                  "allowance on all accounting periods.\nEnter up to £%s as \"trading_allowance\" in the accounts, in "
                  "place of the expenses, or 0 %s%s.",
                  is_positive(all.claimed) ? strprintf("%.0f more", left).c_str() : "1,000",
                  loses_year ? "to keep the year of state pension that this profit earns" : "if it isn't wanted",
                  kPaymentsWithoutAllowance));
  } else if (is_positive(all.taxed)) {
    warn_about_return(
        strprintf("Takings of up to £1,000 a year, of all trades together, are exempt, but these are taxed. Enter them "
                  "as \"trading_allowance\" in the accounts, or 0 to have them taxed%s.",
                  kPaymentsWithoutAllowance));
  }
}

void check_trading_allowance(std::span<const SoleTradeYear> years) {
  warn_of_unclaimed_allowance(years);
  double allowances = 0, costs = 0;
  bool is_declined = false;
  for (const SoleTradeYear& year : years) {
    allowances += largest_trading_allowance(year);
    for (const TradeAccounts& accounts : year.periods_on_return()) {
      costs += accounts.costs();
      is_declined |= accounts.declines_trading_allowance;
    }
  }
  if (is_positive(allowances)) allowances += casual_earnings().expenses;
  if (is_above(allowances, kMostTradingAllowance)) {
    warn_about_return("Exception: Client has claimed trading income allowance that exceeds £1000. Please amend.");
  }
  if (claims_allowance_beside_expenses(years)) {
    warn_about_return(
        strprintf("The trading allowance is claimed beside the expenses of another trade. Both are deducted here: take "
                  "the %s out.",
                  is_declined || !is_below(costs, kMostTradingAllowance) ? "allowance" : "expenses"));
  }
}

// The turnover from which HMRC asks for each kind of expense.
double limit_for_one_sum_of_expenses(int tax_year) {
  if (tax_year < kFirstYearOfNewReturn) return 15'000;
  return tax_year < 2010 ? 30'000 : year_rates().figure(kVatThreshold);
}

void check_sums_of_expenses(std::span<const SoleTradeYear> years) {
  for (const SoleTradeYear& year : years) {
    const double limit = limit_for_one_sum_of_expenses(year.tax_year());
    for (const TradeAccounts& accounts : year.periods_on_return()) {
      if (!accounts.has_one_sum_of_expenses) continue;
      if (is_below(accounts.turnover, part_of_yearly_limit(limit, accounts.period))) continue;
      warn_about_return(
          strprintf("The accounts of %s to %s give their expenses as one sum. HMRC takes that only below a turnover of "
                    "£%.0f a year: enter each kind of expense in place of \"total\".",
                    year.trade.name().c_str(), long_date(accounts.period.end).c_str(), limit));
    }
  }
}

void hand_over_turnover(std::span<const SoleTradeYear> years) {
  double turnover = 0, other_income = 0;
  for (const SoleTradeYear& year : years) {
    for (const TradeAccounts& accounts : year.periods_on_return()) {
      turnover += accounts.turnover;
      other_income += accounts.other_income;
    }
  }
  tax_data().SelfEmploymentFigures[SelfEmploymentFigure::kTurnover] = turnover;
  tax_data().SelfEmploymentFigures[SelfEmploymentFigure::kOtherIncome] = other_income;
}

// A pass may have to do without a source that bore foreign tax, to learn what UK tax it adds.
void record_taxed_income(const SoleTradeYear& year) {
  using namespace trade_page;
  if (year.periods_excluded) return;
  const mm_buffer left_out = RecordTradeIncomeTaxedAtSource(year.trade, year.tax_year()).profit;
  Record page(layout());
  const std::int32_t client = year.trade.client().id;
  if (is_zero(left_out) || !read_return_record(page, client, kRecord, year.trade.business())) return;
  page.add(kProfit, minus(left_out));
  page.add(kTradingProfit, minus(left_out));
  write_return_record(page, client, kRecord, year.trade.business());
}

}  // namespace

void ComputeSoleTradeIncome(const PMCO_INT_REF& client, int tax_year, const PersonalTax::Adjustments* adjustments) {
  tax_change_of_basis_of_ended_trades(client, tax_year);
  write_basis_period_marker(client.id, tax_year);
  GetC4nicObject().reset_InvolvementTotalOffsetList();
  std::vector<SoleTradeYear> years = sole_trade_years(client, tax_year, adjustments);
  for (const SoleTradeYear& year : years) {
    for (const Warning& warning : year.warnings) excep_save(warning.code, kNoKind, warning.text);
  }
  std::erase_if(years, [](const SoleTradeYear& year) { return year.lacks_accounts; });
  if (years.empty()) return;

  const bool writes_back = run_writes_back(adjustments);
  WriteBasisPeriodRecords(years);
  for (const SoleTradeYear& year : years) {
    write_change_of_basis(year.trade, tax_year, year.change_of_basis, writes_back);
    WriteTradeScheduleLines(year);
    record_taxed_income(year);
    warn_of_loss_carried_back(year.trade.name(), SavedTax::kIncomeTaxAndClass4, loss_against_earlier_years(year));
    if (writes_back) write_back(year, year.result.loss_left);
  }
  check_trading_allowance(years);
  check_sums_of_expenses(years);
  hand_over_turnover(years);
  count_pages(years, tax_year);
  WriteBasisDiagnostics(current_client().client_reference, years);
  if (adjustments) return;
  WriteMigrationBasisRecords(tax_year, years);
  UpdateTransitionPeriodStartDates(years);
}

}  // namespace quay
