#include "trading/missing_facts.h"

#include <algorithm>
#include <optional>

#include "engine/client/current_client.h"
#include "platform/text/text.h"
#include "prepare/brought_forward.h"
#include "prepare/other_income.h"
#include "records/client_years.h"
#include "records/fields/employment.h"
#include "records/fields/main_return.h"
#include "records/fields/partnership.h"
#include "records/fields/self_employment.h"
#include "records/session_files.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "store/class_4_details.h"
#include "store/employment.h"
#include "taxdata/tax_data.h"
#include "trading/carried_amounts.h"
#include "trading/national_insurance.h"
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

// The loss of a year that the practice doesn't hold. Nobody knows what claims have left of it.
double unheld_loss(const SoleTradeYear& year, const std::vector<int>& years_held) {
  const int year_before = year.tax_year() - 1;
  const bool is_known = std::ranges::count(years_held, year_before) > 0 || year_before < kFirstTaxYear ||
                        is_entered(year.entered.money(trade_year::kLossBroughtForward));
  const auto before = is_known ? std::nullopt : year_of_business(year.trade, year_before);
  return before && !before->lacks_accounts ? before->result.loss : 0;
}

// What tax years 2021 and 2022 together tax of the grant that stands in these accounts.
double grant_taxed(const SoleTradeYear& year, const AccountPeriod& period, double grant) {
  double taxed = 0;
  for (const int tax_year : kYearsOfSupportGrants) {
    if (!year.dates.is_taxed_in(tax_year)) continue;
    const Period days = basis_period_of(year.dates, tax_year).days_taxed;
    if (!year.as_partner) taxed += PeriodAccounts{period}.share(grant, period.DaysIn(days));
    if (year.as_partner && period.holds(days.end)) taxed += grant;
  }
  return taxed;
}

// The law taxes a grant whole in the tax year of its receipt (FA 2020 Sch 16 para 3), but it is entered with accounts.
std::vector<std::string> doubts_of_grants(const SoleTradeYear& year) {
  std::vector<std::string> doubts;
  if (!taxes_support_grants(year.tax_year())) return doubts;
  for (const AccountPeriod& period : year.dates.accounts.periods()) {
    const double grant = support_scheme_grant_in(year.trade, period, year.as_partner);
    if (is_zero(grant)) continue;
    const double taxed = grant_taxed(year, period, grant);
    if (is_equal(taxed, grant)) continue;
    doubts.push_back(
        strprintf("2021 and 2022 together tax £%.0f of the grant of £%.0f in the accounts to %s. Enter it as "
                  "\"other_business_income\" of the tax year in which it was received.",
                  taxed, grant, short_date(period.end).c_str()));
  }
  return doubts;
}

// What other trades and casual earnings leave of the year's one allowance.
double allowance_left_for(const SoleTradeYear& year) {
  double left = kMostTradingAllowance - casual_earnings().expenses;
  for (const SoleTradeYear& each : sole_trade_years(year.trade.client(), year.tax_year())) {
    if (!each.lacks_accounts && each.trade.number() != year.trade.number()) left -= largest_trading_allowance(each);
  }
  return left;
}

// A tax year has one allowance in place of its expenses, whatever accounts its basis period is made of: ITTOIA 2005
// s783AD, s783AI.
std::optional<std::string> doubt_of_trading_allowance(const SoleTradeYear& year) {
  constexpr double kShareOfOneDay = 3;  // which a leap day moves
  double claimed = 0, given = 0;
  bool has_expenses = false;
  for (const TradeAccounts& accounts : year.periods) {
    const int days = accounts.period.DaysIn(year.basis.days_taxed);
    if (days <= 0) continue;
    const double allowance = accounts.trading_allowance.value_or(0);
    claimed = std::max(claimed, allowance);
    given += accounts.share(std::clamp(accounts.adjusted_result - accounts.net_allowances(), 0.0, allowance), days);
    has_expenses |= accounts.has_only_result ||
                    is_positive(accounts.direct_costs + accounts.total_expenses + accounts.capital_allowances);
  }
  if (is_zero(given) || entered_basis_adjustment(year)) return std::nullopt;
  const double most = allowance_left_for(year);
  if (is_above(largest_trading_allowance(year), most)) return std::nullopt;  // has its own warning
  const double adjustment = year.basis.transition_part ? 0 : year.figures.adjustment;
  if (has_expenses) {
    const std::string both =
        "the trading allowance of some accounts and the expenses of others both come off this tax year, which may "
        "have only one of them. ";
    if (year.figures.allowance_hides_loss && is_negative(year.figures.apportioned)) {  // else overlap relief makes it
      return both +
             "The allowance leaves no loss: enter in its place the \"expenses\" of those accounts, with a "
             "\"trading_allowance\" of 0. The year before or after changes, too, if it taxes a part of them.";
    }
    return both + strprintf(
                      "Enter a \"basis_adjustment\" of %.0f, less this year's share of the expenses that the allowance "
                      "stands for.",
                      adjustment + given);
  }
  if (is_above(given, most + kShareOfOneDay)) {
    return strprintf(
        "the trading allowance is apportioned with its accounts, and this tax year has £%.0f too much of "
        "it. Enter a \"basis_adjustment\" of %.0f to add that back.",
        given - most, adjustment + given - most);
  }
  const double lost = std::min(claimed - given, year.figures.profit);
  if (!is_above(lost, kShareOfOneDay)) return std::nullopt;
  return strprintf(
      "the trading allowance is apportioned with its accounts, though the tax year may have all of it. "
      "Enter a \"basis_adjustment\" of %.0f to take £%.0f more off the profit.",
      adjustment - lost, lost);
}

