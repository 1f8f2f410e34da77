#include "trading/trades.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/environment.h"
#include "records/fields/self_employment.h"
#include "records/file_names.h"
#include "rules/tax_years.h"
#include "store/practice_access.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

Period days_in_business(const InvolvementData& involvement) {
  return {involvement.started, involvement.ended == kNoDate ? kOpenEnd : involvement.ended};
}

// Before 2015 accounts without details were given the benefit of the doubt.
bool counts_in_weeks(const Trade& trade, const AccountPeriod& period, int tax_year) {
  using namespace business_details;
  if (const auto details = trade.find(layout(), kRecord, period.number)) return details->yes(kCountsAsTwelveMonths);
  if (tax_year < 2015) return true;
  return trade.is_partnership() && period.start <= tax_year_start(tax_year) &&
         trade.read(layout(), kPartnersRecord, period.number).yes(kCountsAsTwelveMonths);
}

// The election of 2024 is for that year; a later one holds for five: ITTOIA 2005 s7D(3).
std::set<int> years_apportioning_late_date(const Trade& trade, int tax_year) {
  constexpr int kYearsOfElection = 5;
  std::set<int> years;
  for (int year = kTransitionYear; year <= tax_year; ++year) {
    if (years.contains(year) || !trade.basis_data(year).GetOptOutOfLateAccountingDateRules()) continue;
    for (int later = 0; later < (year == kTransitionYear ? 1 : kYearsOfElection); ++later) years.insert(year + later);
  }
  return years;
}

OldBasisOptions old_basis_options(std::int32_t bits, const TradeDates& dates) {
  using namespace trade_options;
  return {(bits & kOpeningYearsOnActualBasis) != 0, (bits & kClosingYearsOnActualBasis) != 0,
          (bits & kCeasesUnderTransitionalRule) != 0 && began_under_old_rules(dates)};
}

}  // namespace

Trade::Trade(TradeData involvement)
    : involvement_(std::move(involvement)), business_records_(open_practice_file(file_name::kBusinessRecords)) {}

DayNumber Trade::left() const {
  return is_partnership() && involvement_.ended != kNoDate ? involvement_.ended : involvement_.business.ceased;
}

bool Trade::ended_before(int tax_year) const {
  return left() != kNoDate && left() < tax_year_start(tax_year);
}

TradeDates Trade::dates(int tax_year) const {
  TradeDates dates;
  dates.commenced = dates.joined = involvement_.business.commenced;
  dates.ceased = involvement_.business.ceased;
  dates.left = left();
  dates.is_partnership = is_partnership();
  if (is_partnership()) dates.joined = std::max(dates.joined, involvement_.started);
  dates.accounts = AccountingDates(read_accounting_dates(business()), dates.commenced);
  dates.options = old_basis_options(read_trade_options(business()), dates);
  dates.years_apportioning_late_date = years_apportioning_late_date(*this, tax_year);
  dates.counts_in_weeks = [trade = *this, tax_year](const AccountPeriod& period) {
    return counts_in_weeks(trade, period, tax_year);
  };
  return dates;
}

std::optional<Record> Trade::find(const Layout& layout, BusinessRecordType type, std::int32_t period_or_year) const {
  Record record(layout);
  RecordFile& file = business_records();
  file.key = {client().id, type, period_or_year, number()};
  if (!was_found(file, op::Equal, file.read(op::Equal, &record))) return std::nullopt;
  return record;
}

Record Trade::read(const Layout& layout, BusinessRecordType type, std::int32_t period_or_year) const {
  return find(layout, type, period_or_year).value_or(Record(layout));
}

void Trade::change(const Layout& layout, BusinessRecordType type, std::int32_t period_or_year,
                   const std::function<void(Record&)>& edit) const {
  as_one_step([&] {
    const Record before = read(layout, type, period_or_year);
    Record record = before;
    edit(record);
    if (std::equal(record.bytes(), record.bytes() + layout.length(), before.bytes())) return;
    write(record, type, period_or_year);
  });
}

void Trade::write(const Record& record, BusinessRecordType type, std::int32_t period_or_year) const {
  RecordFile& file = business_records();
  file.key = {client().id, type, period_or_year, number()};
  check_written(file, op::Update, insert_or_update(file, record));
}

BusinessRecordType Trade::year_record() const {
  return is_partnership() ? trade_year::kPartnersRecord : trade_year::kRecord;
}

BusinessRecordType Trade::overlap_record() const {
  return is_partnership() ? trade_overlap::kPartnersRecord : trade_overlap::kRecord;
}

Record Trade::entered_for(int tax_year) const {
  return read(trade_year::layout(), year_record(), tax_year);
}

TradeBasisData Trade::basis_data(int tax_year) const {
  TradeBasisDA access(client(), tax_year, number());
  access.Read();
  return access.get_Data();
}

std::vector<Trade> trades_of(const PMCO_INT_REF& client) {
  InvolvementsDA involvements(client);
  involvements.Read(InvolvementsDA::kTrades, kNoDate, kNoDate);
  std::vector<Trade> trades;
  for (const TradeData& each : involvements.get_Trades()) {
    if (!(read_trade_options(each.business.number) & trade_options::kLeftOut)) trades.emplace_back(each);
  }
  return trades;
}

bool InvolvementsDoNotOverlap(const Trade& trade, const Period& days) {
  std::vector<Period> earlier;
  for (const InvolvementData& owner : owners_of_business(trade.business())) {
    const Period all = days_in_business(owner);
    const Period within{std::max(all.start, days.start), std::min(all.end, days.end)};
    if (std::ranges::any_of(earlier, [&](const Period& other) { return within.DaysIn(other) > 0; })) return false;
    earlier.push_back(within);
  }
  return true;
}

// The black box has the same kind of run as averaging, but computes the client's year as it is.
bool run_writes_back(const PersonalTax::Adjustments* adjustments) {
  const int kind = current_client().run_kind;
  return !adjustments && (kind < kShortRun || kind == kWhatIfRun);
}

}  // namespace quay
