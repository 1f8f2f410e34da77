#include "host/entries/trade_facts.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "host/words/word_table.h"
#include "platform/records/record_walk.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "records/fields/self_employment.h"
#include "rules/tax_years.h"
#include "store/page_notes.h"
#include "store/practice_access.h"
#include "trading/change_of_basis.h"
#include "trading/missing_facts.h"
#include "trading/trades.h"

namespace quay {
namespace {

using nlohmann::json;
using namespace PersonalTax::Data;

[[noreturn]] void refuse(const std::string& problem) {
  throw std::invalid_argument(problem);
}

std::optional<TradeData> find_trade(ClientImport& import, const std::string& name) {
  if (!import.known_trades) {
    InvolvementsDA involvements(import.client);
    involvements.Read(InvolvementsDA::kTrades, kNoDate, kNoDate);
    import.known_trades.emplace();
    for (const TradeData& trade : involvements.get_Trades()) import.known_trades->emplace(trade.number, trade);
  }
  for (const auto& [number, trade] : *import.known_trades) {
    if (equal_ignoring_case(trade.business.name, name)) return trade;
  }
  return std::nullopt;
}

// For one that was looked for.
TradeData write_trade(ClientImport& import, const TradeData& trade) {
  const TradeData written = InvolvementsDA(import.client).Write(trade);
  return import.known_trades->insert_or_assign(written.number, written).first->second;
}

void begin_entries_of(ClientImport& import, const TradeData& trade) {
  if (!import.trades_named.insert({import.tax_year, trade.number}).second) {
    refuse("names " + trade.business.name + " a second time");
  }
  import.trade = trade;
}

// The trade

// The keys of all accounts that the client has, by trade.
std::multimap<std::int32_t, Key> accounts_held(const Trade& trade) {
  constexpr std::size_t kInvolvementPart = 3;
  std::multimap<std::int32_t, Key> keys;
  std::set<int> types = {business_details::kRecord.number, business_details::kPartnersRecord.number};
  for (const ListedRecord& listed : word_table().listed_records) {
    if (listed.key.back() == "trade") types.insert(listed.key.front().get<int>());
  }
  RecordFile& file = trade.business_records();
  for (const int type : types) {
    RecordWalk walk(&file, {trade.client().id, type}, 2, {.reports_failure = false});
    while (walk.next()) keys.emplace(walk.key()[kInvolvementPart], walk.key());
    was_found(file, op::Greater, walk.failure());
  }
  return keys;
}

void delete_accounts(ClientImport& import, const Trade& trade) {
  if (!import.accounts_held) import.accounts_held = accounts_held(trade);
  RecordFile& file = trade.business_records();
  for (auto [held, end] = import.accounts_held->equal_range(trade.number()); held != end; ++held) {
    file.key = held->second;
    const int found = file.read(op::Equal + op::KeyOnly);
    check_written(file, op::Delete, found == status::Ok ? file.erase() : found);
  }
  delete_accounting_dates(trade.business());
  import.last_accounts = {};
}

void note_accounts(ClientImport& import, const Trade& trade, bool are_removed) {
  for (const int tax_year : years_of_client(import.client.id)) {
    if (is_taxed_with_accounts(trade, tax_year)) import.trades_taxed.emplace(tax_year, trade.number());
  }
  ReplacedAccounts accounts{trade.number(), days_of_accounts(trade.involvement()), {}, are_removed};
  if (!accounts.days.is_set()) return;
  for (const int tax_year : years_of_client(import.client.id)) {
    const TradeDates dates = trade.dates(tax_year);
    if (dates.is_taxed_in(tax_year)) {
      accounts.years.emplace_back(tax_year, basis_period_of(dates, tax_year).days_taxed);
    }
  }
  import.replaced_accounts.push_back(std::move(accounts));
}

std::int32_t options_from(const json& facts) {
  using namespace trade_options;
  return (facts.value("opening_years_actual", false) ? kOpeningYearsOnActualBasis : 0) |
         (facts.value("closing_years_actual", false) ? kClosingYearsOnActualBasis : 0) |
         (facts.value("ceases_under_transitional_rule", false) ? kCeasesUnderTransitionalRule : 0);
}

bool is_partnership(const TradeData& trade) {
  return trade.business.kind != BusinessData::kSoleTrade;
}

std::optional<TradeData> find_under_either_name(ClientImport& import, const json& facts) {
  const auto known = find_trade(import, facts.value("name", ""));
  const auto former = facts.contains("former_name") ? find_trade(import, facts.value("former_name", "")) : known;
  if (known && former && known->number != former->number) refuse("can't take the name of another business");
  return known ? known : former;
}

// The firm of a partner may be older, and go on without the client. Answers 0 for one that was to be removed and is
// gone already, since client files are kept and imported again.
std::int32_t store_business(ClientImport& import, const json& facts, int kind) {
  const std::string name = facts.value("name", "");
  const auto held = find_under_either_name(import, facts);
  const bool is_removed = facts.value("removed", false);
  if (is_removed && !held) return 0;
  if (held) note_accounts(import, Trade(*held), is_removed);
  TradeData trade = held.value_or(TradeData());
  if (trade.number != 0 && trade.business.kind != kind) {
    refuse(name + (is_partnership(trade) ? " is a partnership" : " is a sole trade"));
  }
  trade.business_reference.kind = PMCO_INT_REF::kBusiness;
  trade.kind = InvolvementData::kDirectorOrOwner;
  trade.business.name = name;
  trade.business.kind = kind;
  trade.business.commenced = facts.value("firm_started", facts.value("started", kNoDate));
  trade.started = facts.value("started", trade.business.commenced);
  trade.ended = facts.value("ended", kNoDate);
  trade.business.ceased = facts.value("firm_ceased", !is_partnership(trade)) ? trade.ended : kNoDate;
  if (trade.ended != kNoDate && trade.ended < trade.started) refuse("ends before it starts");
  trade.catch_up = {};
  trade = write_trade(import, trade);
  begin_entries_of(import, trade);
  write_trade_options(trade.business.number, options_from(facts));
  UITF40DA(import.client, 0, trade.number).Delete();
  TradeDescriptionDA(import.client, 0, trade.number).Delete();
  delete_accounts(import, Trade(trade));
  if (is_removed) {
    InvolvementsDA(import.client).Delete(trade.number);
    import.known_trades->erase(trade.number);
    import.removed_trades.push_back(name);
  }
  if (!held) import.new_trades.push_back(trade);
  return trade.number;
}

std::int32_t store_sole_trade(ClientImport& import, const json& facts) {
  return store_business(import, facts, BusinessData::kSoleTrade);
}

// One involvement stands for the other partners: a firm without them is taxed as a sole trade.
std::int32_t store_partnership(ClientImport& import, const json& facts) {
  const std::int32_t number = store_business(import, facts, BusinessData::kPartnership);
  if (number == 0) return 0;
  TradeData others = import.trade;
  if (owners_of_business(others.business.number).size() > 1) return number;
  others.number = 0;
  others.started = others.ended = kNoDate;
  InvolvementsDA({PMCO_INT_REF::kNonClient, others.business.number}).Write(others);
  return number;
}

std::int32_t store_catch_up_charge(ClientImport& import, const json& facts) {
  constexpr int kLatestYear = 2100;
  CatchUpCharge& charge = import.trade.catch_up;
  const int first_year = facts.value("first_year", 0);
  const int usual_years = is_taxed_in_sixths(first_year) ? kYearsOfSixths : kYearsOfCatchUp;
  charge = {facts.value("total", 0.0), first_year, facts.value("years", usual_years)};
  if (first_year < CatchUpCharge::kEarliestYear || first_year > kLatestYear) {
    refuse("must begin in a tax year from 2000");
  }
  if (is_taxed_in_sixths(first_year) && charge.years != usual_years) {
    refuse("is spread over 6 years when it begins in 2014 or later. Leave out \"years\"");
  }
  if (charge.years < 1 || charge.years > usual_years) refuse("must be spread over 1 to 10 years");
  write_trade(import, import.trade);
  return import.trade.number;
}

// Its accounts

void check_within_trade(const Period& accounts, const TradeData& trade) {
  if (is_partnership(trade)) {
    if (!trade.touches(accounts.start, accounts.end)) refuse("has no day on which the client was a partner");
    return;
  }
  if (accounts.start < trade.started) refuse("begins before the trade started on " + long_date(trade.started));
  if (trade.ended != kNoDate && accounts.end > trade.ended) {
    refuse("runs on after the trade ended on " + long_date(trade.ended));
  }
}

void check_dates(const Period& accounts, const TradeData& trade, DayNumber last_end) {
  if (accounts.end < accounts.start) refuse("ends before it begins");
  check_within_trade(accounts, trade);
  if (last_end == kNoDate || accounts.start == last_end + 1) return;
  refuse(std::string(accounts.start > last_end ? "leaves a gap after" : "overlaps") +
         " the accounts before it, which end on " + long_date(last_end));
}

// Answers its number. Before the first accounts of an older trade stands a bare accounting date, or they would seem to
// run from its start.
std::int32_t add_accounting_period(ClientImport& import, const Period& accounts) {
  const BusinessData& business = import.trade.business;
  AccountingDates::PeriodEnd& last = import.last_accounts;
  check_dates(accounts, import.trade, last.date);
  if (last.number == 0 && accounts.start > business.commenced) {
    add_accounting_date(business.number, {accounts.start - 1, 0});
  }
  last = {accounts.end, last.number + 1};
  add_accounting_date(business.number, last);
  return last.number;
}

void store_basis_of_accounts(const Trade& trade, std::int32_t period, DayNumber end, std::optional<bool> cash_basis) {
  using namespace business_details;
  const bool cash_is_usual = tax_year_of(end) >= kFirstYearOfTaxYearBasis;
  Record details(layout());
  details.set_integer(kOtherThanUsualBasis, cash_basis.value_or(cash_is_usual) != cash_is_usual);
  trade.write(details, trade.is_partnership() ? kPartnersRecord : kRecord, period);
}

// Whoever enters 0 has decided against it.
void store_trading_allowance(const Trade& trade, std::int32_t period, double allowance) {
  using namespace trade_accounts;
  Record accounts(layout());
  accounts.set_yes(kClaimsTradingAllowance, allowance > 0);
  accounts.set_money(kTradingAllowance, allowance);
  trade.write(accounts, kRecord, period);
}

std::int32_t store_accounts(ClientImport& import, const json& facts) {
  const Period days{facts.value("from", kNoDate), facts.value("until", kNoDate)};
  const std::int32_t period = add_accounting_period(import, days);
  const Trade trade(import.trade);
  store_basis_of_accounts(
      trade, period, days.end,
      facts.contains("cash_basis") ? std::optional(facts.value("cash_basis", false)) : std::nullopt);
  const double trading_allowance = facts.value("trading_allowance", 0.0);
  if (trading_allowance > 0 && tax_year_of(days.end) < kFirstYearOfTradingAllowance) {
    refuse("can't have the trading allowance, which began on 6 April 2017");
  }
  if (facts.contains("trading_allowance") && !facts.contains("profit")) {
    store_trading_allowance(trade, period, trading_allowance);
  }
  if (facts.contains("profit")) {
    const double profit = facts.value("profit", 0.0);
    Record adjustments(trade_adjustments::layout());
    adjustments.set_money(profit < 0 ? trade_adjustments::kDeductions : trade_adjustments::kAdditions,
                          std::abs(profit));
    trade.write(adjustments, trade_adjustments::kRecord, period);
  }
  return period;
}

// Its years

// From the accounting date to 5 April: what the opening years overlapped, if the date never changed.
std::int32_t usual_overlap_days(const TradeDates& dates, int tax_year) {
  auto accounts = dates.accounts.FindAccountPeriodEndingIn({kNoDate, tax_year_end(tax_year - 1)});
  if (!accounts) accounts = dates.accounts.FindAccountPeriodCovering(kNoDate);
  return accounts ? std::max(tax_year_end(tax_year_of(accounts->end)) - accounts->end, 1) : 1;
}

void store_overlap(const Trade& trade, int tax_year, const json& facts) {
  using namespace trade_overlap;
  if (!facts.contains("overlap") && !facts.contains("untaxed_overlap")) {
    if (facts.contains("overlap_days")) refuse("has \"overlap_days\", but no \"overlap_brought_forward\"");
    return;
  }
  const std::int32_t days = facts.value("overlap_days", usual_overlap_days(trade.dates(tax_year), tax_year));
  if (days < 1) refuse("must have at least 1 for \"overlap_days\"");
  Record overlap(layout());
  const auto enter = [&](const char* fact, MoneyField profit_field, NumberField days_field) {
    if (!facts.contains(fact)) return;
    const double profit = facts.value(fact, 0.0);
    overlap.set_money(profit_field, is_zero(profit) ? mm_buffer(0, 'N') : mm_buffer(profit));
    overlap.set_integer(days_field, is_zero(profit) ? 0 : days);
  };
  enter("overlap", kBroughtForward, kDaysBroughtForward);
  enter("untaxed_overlap", kUntaxedBroughtForward, kUntaxedDaysBroughtForward);
  trade.write(overlap, trade.overlap_record(), tax_year);
}

void store_averaging_claim(const Trade& trade, int tax_year, const json& facts) {
  using namespace trade_year;
  if (!facts.contains("averaging")) return;
  if (facts.contains("averaged_by_hand")) refuse("can't have both \"averaging\" and \"averaging_adjustment\"");
  trade.change(layout(), trade.year_record(), tax_year, [&](Record& record) {
    record.set_money(kAveragingAdjustment, {0, 0, mm_buffer::kComputed});
    record.set_integer(kAveragingYears, facts.value("averaging", 0));
  });
}

std::int32_t store_year_of(const TradeData& known, ClientImport& import, const json& facts) {
  const Trade trade(known);
  TradeDates dates = trade.dates(import.tax_year);
  if (facts.value("apportions", false)) dates.years_apportioning_late_date.insert(import.tax_year);  // not stored yet
  if (!dates.is_taxed_in(import.tax_year) && is_zero(change_of_basis_after_end(trade, import.tax_year).income)) {
    throw NotToldOfClient(trade.name() + " isn't taxed in " + std::to_string(import.tax_year));
  }
  if (facts.contains("old_share") && IsPartnershipOnCurrentYearBasis(dates, import.tax_year)) {
    refuse("has a share under the old rules, but this year's is worked out from the accounts");
  }
  begin_entries_of(import, known);
  store_overlap(trade, import.tax_year, facts);
  store_averaging_claim(trade, import.tax_year, facts);
  return known.number;
}

std::int32_t store_trades_year(ClientImport& import, const json& facts) {
  const std::string name = facts.value("name", "");
  const auto known = find_trade(import, name);
  if (!known || is_partnership(*known)) {
    throw NotToldOfClient("names a trade that the client doesn't have: " + name + ". Trades stand under \"client\"");
  }
  return store_year_of(*known, import, facts);
}

std::int32_t store_partners_year(ClientImport& import, const json& facts) {
  const std::string name = facts.value("name", "");
  const auto known = find_trade(import, name);
  if (!known || !is_partnership(*known)) {
    throw NotToldOfClient("names a partnership that the client doesn't have: " + name +
                          ". Partnerships stand under \"client\"");
  }
  return store_year_of(*known, import, facts);
}

void check_removals(const JsonValue& client, FileMistakes& mistakes) {
  for (const char* list : {"trades", "partnerships"}) {
    for (const JsonValue& business : entries_of(client, list)) {
      const JsonValue* removed = business.member("removed");
      if (removed && removed->value == true && business.members.size() > 2) {
        mistakes.add(*removed, "must stand alone with \"name\"");
      }
    }
  }
}

bool share_accounting_date(const TradeData& one, const TradeData& other) {
  const auto others = read_accounting_dates(other.business.number);
  return std::ranges::any_of(read_accounting_dates(one.business.number), [&](const auto& end) {
    return end.number != 0 && std::ranges::any_of(others, [&](const auto& its) { return its.date == end.date; });
  });
}

}  // namespace

const JsonValue* find_business(const JsonValue& client, const char* list, const std::string& name) {
  const auto businesses = entries_of(client, list);
  const auto found = std::ranges::find_if(businesses, [&](const JsonValue& business) {
    return equal_ignoring_case(text_in(business, "name"), name) ||
           equal_ignoring_case(text_in(business, "former_name"), name);
  });
  return found == businesses.end() ? nullptr : &*found;
}

Period days_of_accounts(const TradeData& trade) {
  const AccountingDates dates(read_accounting_dates(trade.business.number), trade.business.commenced);
  Period days;
  for (const AccountPeriod& period : dates.periods()) {
    if (period.number == 0) continue;
    if (days.start == kNoDate) days.start = period.start;
    days.end = period.end;
  }
  return days;
}

void check_trade_names(const JsonValue& client, const ClientImport& import, FileMistakes& mistakes) {
  check_removals(client, mistakes);
  if (import.new_trades.empty() || mistakes.are_in(client)) return;
  for (const Trade& held : trades_of(import.client)) {
    if (import.trades_named.contains({0, held.number()})) continue;
    for (const TradeData& added : import.new_trades) {
      if (!share_accounting_date(added, held.involvement())) continue;
      mistakes.add(client, added.business.name + " is new, and has an accounting date of " + held.name() +
                               ", which this file doesn't name. If they are one business, say its "
                               "\"former_name\"; if they are two, put both into the file");
    }
  }
}

void check_ended_trades(const JsonValue& year, ClientImport& import, FileMistakes& mistakes) {
  constexpr std::string_view kWordsAfterEnd[] = {"name", "catch_up_charge", "uitf_40_adjustment",
                                                 "loss_brought_forward"};
  for (const char* list : {"trades", "partnerships"}) {
    for (const JsonValue& said : entries_of(year, list)) {
      if (mistakes.are_in(said) || mistakes.are_in("client")) continue;
      const auto trade = find_trade(import, text_in(said, "name"));
      if (!trade || !Trade(*trade).ended_before(import.tax_year)) continue;
      for (const JsonValue& word : said.members) {
        if (std::ranges::count(kWordsAfterEnd, word.name) > 0) continue;
        mistakes.add(word, "can't be said of a trade that ended before this tax year");
      }
    }
  }
}

std::vector<FactKeeper> trade_fact_keepers() {
  return {
      {"trade",
       {"name", "former_name", "removed", "started", "ended", "opening_years_actual", "closing_years_actual",
        "ceases_under_transitional_rule"},
       store_sole_trade},
      {"partnership",
       {"name", "former_name", "removed", "started", "ended", "firm_started", "firm_ceased", "closing_years_actual"},
       store_partnership},
      {"partner's year",
       {"name", "overlap", "untaxed_overlap", "overlap_days", "old_share", "averaging", "averaged_by_hand",
        "apportions"},
       store_partners_year},
      {"catch-up charge", {"total", "first_year", "years"}, store_catch_up_charge},
      {"accounts", {"from", "until", "cash_basis", "profit", "trading_allowance"}, store_accounts},
      {"trade's year",
       {"name", "overlap", "overlap_days", "averaging", "averaged_by_hand", "apportions"},
       store_trades_year},
  };
}

}  // namespace quay