// Contractors take a fifth of what they pay for work, and three tenths from whom HMRC doesn't know: FA 2004 s61. Only
// of accounts within the tax year is the turnover known from which they took it.
std::optional<std::string> doubt_of_turnover(const SoleTradeYear& year) {
  constexpr double kUsualPart = 0.2, kLargerPart = 0.3, kLateOrEarly = 1.05;  // paid in another year than invoiced
  if (is_zero(year.deducted_by_contractors) || year.as_partner) return std::nullopt;
  double turnover = 0;
  for (const TradeAccounts& accounts : year.periods) {
    const Period& days = accounts.period;
    const bool begin_earlier = days.start < tax_year_start(year.tax_year()) && !IsLateAccountingDate(days.start - 1);
    if (accounts.has_only_result || begin_earlier || days.end > tax_year_end(year.tax_year())) return std::nullopt;
    turnover += accounts.receipts();
  }
  const double tax = year.deducted_by_contractors.amount;
  const bool is_larger_part =
      tax > turnover * kLargerPart / kLateOrEarly && tax < turnover * kLargerPart * kLateOrEarly;
  if (tax <= turnover * kUsualPart * kLateOrEarly || is_larger_part) return std::nullopt;
  return strprintf(
      "the \"subcontractor_tax\" of £%.2f is more than a fifth of the turnover of £%.0f. If that is what the bank "
      "received, add the tax to \"turnover\".",
      tax, turnover);
}

// What it earns after a death is the estate's, or that of whoever takes it over.
std::optional<std::string> trades_after_death(const SoleTradeYear& year) {
  const DayNumber died = current_client().client.date_of_death, left = year.dates.left;
  if (died == kNoDate || died > tax_year_end(year.tax_year()) || (left != kNoDate && left <= died)) return std::nullopt;
  return year.trade.name() + ":  the client died on " + long_date(died) +
         ", but trades on. Enter that day as \"ended\", and accounts up to it.";
}

std::optional<std::string> doubt_of_earlier_parts(const ChangeOfBasis& change, const std::vector<int>& years_held) {
  const auto missing = std::ranges::find_if(change.earlier_years,
                                            [&](int earlier) { return std::ranges::count(years_held, earlier) == 0; });
  if (missing == change.earlier_years.end()) return std::nullopt;
  return strprintf(
      "the practice doesn't hold tax year %d, so its part of the catch-up charge or UITF 40 adjustment counts as "
      "untaxed. Enter this year's part.",
      *missing);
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
  if (const auto parts = doubt_of_earlier_parts(year.change_of_basis, years_held)) doubt(*parts);
  const double lost =
      std::min(year.result.loss_left, year.result.losses_carried_forward - carried_forward(year).losses);
  if (is_positive(lost) && year.basis.year_of_trade == YearOfTrade::kClosing) {
    doubt(strprintf("£%.0f of the last year's loss isn't claimed, and no later year can use it.", lost));
  }
  std::ranges::for_each(doubts_of_grants(year), doubt);
  if (const auto allowance = doubt_of_trading_allowance(year)) doubt(*allowance);
  if (const double loss = unheld_loss(year, years_held); is_positive(loss)) {
    doubt(strprintf(
        "the accounts show a loss of £%.0f for %d, but the practice doesn't hold that year, so none is brought "
        "forward. Enter \"loss_brought_forward\", be it 0, or the year.",
        loss, year.tax_year() - 1));
  }
  if (const auto turnover = doubt_of_turnover(year)) doubt(*turnover);
  if (misses_overlap_relief(year, years_held)) {
    doubt("overlap relief is due in this year, but no overlap is known. Enter \"overlap_brought_forward\", be it 0.");
  }
  if (misses_transition_profit(year, years_held)) {
    doubt(
        "no transition profit of 2024 is known, so none is taxed. Enter \"transition_profit_brought_forward\", be "
        "it 0.");
  }
}

