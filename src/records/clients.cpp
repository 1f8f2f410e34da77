#include "records/clients.h"

#include "platform/records/record_walk.h"
#include "records/client_numbers.h"
#include "records/fields/client.h"
#include "records/file_names.h"
#include "records/practice_files.h"

namespace quay {
namespace {

constexpr std::size_t kIndexLength = 28, kIndexReference = 0, kReferenceWidth = 11, kIndexKind = 11, kIndexId = 12,
                      kIndexFlags = 20;
constexpr std::int32_t kInUse = 0x02;
constexpr int kIndexById = 1;

constexpr std::size_t kClientLength = 171, kClientId = 0, kGender = 162, kDateOfBirth = 163, kDateOfDeath = 167;
constexpr struct {
  std::size_t offset, width;
  std::string ClientRecord::*text;
} kClientTexts[] = {{4, 21, &ClientRecord::surname},
                    {46, 11, &ClientRecord::initials},
                    {57, 11, &ClientRecord::title},
                    {68, 31, &ClientRecord::forenames},
                    {120, 21, &ClientRecord::salutation}};

const Layout& details_layout() {
  static const Layout layout("client_details", 64, "101-102 2T21 at 0; 103-104 2X4 at 42; 105 T14 at 50");
  return layout;
}

constexpr std::size_t kContactLength = 4604, kContactKind = 0, kContactId = 1, kPostcode = 175, kPostcodeWidth = 9,
                      kCountry = 184, kCountryWidth = 41, kPhones = 225, kNumberWidth = 21, kPhoneWidth = 22,
                      kMostPhones = 8;
constexpr struct { std::size_t offset, width; } kAddressLines[] = {{5, 41}, {46, 41}, {87, 41}, {128, 26}, {154, 21}};

// A handle of its own, so that a lookup never disturbs somebody's walk through the same file.
std::unique_ptr<RecordFile> open(std::string_view name) {
  int open_status = status::Ok;
  auto file = open_record_file(practice_directory(), name, &open_status);
  if (!file) BTError(nullptr, name, open_status);
  return file;
}

// False when there is none. A failure is reported, and answers false as well.
bool was_found(const RecordFile& file, int read_status) {
  if (read_status != status::Ok && !ends_search(read_status)) BTError(&file, "", read_status);
  return read_status == status::Ok;
}

bool read_raw_record(std::string_view name, const Key& key, RawRecord& record, int key_number = 0) {
  const auto file = open(name);
  if (!file) return false;
  file->key = key;
  return was_found(*file, file->read_raw(op::Equal, record, key_number));
}

// Adds the record, or replaces the one with this key.
int write_raw_record(std::string_view name, const RawRecord& record, const Key& key, int key_number = 0) {
  const auto file = open(name);
  if (!file) return status::Failed;
  const int inserted = file->insert_raw(record);
  if (inserted != status::Duplicate) return inserted;
  file->key = key;
  RawRecord before;
  const int found = file->read_raw(op::Equal, before, key_number);
  if (found == status::NotFound) return status::Duplicate;  // of another key
  return found == status::Ok ? file->update_raw(record) : found;
}

ClientDetails details_in(const Record& record) {
  return {record.text(client_tax_details::kTaxReference),
          record.text(client_tax_details::kSecondReference),
          {record.text(client_tax_details::kTaxOffice), record.text(client_tax_details::kTaxOfficeSuffix)},
          record.text(client_tax_details::kNiNumber)};
}

int write_details(std::int32_t client_id, const ClientDetails& details) {
  Record record(details_layout());
  record.set_text(client_tax_details::kTaxReference, details.tax_reference);
  record.set_text(client_tax_details::kSecondReference, details.second_reference);
  record.set_text(client_tax_details::kTaxOffice, details.tax_office[0]);
  record.set_text(client_tax_details::kTaxOfficeSuffix, details.tax_office[1]);
  record.set_text(client_tax_details::kNiNumber, details.ni_number);
  const auto file = open(file_name::kClientTaxDetails);
  if (!file) return status::Failed;
  file->key = {PMCO_INT_REF::kClient, client_id};
  Record before(details_layout());
  int written = file->insert(record);
  if (written == status::Duplicate) {
    written = file->read(op::Equal, &before);
    if (written == status::Ok) written = file->update(record);
  }
  return written == status::Ok ? replace_client_numbers(client_id, details_in(before), details) : written;
}

bool is_client_in_use(const RawRecord& entry) {
  return entry.byte(kIndexKind) == PMCO_INT_REF::kClient && (entry.long_at(kIndexFlags) & kInUse);
}

}  // namespace

std::optional<std::int32_t> FindClientIdByReference(std::string_view reference) {
  RawRecord entry;
  if (!read_raw_record(file_name::kIndex, {reference}, entry) || !is_client_in_use(entry)) return std::nullopt;
  return entry.long_at(kIndexId);
}

std::optional<std::string> FindClientReference(std::int32_t client_id) {
  RawRecord entry;
  if (!read_raw_record(file_name::kIndex, {PMCO_INT_REF::kClient, client_id}, entry, kIndexById) ||
      !is_client_in_use(entry)) {
    return std::nullopt;
  }
  return entry.text_at(kIndexReference, kReferenceWidth);
}

std::optional<int> FindClientCurrentYear(std::int32_t client_id) {
  constexpr std::size_t kTaxYear = 4, kMark = 8;
  constexpr int kCurrent = 1, kInHand = 2;
  const auto years = open(file_name::kBatchClients);
  if (!years) return std::nullopt;
  std::optional<int> in_hand;
  RawRecord year;
  RecordWalk walk(years.get(), {client_id}, 1);
  while (walk.next(year)) {
    if (year.short_at(kMark) == kCurrent) return year.long_at(kTaxYear);
    if (year.short_at(kMark) == kInHand) in_hand = year.long_at(kTaxYear);
  }
  return in_hand;
}

std::optional<ClientRecord> read_client(std::int32_t client_id) {
  RawRecord record;
  if (!read_raw_record(file_name::kClients, {client_id}, record)) return std::nullopt;
  ClientRecord client;
  client.id = client_id;
  for (const auto& place : kClientTexts) client.*place.text = record.text_at(place.offset, place.width);
  client.gender = record.byte(kGender);
  client.date_of_birth = record.long_at(kDateOfBirth);
  client.date_of_death = record.long_at(kDateOfDeath);
  return client;
}

std::optional<ClientDetails> read_client_details(std::int32_t client_id) {
  const auto file = open(file_name::kClientTaxDetails);
  if (!file) return std::nullopt;
  file->key = {PMCO_INT_REF::kClient, client_id};
  Record record(details_layout());
  if (!was_found(*file, file->read(op::Equal, &record)) && !ends_search(file->last_status())) return std::nullopt;
  return details_in(record);
}

std::optional<ContactRecord> read_contact(const PMCO_INT_REF& reference) {
  RawRecord record;
  if (!read_raw_record(file_name::kContacts, {reference.kind, reference.id}, record)) return std::nullopt;
  ContactRecord contact;
  for (std::size_t i = 0; i < contact.address.lines.size(); ++i) {
    contact.address.lines[i] = record.text_at(kAddressLines[i].offset, kAddressLines[i].width);
  }
  contact.address.postcode = record.text_at(kPostcode, kPostcodeWidth);
  contact.country = record.text_at(kCountry, kCountryWidth);
  for (std::size_t phone = kPhones; phone < kPhones + kMostPhones * kPhoneWidth; phone += kPhoneWidth) {
    const std::string number = record.text_at(phone, kNumberWidth);
    if (!number.empty()) contact.phones.push_back({number, record.byte(phone + kNumberWidth) != 0});
  }
  return contact;
}

int write_client(std::string_view reference, const ClientRecord& client, const ClientDetails& details) {
  RawRecord entry(kIndexLength);
  entry.put_text(kIndexReference, kReferenceWidth - 1, reference);
  entry.put_byte(kIndexKind, PMCO_INT_REF::kClient);
  entry.put_long(kIndexId, client.id);
  entry.put_long(kIndexFlags, kInUse);

  RawRecord record(kClientLength);
  record.put_long(kClientId, client.id);
  for (const auto& place : kClientTexts) record.put_text(place.offset, place.width - 1, client.*place.text);
  record.put_byte(kGender, client.gender);
  record.put_long(kDateOfBirth, client.date_of_birth);
  record.put_long(kDateOfDeath, client.date_of_death);

  Transaction step(practice_directory());
  int written = step.begin_status();
  if (written == status::Ok) written = write_raw_record(file_name::kClients, record, {client.id});
  if (written == status::Ok) written = write_details(client.id, details);
  if (written == status::Ok)
    written = write_raw_record(file_name::kIndex, entry, {PMCO_INT_REF::kClient, client.id}, kIndexById);
  return written == status::Ok ? step.commit() : written;
}

int write_contact(const PMCO_INT_REF& reference, const ContactRecord& contact) {
  RawRecord record(kContactLength);
  record.put_byte(kContactKind, reference.kind);
  record.put_long(kContactId, reference.id);
  for (std::size_t i = 0; i < contact.address.lines.size(); ++i) {
    record.put_text(kAddressLines[i].offset, kAddressLines[i].width - 1, contact.address.lines[i]);
  }
  record.put_text(kPostcode, kPostcodeWidth - 1, contact.address.postcode);
  record.put_text(kCountry, kCountryWidth - 1, contact.country);
  std::size_t place = kPhones;
  for (const ContactRecord::Phone& phone : contact.phones) {
    if (place == kPhones + kMostPhones * kPhoneWidth) break;
    record.put_text(place, kNumberWidth - 1, phone.number);
    record.put_byte(place + kNumberWidth, phone.main);
    place += kPhoneWidth;
  }
  return write_raw_record(file_name::kContacts, record, {reference.kind, reference.id});
}

}  // namespace quay
