#include "host/entries/entry_records.h"

#include <algorithm>
#include <stdexcept>

#include "host/entries/property_entries.h"
#include "host/words/record_names.h"
#include "host/words/word_table.h"
#include "platform/records/record_file.h"
#include "platform/text/text.h"
#include "records/fields/property.h"
#include "records/file_names.h"
#include "records/layouts.h"
#include "records/practice_files.h"
#include "records/year_links.h"
#include "store/data_access.h"

namespace quay {
namespace {

using nlohmann::json;
using PersonalTax::Data::StoreKey;

[[noreturn]] void fail(const std::string& file, int record_status) {
  throw PersonalTax::Data::DataException(file + " can't be written", op::Insert, record_status);
}

// The last two numbers of a record's key.
std::pair<std::int32_t, std::int32_t> key_ending(const EntryPosition& position) {
  if (position.parent) return {*position.parent, position.number};
  return {position.number, 0};
}

void set_text(Record& record, const Field& field, const std::string& value) {
  require_length(value, room_for_text(&field));
  record.set_text(TextField(field.id), value);
}

void set_field(Record& record, std::int32_t id, const json& value) {
  const Field& field = *record.layout().find(id);
  const bool is_integer = field.kind == FieldKind::Long || field.kind == FieldKind::Short;
  if (field.kind == FieldKind::Money) {
    const bool is_marked = value.is_array();
    record.set_money(MoneyField(id),
                     is_marked ? mm_buffer(value[0].get<double>(), value[1].get<char>()) : value.get<double>());
  } else if (field.kind == FieldKind::Double) {
    record.set_real(RealField(id), value.get<double>());
  } else if (value.is_boolean() && field.kind == FieldKind::Long) {
    record.set_integer(NumberField(id), value.get<bool>());
  } else if (value.is_boolean()) {
    record.set_yes(AnswerField(id), value.get<bool>());
  } else if (value.is_string() && is_integer) {
    record.set_integer(NumberField(id), value.get_ref<const std::string&>().at(0));
  } else if (value.is_string()) {
    set_text(record, field, value.get_ref<const std::string&>());
  } else {
    record.set_integer(NumberField(id), value.get<std::int32_t>());
  }
}

bool read_stored(RecordFile& file, Record& record) {
  const int read = file.read(op::Equal, &record);
  if (read != status::Ok && !ends_search(read)) fail(file.name(), read);
  return read == status::Ok;
}

// Several entries may fill one record, such as accounts and their expenses: the fields of the others stay.
using EnteredFields = std::vector<std::pair<std::int32_t, json>>;
void add_fields_stored_before(RecordFile& file, Record& record, const EnteredFields& entered) {
  read_stored(file, record);
  for (const auto& [id, value] : entered) set_field(record, id, value);
}

// Payments and withdrawals are stored by their date. Those of one day add up.
void add_amounts_of_same_day(RecordFile& file, Record& record, const EnteredFields& entered) {
  Record stored(record.layout());
  if (!read_stored(file, stored)) return;
  for (const auto& [id, value] : entered) {
    const MoneyField amount(id);
    record.set_money(amount, record.money(amount) + stored.money(amount));
  }
}

// A record of the client data year files. One that has a fixed number stands beside others of its type.
class YearRecord : public EntryRecord {
 public:
  YearRecord(int type, std::int32_t fixed_number) : type_(type), fixed_number_(fixed_number) {}

  void set(const std::string& field, const json& value) override {
    const std::int32_t id = number_in(field).value_or(0);
    if (!record_) record_.emplace(year_layout(type_, AnyField(id)));
    if (!record_->has_field(AnyField(id))) throw std::logic_error(record_->layout().name() + " has no field " + field);
    set_field(*record_, id, value);
    entered_.emplace_back(id, value);
  }

  std::int32_t store(ClientImport& import, const EntryPosition& position) override {
    if (!record_) record_.emplace(year_layout(type_));
    const std::string name = year_file_name(import.tax_year);
    int file_status = ensure_year_file(practice_directory(), import.tax_year);
    const auto file = open_record_file(practice_directory(), name, &file_status);
    if (!file) fail(name, file_status);
    const auto [first, second] = key_ending({position.parent, fixed_number_ ? fixed_number_ : position.number});
    file->key = {import.client.id, type_, first, second};
    add_fields_stored_before(*file, *record_, entered_);
    fill_link_fields(*record_, file->key);
    if (type_ == uk_property_expense::kRecord) split_residential_finance_costs(*record_, import.tax_year);
    if (const int written = insert_or_update(*file, *record_); written != status::Ok) fail(name, written);
    return position.number;
  }

 private:
  YearRecordType type_;
  std::int32_t fixed_number_;
  std::optional<Record> record_;
  EnteredFields entered_;
};

class StoreRecord : public EntryRecord {
 public:
  explicit StoreRecord(const PersonalTax::Data::RecordClass& record_class) : record_(record_class.create()) {}