void warn_of_loss_above_income() {
  const double claimed = tax_data().result(Result::kLossesOfTrades) + tax_data().result(Result::kLossesOfPartnerships);
  const double income =
      tax_data().result(Result::kTotalIncomeOfAllSources) + tax_data().result(Result::kTransitionProfit);
  if (!is_above(claimed, income)) return;
  warn(
      strprintf("Trading losses of £%.0f are set against an income of £%.0f. Lower the claim, or the rest is "
                "neither relieved nor carried forward.",
                claimed, income));
}

// A loss that relieved other income than that of trades is still there for Class 4: SSCBA 1992 Sch 2 para 3(4). One
// that is carried back first meets the profits of all trades in the year before.
double losses_left_for_class_4(const PMCO_INT_REF& client, int tax_year) {
  const std::vector<Trade> trades = trades_of(client);
  double left = 0;
  for (int year = kFirstTaxYear - 1; year < tax_year; ++year) {
    const auto claims = [&](const Trade& trade) {
      return is_positive(trade.entered_for(year).money(trade_year::kLossAgainstIncome) +
                         trade.entered_for(year + 1).money(trade_year::kLossCarriedBack));
    };
    if (is_zero(left) && std::ranges::none_of(trades, claims)) continue;
    for (const Trade& trade : trades) {
      const auto now = year_of_business(trade, year), next = year_of_business(trade, year + 1);
      if (now) left += now->result.loss_uses.against_income - now->result.trading_profit;
      if (now && now->lacks_accounts) continue;  // it may have earned that much
      if (next && year + 1 < tax_year) left += next->result.loss_uses.carried_back;
    }
    left = std::max(left, 0.0);
  }
  return left;
}

void warn_of_losses_left_for_class_4(const PMCO_INT_REF& client, int tax_year) {
  if (!is_positive(class_4_total())) return;
  const auto details = find_class_4_details(client, class_4_details::kRecord, tax_year);
  if (details && is_entered(details->money(class_4_details::kAdjustment))) return;
  const double left = losses_left_for_class_4(client, tax_year);
  if (!is_positive(left)) return;
  warn(
      strprintf("Earlier trading losses of £%.0f were set against other income. As far as they relieved it, "
                "they still come off the profits for Class 4: enter that as \"class_4_adjustment\".",
                left));
}

void warn_of_class_4_without_an_age() {
  const bool has_pension = is_positive(tax_data().PensionsBenefitsAreaCopy.money(main_return_page::kStatePension));
  if (!has_pension || !is_positive(class_4_total()) || current_client().client.date_of_birth != kNoDate) return;
  warn("Class 4 is charged, though a client of state pension age pays none. Enter \"date_of_birth\".");
}

// On the pay of the year's employments. Each has its own limits, which go by its paydays, and a director's by the year:
// SI 2001/1004 reg 2 to 8. Where "ni_earnings" are told, be it 0 as from pension age on, there is nothing to guess.
double likely_class_1() {
  using namespace PersonalTax::Data;
  const CurrentClientContext& client = current_client();
  const auto& rates = year_rates().GetNICs();
  const Period year{client.year_start, client.year_end};
  InvolvementsDA employments(client.int_ref());
  employments.Read(InvolvementsDA::kEmployments, year.start, year.end);
  double earnings = 0;
  for (const InvolvementData& job : employments.get_Employments()) {
    const auto told = told_of_employment(job, client.tax_year);
    if (told && told->member("ni_earnings")) continue;
    EmpEarningsDA pay(client.int_ref(), client.tax_year, job.number);
    pay.Read();
    const DayNumber end = job.ended == kNoDate ? year.end : job.ended;
    const double part = job.is_directorship() ? 1 : 1.0 * year.DaysIn({job.started, end}) / year.days();
    const double lower = rates[kClass1PrimaryThreshold] * part, upper = rates[kClass1UpperEarningsLimit] * part;
    earnings += std::clamp(pay.get_Data().get_P60Earnings().amount, lower, upper) - lower;
  }
  return earnings * rates[kClass1MainRate];
}

