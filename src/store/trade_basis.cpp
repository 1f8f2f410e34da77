#include "store/trade_basis.h"

#include "platform/records/record_walk.h"
#include "records/fields/self_employment.h"
#include "records/file_names.h"
#include "store/practice_access.h"

namespace PersonalTax::Data {
namespace {

using namespace quay;

// A record of the file of accounting dates, which keeps other dates too.
constexpr std::size_t kBusinessAt = 0, kDateAt = 4, kKindAt = 8, kNumberAt = 10, kLength = 14;
constexpr std::int16_t kPeriodEnd = 1;

template <typename Visit>
void walk_period_ends(std::int32_t business, const Visit& visit) {
  const auto file = open_practice_file(file_name::kAccountingDates);
  RecordWalk walk(file.get(), {business}, 1, {.reports_failure = false});
  for (RawRecord record; walk.next(record);) {
    if (record.short_at(kKindAt) == kPeriodEnd) visit(*file, record);
  }
  was_found(*file, op::Greater, walk.failure());
}

}  // namespace

std::vector<AccountingDates::PeriodEnd> read_accounting_dates(std::int32_t business) {
  std::vector<AccountingDates::PeriodEnd> ends;
  walk_period_ends(business, [&](RecordFile&, const RawRecord& record) {
    ends.push_back({record.long_at(kDateAt), record.long_at(kNumberAt)});
  });
  return ends;
}

void add_accounting_date(std::int32_t business, const AccountingDates::PeriodEnd& end) {
  RawRecord record(kLength);
  record.put_long(kBusinessAt, business);
  record.put_long(kDateAt, end.date);
  record.put_short(kKindAt, kPeriodEnd);
  record.put_long(kNumberAt, end.number);
  const auto file = open_practice_file(file_name::kAccountingDates);
  check_written(*file, op::Insert, file->insert_raw(record));
}

void delete_accounting_dates(std::int32_t business) {
  walk_period_ends(business, [](RecordFile& file, const RawRecord&) { check_written(file, op::Delete, file.erase()); });
}

std::int32_t read_trade_options(std::int32_t business) {
  const auto file = open_practice_file(file_name::kBusinessOptions);
  Record options(trade_options::layout());
  file->key = {business, trade_options::kOptions};
  was_found(*file, op::Equal, file->read(op::Equal, &options));
  return options.integer(trade_options::kBits);
}

void write_trade_options(std::int32_t business, std::int32_t bits) {
  const auto file = open_practice_file(file_name::kBusinessOptions);
  Record options(trade_options::layout());
  options.set_integer(trade_options::kBits, bits);
  file->key = {business, trade_options::kOptions};
  check_written(*file, op::Insert, insert_or_update(*file, options));
}

}  // namespace PersonalTax::Data
