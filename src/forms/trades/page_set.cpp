#include "forms/trades/page_set.h"

#include <algorithm>

#include "platform/settings/settings.h"
#include "records/fields/self_employment.h"
#include "rules/tax_years.h"

namespace quay::forms::self_employment {
namespace {

void add_rounded(Record& total, const Record& entered, std::span<const MoneyField> fields) {
  for (const MoneyField field : fields) total.add(field, to_pounds(entered.money(field), kRoundNearest));
}

void AddAccountPeriodTotals(TradeAccounts& total, const TradeAccounts& earlier) {
  total.period.start = earlier.period.start;
  for (double TradeAccounts::*figure : std::initializer_list<double TradeAccounts::*>{
           &TradeAccounts::turnover, &TradeAccounts::other_income, &TradeAccounts::direct_costs,
           &TradeAccounts::total_expenses, &TradeAccounts::disallowable, &TradeAccounts::additions,
           &TradeAccounts::deductions, &TradeAccounts::adjusted_result, &TradeAccounts::capital_allowances,
           &TradeAccounts::balancing_charges}) {
    total.*figure += earlier.*figure;
  }
  total.has_only_result |= earlier.has_only_result;
}

void add_expenses(Record& total, const Record& entered) {
  using namespace trade_accounts;
  add_rounded(total, entered, kDirectCosts);
  add_rounded(total, entered, kExpenses);
  add_rounded(total, entered, kDisallowable);
}

void add_allowances(Record& total, const Record& entered) {
  using namespace capital_allowances;
  add_rounded(total, entered, kAllowancesUntil2007);
  add_rounded(total, entered, kChargesUntil2007);
  if (entered.yes(kIncludesEnhancedAllowances)) total.set_yes(kIncludesEnhancedAllowances, true);
}

void add_balance_sheet(Record& total, const Record& entered, bool is_first, bool is_last) {
  using namespace trade_balance_sheet;
  add_rounded(total, entered, std::array{kCapitalIntroduced, kDrawings});
  if (is_first) add_rounded(total, entered, std::array{kOpeningCapital});
  if (!is_last) return;
  add_rounded(total, entered, kAssets);
  add_rounded(total, entered, kLiabilities);
}

// The practice's choice: whoever entered expenses gets the full pages.
bool short_accounts_only_without_expenses() {
  const auto configuration = config_read();
  const auto settings = configuration ? IniFile::open(configuration->data_directory / "TT.INI") : std::nullopt;
  return settings && settings->get_bool("PTAX", "Under15K", false);
}

}  // namespace

ShownAccounts AggregateAccountPeriods(const Trade& trade, std::span<const TradeAccounts> periods) {
  const TradeAccounts& last = periods.front();
  ShownAccounts shown{last, trade.read(business_details::layout(), business_details::kRecord, last.period.number),
                      Record(trade_accounts::layout()), Record(capital_allowances::layout()),
                      Record(trade_balance_sheet::layout())};
  for (const TradeAccounts& each : periods) {
    const std::int32_t number = each.period.number;
    const Record accounts = trade.read(trade_accounts::layout(), trade_accounts::kRecord, number);
    if (&each == &last) {
      shown.accounts.set_letter(trade_accounts::kExcludesVat, accounts.letter(trade_accounts::kExcludesVat));
    } else {
      AddAccountPeriodTotals(shown.figures, each);
    }
    add_expenses(shown.accounts, accounts);
    add_allowances(shown.allowances, trade.read(capital_allowances::layout(), capital_allowances::kRecord, number));
    add_balance_sheet(shown.balance_sheet,
                      trade.read(trade_balance_sheet::layout(), trade_balance_sheet::kRecord, number),
                      &each == &periods.back(), &each == &last);
  }
  return shown;
}

std::vector<TradeAccounts> periods_of(const SoleTradeYear& year) {
  std::vector<TradeAccounts> periods(year.periods.rbegin(), year.periods.rend());
  for (auto each = year.relevant_periods.rbegin(); each != year.relevant_periods.rend(); ++each) {
    if (each->period.number != year.periods.front().period.number) periods.push_back(*each);
  }
  return periods;
}

bool PageSet::shows_workings() const {
  return !entered.get_SpecialArrangements() || year.tax_year() >= 2004;
}

bool PageSet::IsShortTurnover() const {
  constexpr double kLimit = 15000;
  constexpr int kYear = 365;
  const Period& days = figures.period;
  const mm_buffer limit = IsTwelveMonthPeriod(days) ? kLimit : apportion(kLimit, days.days(), kYear);
  if (figures.asks_for_full_pages || !is_below(figures.turnover + figures.other_income + figures.additions, limit))
    return false;
  return !short_accounts_only_without_expenses() ||
         is_zero(figures.total_expenses + figures.disallowable + figures.deductions);
}

double PageSet::result() const {
  return year.tax_year() == kFirstTaxYear ? figures.adjusted_result : figures.result();
}

}  // namespace quay::forms::self_employment