// Whether Class 1 leaves no room for all Class 4 at its main rate.
bool may_pass_yearly_maximum() {
  const auto& rates = year_rates().GetNICs();
  const double lower = rates[kClass4LowerLimit], upper = rates[kClass4UpperLimit];
  const double profit = std::clamp(tax_data().result(Result::kProfitForNationalInsurance), lower, upper) - lower;
  return is_positive(profit) && is_above(likely_class_1(), (upper - lower - profit) * rates[kClass4MainRate]);
}

// Class 1 counts for the yearly maximum only as it is entered: SI 2001/1004 reg 100.
void warn_of_class_1_beside_class_4() {
  if (current_client().tax_year < kFirstYearOfClass2InReturn || !is_positive(class_4_total())) return;
  const Record& jobs = tax_data().EmploymentRecordCopy;
  const mm_buffer pay = jobs.money(employment_page::kPay), earnings = jobs.money(employment_page::kEarningsForNic);
  if (is_positive(pay) && is_zero(earnings) && is_zero(jobs.money(employment_page::kNicPaid)) &&
      may_pass_yearly_maximum()) {
    warn("Class 4 is charged in full, though the Class 1 of an employment may lower it. Enter \"ni_earnings\".");
  }
  if (is_positive(earnings) && !is_below(earnings, pay) &&
      is_positive(tax_data().result(Result::kClass1ThatLowersClass4))) {
    warn(
        "Class 4 may be too low: \"ni_earnings\" are all of the pay, but only those above the primary threshold "
        "count.");
  }
}

// The tax rules count all of a firm's income but savings and dividends as earned.
void warn_of_firms_unearned_income() {
  const Record& firms = tax_data().PartnershipTotals;
  const mm_buffer unearned =
      firms.money(partnership_page::kNonSavingsIncome) - firms.money(partnership_page::kTaxableProfit);
  const double repaid =
      tax_data().result(Result::kStudentLoanRepayment) + tax_data().result(Result::kPostgraduateLoanRepayment);
  if (!is_positive(unearned) || !is_positive(repaid)) return;
  warn(
      strprintf("£%.0f of a firm's rents or other income count as earned for student loans. If the client's "
                "other unearned income is £2,000 or less, please check the repayment.",
                unearned.amount));
}

}  // namespace

MissingTradeFacts missing_trade_facts(const PMCO_INT_REF& client, int tax_year) {
  MissingTradeFacts missing;
  double against_gains = 0;
  std::vector<int> years_held = years_of_client(client.id);
  std::erase_if(years_held, [&](int held) { return held > tax_year; });
  for (const Trade& trade : trades_of(client)) {
    if (trade.ended_before(tax_year)) {
      const auto parts = doubt_of_earlier_parts(ComputeCatchUpCharge(trade, tax_year, std::nullopt), years_held);
      if (parts) missing.doubts.push_back(trade.name() + ":  " + *parts);
      continue;
    }
    const auto year = year_of_business(trade, tax_year);
    if (!year) continue;
    against_gains += year->loss_against_gains;
    if (const auto after_death = trades_after_death(*year)) {
      (year->lacks_accounts ? missing.accounts : missing.doubts).push_back(*after_death);
    }
    if (year->lacks_accounts) {
      for (const Warning& warning : year->warnings) missing.accounts.push_back(warning.text);
      continue;
    }
    add_doubts(missing.doubts, *year, years_held);
  }
  if (const mm_buffer rest = excess(trading_losses_against_gains(client, tax_year), against_gains); is_positive(rest)) {
    missing.doubts.push_back("Trading losses of " + Mega2Text(rest) +
                             " are set against gains, beyond what the trades have left of this year's losses. If they "
                             "are the next year's, take them out here, and enter them there as "
                             "\"loss_carried_back\".");
  }
  return missing;
}

bool has_all_accounts(const PMCO_INT_REF& client, int tax_year) {
  return std::ranges::all_of(trades_of(client), [&](const Trade& trade) { return has_accounts_for(trade, tax_year); });
}

bool is_taxed_with_accounts(const Trade& trade, int tax_year) {
  return is_taxed_in(trade, tax_year) && has_accounts_for(trade, tax_year);
}

void warn_of_trades_after_run() {
  warn_of_class_4_without_an_age();
  warn_of_class_1_beside_class_4();
  warn_of_firms_unearned_income();
  warn_of_loss_above_income();
  warn_of_losses_left_for_class_4(current_client().int_ref(), current_client().tax_year);
}

}  // namespace quay
