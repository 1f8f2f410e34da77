#include "store/involvements.h"

#include "platform/records/record_walk.h"
#include "records/file_names.h"
#include "records/layouts.h"
#include "records/practice_files.h"
#include "store/data_access.h"
#include "store/practice_access.h"

namespace PersonalTax::Data {
namespace {

namespace op = quay::op;

constexpr int kByNumber = 2;  // a key of the involvements

// Of an employer's details.
constexpr quay::TextField kPayeReference{303};
constexpr quay::AnswerField kIsCloseCompany{304};

bool read(quay::RecordFile& file, int operation, quay::RawRecord& record) {
  return was_found(file, operation, file.read_raw(operation, record));
}

// Whether there are details of the employer, which then become the file's current record.
bool read_employer(quay::RecordFile& details, std::int32_t business, quay::Record& employer) {
  constexpr std::int32_t kEmployerDetails = 4;
  details.key = {business, kEmployerDetails, 0, 0};
  return was_found(details, op::Equal, details.read(op::Equal, &employer));
}

BusinessData read_business(quay::RecordFile& businesses, quay::RecordFile& details, std::int32_t number) {
  quay::RawRecord record;
  businesses.key = {number};
  if (!read(businesses, op::Equal, record)) return {};
  quay::Record employer(quay::fac_layout_300_151());
  read_employer(details, number, employer);
  return {number,
          record.text_at(4, 41),
          record.short_at(45),
          record.long_at(49),
          record.long_at(53),
          employer.text(kPayeReference),
          employer.yes(kIsCloseCompany)};
}

void write_employer(quay::RecordFile& details, const BusinessData& business) {
  quay::Record employer(quay::fac_layout_300_151());
  const bool exists = read_employer(details, business.number, employer);
  if (!exists && business.paye_reference.empty() && !business.is_close_company) return;
  employer.set_text(kPayeReference, business.paye_reference);
  employer.set_yes(kIsCloseCompany, business.is_close_company);
  check_written(details, exists ? op::Update : op::Insert,
                exists ? details.update(employer) : details.insert(employer));
}

// The start and the length of the spread share one word of the involvement.
constexpr std::size_t kCatchUpTotalAt = 141, kCatchUpSpreadAt = 151;
constexpr int kFirstYearBits = 24, kYearsBits = 20;

CatchUpCharge catch_up_from(const quay::RawRecord& record) {
  const auto spread = static_cast<std::uint32_t>(record.long_at(kCatchUpSpreadAt));
  return {record.money_at(kCatchUpTotalAt), CatchUpCharge::kEarliestYear + static_cast<int>(spread >> kFirstYearBits),
          static_cast<int>(spread >> kYearsBits & 0xF)};
}

void put_catch_up(quay::RawRecord& record, const CatchUpCharge& charge) {
  record.put_money(kCatchUpTotalAt, charge.total);
  record.put_long(kCatchUpSpreadAt,
                  (charge.first_year - CatchUpCharge::kEarliestYear) << kFirstYearBits | charge.years << kYearsBits);
}

InvolvementData involvement_from(const quay::RawRecord& record) {
  InvolvementData involvement;
  involvement.business_reference = {record.byte(0), record.long_at(1)};
  involvement.involved = {record.byte(5), record.long_at(6)};
  involvement.kind = record.short_at(10);
  involvement.number = record.long_at(12);
  involvement.started = record.long_at(16);
  involvement.ended = record.long_at(30);
  involvement.payroll_number = record.text_at(75, 41);
  involvement.catch_up = catch_up_from(record);
  return involvement;
}

// Replaces the record with the same key, or adds it. The other bytes of a record that is there stay.
template <typename Fill>
void put(quay::RecordFile& file, const quay::Key& key, int key_number, std::size_t length, const Fill& fill) {
  quay::RawRecord record;
  file.key = key;
  const bool exists = was_found(file, op::Equal, file.read_raw(op::Equal, record, key_number));
  if (!exists) record = quay::RawRecord(length);
  fill(record);
  check_written(file, exists ? op::Update : op::Insert, exists ? file.update_raw(record) : file.insert_raw(record));
}

std::int32_t new_number(int sequence) {
  const std::int32_t number = quay::next_sequence_number(quay::practice_directory(), sequence);
  if (number == 0) throw DataException("no new number can be had", op::Insert, quay::status::Failed);
  return number;
}

}  // namespace

bool InvolvementsDA::Read(int type, DayNumber from, DayNumber to) {
  found_.clear();
  const auto involvements = open_practice_file(quay::file_name::kInvolvements);
  const auto businesses = open_practice_file(quay::file_name::kBusinesses);
  const auto details = open_practice_file(quay::file_name::kBusinessOptions);
  quay::RecordWalk walk(involvements.get(), {client_.kind, client_.id}, 2, {.reports_failure = false});
  for (quay::RawRecord record; walk.next(record);) {
    InvolvementData involvement = involvement_from(record);
    const bool all_days = from == quay::kNoDate && to == quay::kNoDate;
    if (!all_days && !involvement.touches(from, to)) continue;
    if (involvement.kind != 1 && involvement.kind != 2) continue;
    involvement.business = read_business(*businesses, *details, involvement.business_reference.id);
    if (involvement.is_trade() == (type == kTrades)) found_.push_back(std::move(involvement));
  }
  if (walk.failure() != quay::status::Ok) {
    throw DataException(involvements->name() + " can't be read", op::Greater, walk.failure());
  }
  return !found_.empty();
}

std::string business_name(std::int32_t business) {
  return read_business(*open_practice_file(quay::file_name::kBusinesses),
                       *open_practice_file(quay::file_name::kBusinessOptions), business)
      .name;
}

std::vector<InvolvementData> owners_of_business(std::int32_t business) {
  constexpr int kByBusiness = 1;
  const auto involvements = open_practice_file(quay::file_name::kInvolvements);
  std::vector<InvolvementData> owners;
  for (const int kind : {PMCO_INT_REF::kClient, PMCO_INT_REF::kBusiness}) {
    quay::RecordWalk walk(involvements.get(), {kind, business}, 2,
                          {.key_number = kByBusiness, .reports_failure = false});
    for (quay::RawRecord record; walk.next(record);) {
      if (InvolvementData each = involvement_from(record); each.kind == InvolvementData::kDirectorOrOwner)
        owners.push_back(std::move(each));
    }
    was_found(*involvements, op::Greater, walk.failure());
  }
  return owners;
}

InvolvementData InvolvementsDA::Write(InvolvementData involvement) {
  constexpr int kBusinessNumbers = 1201, kInvolvementNumbers = 2021;
  constexpr std::size_t kBusinessLength = 61, kInvolvementLength = 302;
  BusinessData& business = involvement.business;
  if (business.number == 0) business.number = new_number(kBusinessNumbers);
  if (involvement.number == 0) involvement.number = new_number(kInvolvementNumbers);
  involvement.business_reference.id = business.number;
  involvement.involved = client_;

  quay::Transaction step(quay::practice_directory());
  put(*open_practice_file(quay::file_name::kBusinesses), {business.number}, 0, kBusinessLength,
      [&](quay::RawRecord& record) {
        record.put_long(0, business.number);
        record.put_text(4, 41, business.name);
        record.put_short(45, static_cast<std::int16_t>(business.kind));
        record.put_long(49, business.commenced);
        record.put_long(53, business.ceased);
      });
  write_employer(*open_practice_file(quay::file_name::kBusinessOptions), business);
  put(*open_practice_file(quay::file_name::kInvolvements), {involvement.number}, kByNumber, kInvolvementLength,
      [&](quay::RawRecord& record) {
        record.put_byte(0, involvement.business_reference.kind);
        record.put_long(1, involvement.business_reference.id);
        record.put_byte(5, involvement.involved.kind);
        record.put_long(6, involvement.involved.id);
        record.put_short(10, static_cast<std::int16_t>(involvement.kind));
        record.put_long(12, involvement.number);
        record.put_long(16, involvement.started);
        record.put_long(30, involvement.ended);
        record.put_text(75, 41, involvement.payroll_number);
        put_catch_up(record, involvement.catch_up);
      });
  const int commit_status = step.commit();
  if (commit_status != quay::status::Ok) throw DataException("an involvement can't be kept", 0, commit_status);
  return involvement;
}

void InvolvementsDA::Delete(std::int32_t number) {
  const auto file = open_practice_file(quay::file_name::kInvolvements);
  quay::RawRecord record;
  file->key = {number};
  if (was_found(*file, op::Equal, file->read_raw(op::Equal, record, kByNumber))) {
    check_written(*file, op::Delete, file->erase());
  }
}

}  // namespace PersonalTax::Data
