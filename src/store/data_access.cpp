#include "store/data_access.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>

#include "platform/records/record_walk.h"
#include "platform/text/text.h"
#include "records/file_names.h"
#include "records/practice_files.h"
#include "records/year_links.h"

namespace PersonalTax::Data {
namespace {

using nlohmann::json;
using quay::Record;
using quay::RecordFile;
namespace op = quay::op;
namespace status = quay::status;

constexpr std::string_view kStoreFile = quay::kDataStoreFile;
constexpr std::size_t kNameWidth = 40, kMembersOffset = 57;

[[noreturn]] void fail(const std::string& file, int operation, int record_status) {
  throw DataException("operation " + std::to_string(operation) + " on " + file + " failed", operation, record_status);
}

// Null when the file doesn't exist.
std::unique_ptr<RecordFile> open_file(const std::string& name) {
  int open_status = status::Ok;
  auto file = quay::open_record_file(quay::practice_directory(), name, &open_status);
  if (!file && open_status != status::NoFile) fail(name, 0, open_status);
  return file;
}

// True when the read found a record.
bool found(const RecordFile& file, int operation, int read_status) {
  if (read_status == status::Ok) return true;
  if (quay::ends_search(read_status)) return false;
  fail(file.name(), operation, read_status);
}

void require(const RecordFile& file, int operation, int record_status) {
  if (record_status != status::Ok) fail(file.name(), operation, record_status);
}

// The keys that begin like this one, also in their text.
std::vector<quay::Key> keys_under(const std::string& name, const quay::Key& under, std::size_t parts,
                                  int key_number = 0) {
  std::vector<quay::Key> keys;
  const auto file = open_file(name);
  if (!file) return keys;
  quay::RecordWalk walk(file.get(), under, parts, {.key_number = key_number, .reports_failure = false});
  while (walk.next() && walk.key().text() == under.text()) keys.push_back(walk.key());
  require(*file, op::Greater, walk.failure());
  return keys;
}

// Members in the practice's own records.

std::string file_name(const RecordHome& home, std::int32_t tax_year) {
  return home.file == RecordHome::File::Year ? quay::year_file_name(tax_year) : quay::file_name::kBusinessRecords;
}

// Keys end in the record's number, or in its parent's and its own.
std::pair<std::int32_t, std::int32_t> ending(const StoreKey& key) {
  return key.parent ? std::pair(key.parent, key.number) : std::pair(key.number, 0);
}

StoreKey with_ending(const PMCO_INT_REF& client, std::int32_t tax_year, std::int32_t first, std::int32_t second) {
  return second ? StoreKey{client, tax_year, second, first} : StoreKey{client, tax_year, first};
}

quay::Key record_key(const RecordHome& home, const StoreKey& key) {
  const auto [first, second] = ending(key);
  if (home.file == RecordHome::File::Year) return {key.client.id, home.type, first, second};
  return {key.client.id, home.type, key.tax_year, first, second};
}

std::set<const RecordHome*> homes_of(const RecordClass& record_class) {
  std::set<const RecordHome*> homes;
  for (const Member* member : record_class.members()) {
    if (member->home()) homes.insert(member->home());
  }
  return homes;
}

bool keeps_own_members(const RecordClass& record_class) {
  return std::any_of(record_class.members().begin(), record_class.members().end(),
                     [](const Member* member) { return !member->home(); });
}

bool is_count(const Record& record, std::int32_t field) {
  return record.layout().find(field)->kind == quay::FieldKind::Long;
}

// An answer that was never given leaves the member's default.
void take_answer(const Record& from, std::int32_t field, bool opposite, bool& answer) {
  const char letter = is_count(from, field) ? (from.integer(quay::NumberField(field)) ? 'Y' : 'N')
                                            : from.letter(quay::AnswerField(field));
  if (letter == 'Y') answer = !opposite;
  if (letter == 'N') answer = opposite;
}

void take_member(const Record& from, const Member& member, StoredRecord& record) {
  void* place = member.of(record);
  const std::int32_t field = member.field();
  switch (member.kind()) {
    case MemberKind::Money:
      *static_cast<mm_buffer*>(place) = from.money(quay::MoneyField(field));
      return;
    case MemberKind::Flag:
    case MemberKind::OppositeFlag:
      take_answer(from, field, member.kind() == MemberKind::OppositeFlag, *static_cast<bool*>(place));
      return;
    case MemberKind::Number:
    case MemberKind::Day:
      *static_cast<std::int32_t*>(place) = from.integer(quay::NumberField(field));
      return;
    case MemberKind::Real:
      *static_cast<double*>(place) = from.real(quay::RealField(field));
      return;
    case MemberKind::Text:
      *static_cast<std::string*>(place) = from.text(quay::TextField(field));
      return;
    case MemberKind::Lines:
    case MemberKind::Reference:
      throw std::logic_error(std::string(member.name()) + " can't stand in a practice record");
  }
}

void put_answer(Record& into, std::int32_t field, bool answer) {
  if (is_count(into, field)) {
    into.set_integer(quay::NumberField(field), answer);
  } else {
    into.set_yes(quay::AnswerField(field), answer);
  }
}

void put_member(Record& into, const Member& member, const StoredRecord& record) {
  const void* place = member.of(const_cast<StoredRecord&>(record));  // read only
  const std::int32_t field = member.field();
  switch (member.kind()) {
    case MemberKind::Money:
      into.set_money(quay::MoneyField(field), *static_cast<const mm_buffer*>(place));
      return;
    case MemberKind::Flag:
      put_answer(into, field, *static_cast<const bool*>(place));
      return;
    case MemberKind::OppositeFlag:
      put_answer(into, field, !*static_cast<const bool*>(place));
      return;
    case MemberKind::Number:
    case MemberKind::Day:
      into.set_integer(quay::NumberField(field), *static_cast<const std::int32_t*>(place));
      return;
    case MemberKind::Real:
      into.set_real(quay::RealField(field), *static_cast<const double*>(place));
      return;
    case MemberKind::Text:
      into.set_text(quay::TextField(field), *static_cast<const std::string*>(place));
      return;
    case MemberKind::Lines:
    case MemberKind::Reference:
      throw std::logic_error(std::string(member.name()) + " can't stand in a practice record");
  }
}

bool read_home(StoredRecord& record, const RecordHome& home, const StoreKey& key) {
  const auto file = open_file(file_name(home, key.tax_year));
  if (!file) return false;
  Record stored(home.layout());
  file->key = record_key(home, key);
  if (!found(*file, op::Equal, file->read(op::Equal, &stored))) return false;
  for (const Member* member : record.record_class().members()) {
    if (member->home() == &home) take_member(stored, *member, record);
  }
  return true;
}

void write_home(const StoredRecord& record, const RecordHome& home, const StoreKey& key) {
  const std::string name = file_name(home, key.tax_year);
  const bool is_of_year = home.file == RecordHome::File::Year;
  const int made = is_of_year ? quay::ensure_year_file(quay::practice_directory(), key.tax_year) : status::Ok;
  if (made != status::Ok) fail(name, op::Insert, made);
  const auto file = open_file(name);
  if (!file) fail(name, op::Insert, status::NoFile);
  Record stored(home.layout());
  file->key = record_key(home, key);
  const bool exists = found(*file, op::Equal, file->read(op::Equal, &stored));
  const Record before = stored;
  for (const Member* member : record.record_class().members()) {
    if (member->home() == &home) put_member(stored, *member, record);
  }
  if (exists) {
    const bool is_changed = !std::equal(stored.bytes(), stored.bytes() + home.layout().length(), before.bytes());
    if (is_changed) require(*file, op::Update, file->update(stored));
  } else {
    quay::fill_link_fields(stored, file->key);
    require(*file, op::Insert, file->insert(stored));
  }
}

void delete_home(const RecordHome& home, const StoreKey& key) {
  const auto file = open_file(file_name(home, key.tax_year));
  if (!file) return;
  file->key = record_key(home, key);
  if (found(*file, op::Equal, file->read(op::Equal))) require(*file, op::Delete, file->erase());
}

std::vector<StoreKey> find_in_home(const RecordHome& home, const PMCO_INT_REF& client, std::int32_t tax_year) {
  std::vector<StoreKey> keys;
  const std::size_t same = home.file == RecordHome::File::Year ? 2 : 3;
  for (const quay::Key& key : keys_under(file_name(home, tax_year), record_key(home, {client, tax_year}), same)) {
    keys.push_back(with_ending(client, tax_year, key[same], key[same + 1]));
  }
  return keys;
}

// Members that the data store keeps.

// The key cuts a longer name, and a search has to ask for what the key holds.
std::string_view stored_name(const RecordClass& record_class) {
  return quay::cut_text(record_class.name(), kNameWidth);
}

quay::Key store_key(const RecordClass& record_class, const StoreKey& key) {
  const auto [first, second] = ending(key);
  return {stored_name(record_class), key.client.kind, key.client.id, key.tax_year, first, second};
}

quay::RawRecord stored_form(const StoredRecord& record, const StoreKey& key) {
  json members = json::object();
  for (const Member* member : record.record_class().members()) {
    if (!member->home()) members[std::string(member->name())] = member_value(record, *member);
  }
  const std::string text = members.dump();
  quay::RawRecord raw(kMembersOffset + text.size());
  raw.put_text(0, kNameWidth, stored_name(record.record_class()));
  raw.put_byte(40, key.client.kind);
  raw.put_long(41, key.client.id);
  raw.put_long(45, key.tax_year);
  raw.put_long(49, ending(key).first);
  raw.put_long(53, ending(key).second);
  std::copy(text.begin(), text.end(), raw.bytes().begin() + kMembersOffset);
  return raw;
}

// A member that the class no longer has is passed over, so a practice outlives a change of the program.
void take_stored_form(const quay::RawRecord& raw, StoredRecord& record) {
  const json members = json::parse(raw.bytes().begin() + kMembersOffset, raw.bytes().end(), nullptr, false);
  if (!members.is_object()) fail(std::string(kStoreFile), op::Equal, status::Damaged);
  for (const auto& [name, value] : members.items()) {
    const Member* member = record.record_class().find(name);
    if (member && !member->home()) set_member(record, *member, value);
  }
}

bool read_own(StoredRecord& record, const StoreKey& key) {
  const auto file = open_file(std::string(kStoreFile));
  if (!file) return false;
  quay::RawRecord raw;
  file->key = store_key(record.record_class(), key);
  if (!found(*file, op::Equal, file->read_raw(op::Equal, raw))) return false;
  take_stored_form(raw, record);
  return true;
}

void write_own(const StoredRecord& record, const StoreKey& key) {
  const auto file = open_file(std::string(kStoreFile));
  if (!file) fail(std::string(kStoreFile), op::Insert, status::NoFile);
  const quay::RawRecord raw = stored_form(record, key);
  quay::RawRecord before;
  file->key = store_key(record.record_class(), key);
  if (!found(*file, op::Equal, file->read_raw(op::Equal, before))) {
    require(*file, op::Insert, file->insert_raw(raw));
  } else if (before.bytes() != raw.bytes()) {  // a change has to wait for the disk
    require(*file, op::Update, file->update_raw(raw));
  }
}

void delete_own(const RecordClass& record_class, const StoreKey& key) {
  const auto file = open_file(std::string(kStoreFile));
  if (!file) return;
  quay::RawRecord raw;
  file->key = store_key(record_class, key);
  if (found(*file, op::Equal, file->read_raw(op::Equal, raw))) require(*file, op::Delete, file->erase());
}

std::vector<StoreKey> find_own(const RecordClass& record_class, const PMCO_INT_REF& client, std::int32_t tax_year) {
  std::vector<StoreKey> keys;
  for (const quay::Key& key : keys_under(std::string(kStoreFile), store_key(record_class, {client, tax_year}), 4)) {
    keys.push_back(with_ending(client, tax_year, key[4], key[5]));
  }
  return keys;
}

constexpr int kByFirstNumber = 1;  // key: class, first number, client, year, second number

void as_one_step(const std::function<void()>& change) {
  const int done = quay::do_as_one_step(quay::practice_directory(), change);
  if (done != status::Ok) fail("the practice", 0, done);
}

}  // namespace

bool read_record(StoredRecord& record, const StoreKey& key) {
  const auto& record_class = record.record_class();
  bool any = keeps_own_members(record_class) && read_own(record, key);
  for (const RecordHome* home : homes_of(record_class)) any = read_home(record, *home, key) || any;
  record.set_record_number(key.number, key.parent);
  return any;
}

bool record_exists(const RecordClass& record_class, const StoreKey& key) {
  return read_record(*record_class.create(), key);
}

void write_record(const StoredRecord& record, const StoreKey& key) {
  as_one_step([&] {
    for (const RecordHome* home : homes_of(record.record_class())) write_home(record, *home, key);
    if (keeps_own_members(record.record_class())) write_own(record, key);
  });
}

void delete_record(const RecordClass& record_class, const StoreKey& key) {
  as_one_step([&] {
    for (const RecordHome* home : homes_of(record_class)) delete_home(*home, key);
    if (keeps_own_members(record_class)) delete_own(record_class, key);
  });
}

std::vector<StoreKey> find_records(const RecordClass& record_class, const PMCO_INT_REF& client, std::int32_t tax_year) {
  std::vector<StoreKey> keys;
  if (keeps_own_members(record_class)) keys = find_own(record_class, client, tax_year);
  for (const RecordHome* home : homes_of(record_class)) {
    for (const StoreKey& key : find_in_home(*home, client, tax_year)) {
      const auto same = [&](const StoreKey& known) { return ending(known) == ending(key); };
      if (std::none_of(keys.begin(), keys.end(), same)) keys.push_back(key);
    }
  }
  std::sort(keys.begin(), keys.end(), [](const StoreKey& a, const StoreKey& b) { return ending(a) < ending(b); });
  return keys;
}

std::vector<StoreKey> find_records_under(const RecordClass& record_class, std::int32_t parent) {
  std::vector<StoreKey> keys;
  for (const quay::Key& key :
       keys_under(std::string(kStoreFile), {stored_name(record_class), parent}, 2, kByFirstNumber)) {
    const PMCO_INT_REF client{static_cast<std::uint8_t>(key[2]), key[3]};
    if (key[5]) keys.push_back({client, key[4], key[5], parent});
  }
  return keys;
}

}  // namespace PersonalTax::Data