  void set(const std::string& field, const json& value) override {
    const auto* member = record_->record_class().find(field);
    if (!member) throw std::logic_error(std::string(record_->record_class().name()) + " has no member " + field);
    if (member->kind() == PersonalTax::Data::MemberKind::Lines && value.is_string())
      return PersonalTax::Data::set_member(*record_, *member, json::array({value}));
    const bool is_day = member->kind() == PersonalTax::Data::MemberKind::Day;
    PersonalTax::Data::set_member(*record_, *member, is_day ? json(iso_date(value.get<DayNumber>())) : value);
  }

  std::int32_t store(ClientImport& import, const EntryPosition& position) override {
    const auto [first, second] = key_ending(position);
    const StoreKey key = second ? StoreKey{import.client, import.tax_year, second, first}
                                : StoreKey{import.client, import.tax_year, first};
    PersonalTax::Data::write_record(*record_, key);
    return position.number;
  }

 private:
  std::unique_ptr<PersonalTax::Data::StoredRecord> record_;
};

class ListedEntry : public EntryRecord {
 public:
  explicit ListedEntry(const ListedRecord& row) : row_(row), record_(layout_named(row.layout)) {}

  void set(const std::string& field, const json& value) override {
    const auto id = number_in(field);
    if (id && record_.has_field(AnyField(*id))) {
      entered_.emplace_back(*id, value);
      return set_field(record_, *id, value);
    }
    if (std::ranges::find(row_.key, json(field)) == row_.key.end()) {
      throw std::logic_error(row_.name + " has no field " + field);
    }
    in_key_[field] = value;
  }

  std::int32_t store(ClientImport& import, const EntryPosition& position) override {
    constexpr const char* kFile = file_name::kBusinessRecords;
    int file_status = status::Ok;
    const auto file = open_record_file(practice_directory(), kFile, &file_status);
    if (!file) fail(kFile, file_status);
    const bool is_stored_by_date = in_key_.contains("date");
    in_key_["parent"] = position.parent.value_or(0);
    in_key_["number"] = position.number;
    in_key_["year"] = import.tax_year;
    in_key_["trade"] = import.trade.number;
    file->key = {import.client.id};
    for (std::size_t part = 0; part < row_.key.size(); ++part) {
      const json& written = row_.key[part];
      file->key.set(part + 1, written.is_string() ? in_key_.value(written.get<std::string>(), 0) : written.get<int>());
    }
    is_stored_by_date ? add_amounts_of_same_day(*file, record_, entered_)
                      : add_fields_stored_before(*file, record_, entered_);
    if (const int written = insert_or_update(*file, record_); written != status::Ok) fail(kFile, written);
    return position.number;
  }

 private:
  const ListedRecord& row_;
  Record record_;
  EnteredFields entered_;
  json in_key_ = json::object();
};

class Facts : public EntryRecord {
 public:
  explicit Facts(const FactKeeper& keeper) : keeper_(keeper) {}

  void set(const std::string& field, const json& value) override {
    if (std::ranges::find(keeper_.facts, field) == keeper_.facts.end()) {
      throw std::logic_error(std::string(keeper_.name) + " has no " + field);
    }
    facts_[field] = value.is_array() ? value.at(0) : value;  // an amount with its marker
  }
  std::int32_t store(ClientImport& import, const EntryPosition&) override { return keeper_.store(import, facts_); }

 private:
  const FactKeeper& keeper_;
  json facts_ = json::object();
};

}  // namespace

void require_stored(int write_status, const char* what) {
  if (write_status == status::Ok) return;
  throw PersonalTax::Data::DataException(std::string(what) + " can't be stored", op::Insert, write_status);
}

void require_length(const std::string& text, std::size_t most_bytes) {
  if (text.size() <= most_bytes) return;
  const bool is_plain = character_count(text) == text.size();
  throw std::invalid_argument("must be at most " + std::to_string(most_bytes) + " letters long" +
                              (is_plain ? "" : "; those with accents and of other alphabets count two or three times"));
}

std::unique_ptr<EntryRecord> make_entry_record(const std::string& name) {
  if (const auto year_record = year_record_named(name)) {
    return std::make_unique<YearRecord>(year_record->type, year_record->fixed_number);
  }
  const auto& keepers = fact_keepers();
  const auto keeper = std::ranges::find(keepers, name, [](const FactKeeper& row) { return std::string(row.name); });
  if (keeper != keepers.end()) return std::make_unique<Facts>(*keeper);
  if (const ListedRecord* listed = listed_record_named(name)) return std::make_unique<ListedEntry>(*listed);
  if (const auto* record_class = PersonalTax::Data::RecordClass::named(name)) {
    return std::make_unique<StoreRecord>(*record_class);
  }
  throw std::logic_error("The word table: there is no record " + name);
}

}  // namespace quay
