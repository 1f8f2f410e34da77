/*
 * Turns the parts "client", "address" and "marriage" of a client file into stored records, and
 * lists for each part of a file the names of its facts and the function that stores them. The
 * store functions share one ClientImport: store_client sets the client in it, and the address and
 * the marriage are then stored for that client, so the client has to come first. A marriage is
 * matched against those already stored, written with its partners in a fixed order, and then takes
 * the place of others of the same wedding or is refused beside one that overlaps. What was said of
 * allowances for couples moves along to the marriage that remains. A refusal is thrown as an
 * exception, while doubts are added to the warnings of the import.
 */
#include <algorithm>
#include <array>
#include <limits>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/client/spouse.h"
#include "host/entries/account_facts.h"
#include "host/entries/couples_year.h"
#include "host/entries/employments.h"
#include "host/entries/entry_records.h"
#include "host/entries/trade_facts.h"
#include "platform/text/text.h"
#include "records/client_changes.h"
#include "records/client_years.h"
#include "records/practice_files.h"
#include "store/data_access.h"
#include "store/marriages.h"
#include "store/people.h"

namespace quay {
namespace {

using nlohmann::json;
using namespace PersonalTax::Data;

constexpr int kPeopleNumbers = 1101;

// A fact that the file leaves out reads as empty text, and one that is there but isn't text makes
// value() throw.
std::string text(const json& facts, const char* name) {
  return facts.value(name, "");
}
// Dates are read this way too, so a date that is left out comes back as 0.
std::int32_t number(const json& facts, const char* name) {
  return facts.value(name, 0);
}

// Clients and spouses who are no clients draw from the same sequence. A 0 means that no number was
// had, and it must not get into a record, since the code here takes an id of 0 for a person not
// stored yet.
std::int32_t new_person_number() {
  const std::int32_t id = next_sequence_number(practice_directory(), kPeopleNumbers);
  if (id == 0) throw DataException("no number for a new client can be had", op::Insert, status::Failed);
  return id;
}

std::string first_character(std::string_view text) {
  // Grows byte by byte until cut_text answers with something, so a first character of several
  // bytes is taken whole. For text that isn't empty the length stops at its size.
  std::size_t length = 1;
  while (length < text.size() && cut_text(text, length).empty()) ++length;
  return std::string(cut_text(text, length));
}

std::string initials_of(const std::string& forenames) {
  std::string initials;
  // Spaces are trimmed and collapsed before the split, so that a double space makes no empty name:
  // " Anna  Maria " gives "A M".
  for (const std::string& name : split(CollapseSpaces(trim(forenames)), ' ')) {
    initials += (initials.empty() ? "" : " ") + first_character(name);
  }
  return initials;
}

// The prefix lets one function read the client's own facts and, with "spouse_", those of the
// spouse in a marriage. That part has no fact for the spouse's initials, so they are made from the
// forenames.
ClientRecord person_from(const json& facts, const std::string& prefix = "") {
  const auto fact = [&](const char* name) { return text(facts, (prefix + name).c_str()); };
  const auto day = [&](const char* name) { return number(facts, (prefix + name).c_str()); };
  ClientRecord person;
  person.surname = fact("surname");
  person.forenames = fact("forenames");
  person.title = fact("title");
  person.initials = fact("initials");
  person.salutation = fact("salutation");
  person.gender = static_cast<std::uint8_t>(day("sex"));
  person.date_of_birth = day("date_of_birth");
  person.date_of_death = day("date_of_death");
  if (person.initials.empty()) person.initials = initials_of(person.forenames);
  return person;
}

// Marriage

struct MarriedDays {
  // The largest day there is stands for a marriage without an end, so that end_by and the
  // comparisons need no special case for it.
  static constexpr DayNumber kLasts = std::numeric_limits<DayNumber>::max();
  DayNumber wedding = kNoDate, end = kLasts;

  // The earliest end counts: after a divorce on day 500, a death on day 700 changes nothing. A
  // missing day leaves the end as it was.
  void end_by(DayNumber day) { end = day == kNoDate ? end : std::min(end, day); }
  // The day of the end is no longer part of the marriage. One from day 100 to 200 and one from day
  // 200 on don't overlap, so a new wedding may fall on the day the former marriage ended.
  bool overlap(const MarriedDays& other) const { return wedding < other.end && other.wedding < end; }
  // Nobody marries twice on a day. One without a date that has ended may be an earlier one.
  bool are_of_same_wedding(const MarriedDays& told) const {
    // This isn't symmetric: it is asked of the stored marriage, with the one from the file as the
    // argument. Without dates, a stored one that still lasts matches, but one that ended on day
    // 500 matches only if the file's ended on day 500 too.
    return wedding == told.wedding && (wedding != kNoDate || end == kLasts || end == told.end);
  }
};

// A death recorded with either partner ends the marriage as a divorce does, even where the
// marriage itself has no such date. A partner without an id has no record to look into.
MarriedDays days_of_marriage(const MarriagesData& marriage) {
  MarriedDays days{marriage.get_DateMarried()};
  days.end_by(marriage.get_DateDivorced());
  days.end_by(marriage.get_DateWidowed());
  for (const PMCO_INT_REF& person : {marriage.get_PartnerA(), marriage.get_PartnerB()}) {
    if (person.id != 0) days.end_by(read_person(person).value_or(ClientRecord()).date_of_death);
  }
  return days;
}

std::vector<MarriagesData> marriages_of(const PMCO_INT_REF& person) {
  std::vector<MarriagesData> marriages;
  MarriagesDA().Read(person, marriages);
  return marriages;
}

// All four dates are overwritten, so one that the file leaves out is cleared from a stored
// marriage. That is why store_marriage notes the known days beforehand and warns of those lost.
void set_dates_of_marriage(MarriagesData& marriage, const json& facts) {
  marriage.set_DateMarried(number(facts, "date"));
  marriage.set_DateSeparated(number(facts, "separated"));
  marriage.set_DateDivorced(number(facts, "divorced"));
  marriage.set_DateWidowed(number(facts, "widowed"));
}

// A surname changes with a wedding, so forenames decide where both have them.
bool has_spouses_name(const PMCO_INT_REF& person, const json& facts) {
  // If either side lacks forenames, the surname decides. Otherwise "Ann Smith" and "Ann Jones"
  // count as the same spouse, and "Ann Smith" and "Eve Smith" don't.
  const ClientRecord known = read_person(person).value_or(ClientRecord()), told = person_from(facts, "spouse_");
  if (known.forenames.empty() || told.forenames.empty()) return equal_ignoring_case(known.surname, told.surname);
  return equal_ignoring_case(known.forenames, told.forenames);
}

// The stored marriage that the file tells of again; none when it tells of an earlier or later one. A partner without
// an id is no client.
std::optional<MarriagesData> find_marriage(const PMCO_INT_REF& client, const PMCO_INT_REF& partner, const json& facts) {
  // This record is never written; it serves to work out the days of the marriage in the same way
  // as for the stored ones.
  MarriagesData told;
  told.set_PartnerA(client);
  told.set_PartnerB(partner);
  set_dates_of_marriage(told, facts);
  MarriedDays told_days = days_of_marriage(told);
  // A spouse who is no client has no id yet at this point, so days_of_marriage can't find the
  // death, and it is taken from the file.
  if (partner.id == 0) told_days.end_by(number(facts, "spouse_date_of_death"));

  std::optional<MarriagesData> with_other_dates;
  for (const MarriagesData& known : marriages_of(client)) {
    const PMCO_INT_REF other = known.partner_of(client);
    // With a partner given, marriages to that very client are looked at; without one, those to
    // people who are no clients.
    if (partner.id ? other != partner : other.kind != PMCO_INT_REF::kNonClient) continue;
    const MarriedDays days = days_of_marriage(known);
    if (days.are_of_same_wedding(told_days)) return known;
    // The same wedding is returned at once, whatever the spouse's name, so a misspelt name can be
    // corrected. An overlap with another date is weaker: it needs the same spouse, and it is kept
    // as a fallback while the search goes on for a better match.
    if (days.overlap(told_days) && (partner.id || has_spouses_name(other, facts))) with_other_dates = known;
  }
  return with_other_dates;
}

// The reference is put in upper case here as in store_client, so that the file may write it either
// way.
PMCO_INT_REF client_referred_to(const std::string& reference) {
  const auto id = FindClientIdByReference(upper_case(reference));
  if (!id) {
    throw std::invalid_argument("there is no client " + reference +
                                " yet. \"spouse\" is the reference of one: import both files in one command. For a "
                                "spouse who is no client, enter \"spouse_forenames\" and \"spouse_surname\"");
  }
  return {PMCO_INT_REF::kClient, *id};
}

PMCO_INT_REF store_partner(const json& facts, const std::optional<MarriagesData>& known, const PMCO_INT_REF& client) {
  const ClientRecord person = person_from(facts, "spouse_");
  if (person.surname.empty()) throw std::invalid_argument("needs \"spouse\" or \"spouse_surname\"");
  PMCO_INT_REF partner{PMCO_INT_REF::kNonClient, 0};
  // The number of the known spouse is used again, so that a second import overwrites that person
  // instead of adding another. The surname is checked before this, so that a refused marriage
  // takes no number.
  if (known) partner = known->partner_of(client);
  if (partner.id == 0) partner.id = new_person_number();
  PersonNonClientData data;
  data.set_Surname(person.surname);
  data.set_Initials(person.initials);
  data.set_Title(person.title);
  data.set_Forenames(person.forenames);
  data.set_Gender(person.gender);
  data.set_DateOfBirth(person.date_of_birth);
  data.set_DateOfDeath(person.date_of_death);
  data.set_NINumber(text(facts, "spouse_ni_number"));
  PersonNonClientDA(partner).Write(data);
  return partner;
}

// What was said of the allowances passes to the new one. Whoever isn't in that one keeps it with the latest other.
void replace_marriage(const MarriagesData& former, const MarriagesData& marriage) {
  // The former marriage goes first, so that it is no longer stored when GetSpouseData is asked
  // below for the marriage of each year.
  MarriagesDA().Delete(former);
  for (const PMCO_INT_REF& person : {former.get_PartnerA(), former.get_PartnerB()}) {
    if (person.kind != PMCO_INT_REF::kClient) continue;
    // Say A was married to B and the new marriage is of A and C. What A's file said passes to the
    // new marriage, and what B's said passes to whatever marriage GetSpouseData finds for B at the
    // end of that year.
    const bool is_in_both = person == marriage.get_PartnerA() || person == marriage.get_PartnerB();
    for (const int tax_year : years_of_client(person.id)) {
      const SPOUSE_DATA other = GetSpouseData(person.id, tax_year_end(tax_year));
      if (is_in_both || other.status != SPOUSE_DATA::kNoMarriage)
        move_couples_year(person, tax_year, former, is_in_both ? marriage : other.marriage);
    }
    require_stored(note_client_change(person.id), "the change");
  }
}

// Of a husband and a wife he comes first, since the allowance of older marriages is his (ITA 2007 s45). An order that
// an earlier import chose doesn't count.
MarriagesData in_order(MarriagesData marriage) {
  // Pairs compare by sex first and then put a client before someone who is none. Of two women, one
  // of them a client, (2, false) comes before (2, true), so the client is first.
  const auto place = [](const PMCO_INT_REF& person) {
    const int sex = read_person(person).value_or(ClientRecord()).gender;
    return std::pair(sex == ClientRecord::kMale     ? 0
                     : sex == ClientRecord::kFemale ? 2
                                                    : 1,
                     person.kind == PMCO_INT_REF::kNonClient);
  };
  const PMCO_INT_REF first = marriage.get_PartnerA(), second = marriage.get_PartnerB();
  // With equal places the partners stay as they are, so that writing the marriage again doesn't
  // swap them back and forth.
  if (place(second) < place(first)) {
    marriage.set_PartnerA(second);
    marriage.set_PartnerB(first);
  }
  return marriage;
}

// The order is a part of the key, so another order is another record.
MarriagesData write_in_order(const MarriagesData& told) {
  MarriagesData marriage = in_order(told);
  // A marriage with a record number is already stored. If its partners change places, it is
  // written as a new record with the number 0, and the old one is removed after that, because the
  // words on allowances need the new marriage to move to. A new marriage has nothing to replace.
  const bool replaces = told.record_number() != 0 && marriage.get_PartnerA() != told.get_PartnerA();
  if (replaces) marriage.set_record_number(0);
  MarriagesDA().Write(marriage);
  if (replaces) replace_marriage(told, marriage);
  return marriage;
}

std::string name_of_person(const PMCO_INT_REF& person) {
  const ClientRecord record = read_person(person).value_or(ClientRecord());
  return std::string(trim(record.forenames + " " + record.surname));
}

[[noreturn]] void refuse_beside_marriage(const PMCO_INT_REF& person, const MarriagesData& known) {
  const DayNumber wedding = known.get_DateMarried();
  throw std::invalid_argument(
      "overlaps the marriage of " + name_of_person(person) + " to " + name_of_person(known.partner_of(person)) +
      ", which has " + (wedding == kNoDate ? "no \"date\"" : "the \"date\" " + iso_date(wedding)) +
      ". If that is another one, give each its \"date\", and import the earlier with the day of its end. If it is "
      "wrong, correct the spouse in one import and the date in the next");
}

// What allowances for couples rest on, beside the wedding, in the words of a client file.
struct KnownDay {
  const char* word;
  DayNumber day;
  // False marks a day that ends nothing, as the spouse's birthday. days_left_out treats such a day
  // apart from the ends.
  bool is_end = true;
};
using KnownDays = std::array<KnownDay, 4>;

// The order of the four entries is fixed, because days_left_out compares two such arrays place by
// place. If the marriage has no day of widowhood, the spouse's date of death stands in for it.
KnownDays known_days(const PMCO_INT_REF& client, const MarriagesData& marriage) {
  const ClientRecord spouse = read_person(marriage.partner_of(client)).value_or(ClientRecord());
  const DayNumber widowed = marriage.get_DateWidowed();
  return {{{"separated", marriage.get_DateSeparated()},
           {"divorced", marriage.get_DateDivorced()},
           {"widowed", widowed == kNoDate ? spouse.date_of_death : widowed},
           {"spouse_date_of_birth", spouse.date_of_birth, false}}};
}

// As they are copied into a file. Another end takes the place of the one that was known, and the client's own death
// ends the marriage by itself.
std::string days_left_out(const PMCO_INT_REF& client, const KnownDays& before, const MarriagesData& marriage) {
  // Compares the days known before with those stored now. If "separated" on day 500 is gone but
  // "divorced" on day 700 is new, has_another_end is set and no end is reported. A day equal to
  // the client's own death isn't reported either. The birthday of a spouse who is a client is left
  // out, as it isn't for this file to tell. The result starts with a comma and a space, which the
  // caller cuts off.
  const KnownDays now = known_days(client, marriage);
  const bool is_to_client = marriage.partner_of(client).kind == PMCO_INT_REF::kClient;
  const DayNumber died = read_person(client).value_or(ClientRecord()).date_of_death;
  std::string ends, birthday;
  bool has_another_end = false;
  for (std::size_t i = 0; i < now.size(); ++i) {
    const auto& [word, day, is_end] = before[i];
    if (now[i].day != kNoDate) {
      has_another_end |= is_end && now[i].day != day;
    } else if (day != kNoDate && day != died) {
      (is_end ? ends : birthday) += strprintf(", \"%s\": \"%s\"", word, iso_date(day).c_str());
    }
  }
  return (has_another_end ? "" : ends) + (is_to_client ? "" : birthday);
}

// The spouse's file may still tell of them.
void warn_of_days_left_out(ClientImport& import, const KnownDays& before, const MarriagesData& marriage) {
  const PMCO_INT_REF client = import.client, spouse = marriage.partner_of(client);
  const std::string left_out = days_left_out(client, before, marriage);
  if (left_out.empty()) return;
  // Everything is captured by value, since this may run after the function has returned. It reads
  // the marriages afresh, so the warning lapses once the days are told again or this marriage is
  // no longer stored.
  const auto still_holds = [=, wedding = marriage.get_DateMarried()] {
    return std::ranges::any_of(marriages_of(client), [&](const MarriagesData& now) {
      return now.partner_of(client) == spouse && now.get_DateMarried() == wedding &&
             !days_left_out(client, before, now).empty();
    });
  };
  const char* const in_spouses_file =
      spouse.kind == PMCO_INT_REF::kClient ? ", also into that of the spouse's file if it has one," : "";
  import.couples_warnings.push_back(
      {FindClientReference(spouse.id).value_or(""), 0,
       "this file's \"marriage\" leaves out what the practice knew of it, so that no longer counts: " +
           left_out.substr(2) + ". Copy what is right into it" + in_spouses_file +
           " and import again. What is wrong isn't told again",
       still_holds});
}

// Another marriage of the same day gives way: a spouse has become a client, or the client's file named the wrong one.
// What the partner's file says of another client isn't for this file to undo. What was known of the one that goes is
// kept in `known_before`.
void make_way_for_marriage(ClientImport& import, const PMCO_INT_REF& person, const MarriagesData& marriage,
                           std::optional<KnownDays>& known_before) {
  const MarriedDays told = days_of_marriage(marriage);
  // The list is read before the loop starts, so replace_marriage may delete records while it runs.
  for (const MarriagesData& known : marriages_of(person)) {
    const PMCO_INT_REF other = known.partner_of(person);
    const MarriedDays days = days_of_marriage(known);
    // This is the marriage just written, which must not give way to itself.
    if (other == marriage.partner_of(person) && days.wedding == told.wedding) continue;
    const bool is_to_client = other.kind == PMCO_INT_REF::kClient;
    // A marriage of the same wedding is replaced if it is the imported client's own, or if the
    // other person is no client. If the partner is stored as married to another client, it isn't
    // replaced, and an overlap is refused below.
    if (days.are_of_same_wedding(told) && (person == import.client || !is_to_client)) {
      // The first one known is kept. For a marriage that find_marriage has matched, the caller has
      // already filled this in.
      if (!known_before) known_before = known_days(person, known);
      replace_marriage(known, marriage);
      if (!is_to_client) continue;
      import.warnings.push_back(
          "this \"marriage\" replaces that to the client " + name_of_person(other) +
          ", to or from whom no allowance passes any more. If that is the spouse, say \"spouse\", "
          "and import both files again");
    } else if (days.overlap(told)) {
      refuse_beside_marriage(person, known);
    }
  }
}

// A year may have been told when the practice knew only of a marriage that had ended by then.
void settle_couples_years(const PMCO_INT_REF& client) {
  const std::vector<MarriagesData> marriages = marriages_of(client);
  // With fewer than two marriages there is no other one to which a year could move.
  if (marriages.size() < 2) return;
  for (const int tax_year : years_of_client(client.id)) {
    const SPOUSE_DATA couple = GetSpouseData(client.id, tax_year_end(tax_year));
    if (couple.status == SPOUSE_DATA::kNoMarriage) continue;
    for (const MarriagesData& known : marriages) {
      const DayNumber wedding = known.get_DateMarried();
      // A marriage belongs to the year if the wedding was by its end and the marriage lasted into
      // it. If the first ended in one year and the second began in the next, what was said under
      // the first for a still later year moves to the second.
      const bool is_of_year =
          wedding <= tax_year_end(tax_year) && lasted_into_year(GetSpouseData(client.id, wedding), tax_year);
      if (!is_of_year) move_couples_year(client, tax_year, known, couple.marriage);
    }
  }
}

std::int32_t store_marriage(ClientImport& import, const json& facts) {
  const std::string reference = text(facts, "spouse");
  PMCO_INT_REF partner = reference.empty() ? PMCO_INT_REF() : client_referred_to(reference);
  if (partner == import.client) throw std::invalid_argument("names the client as the spouse");
  // The search and the noting of known days come before store_partner, which overwrites the
  // spouse's record and with it the dates of birth and death.
  const auto known = find_marriage(import.client, partner, facts);
  auto known_before = known ? std::optional(known_days(import.client, *known)) : std::nullopt;
  if (reference.empty()) partner = store_partner(facts, known, import.client);

  // A known marriage is copied with its record number, so that it is updated and not added again.
  MarriagesData told = known.value_or(MarriagesData());
  if (!known) told.set_PartnerA(import.client);
  if (!known) told.set_PartnerB(partner);
  set_dates_of_marriage(told, facts);
  const MarriagesData marriage = write_in_order(told);
  // The marriage has to be written by now, since words on allowances are moved to it. A partner
  // who is a client is checked in the same way, because the wedding may clash with a marriage on
  // that side.
  make_way_for_marriage(import, import.client, marriage, known_before);
  if (partner.kind == PMCO_INT_REF::kClient) {
    make_way_for_marriage(import, partner, marriage, known_before);
    settle_couples_years(partner);
    require_stored(note_client_change(partner.id), "the change");
  }
  settle_couples_years(import.client);
  if (known_before) warn_of_days_left_out(import, *known_before, marriage);
  return 0;
}

// Client

// Two people may share a surname, and one may marry or have a number corrected; nobody changes everything. Forenames
// that only one of the two has contradict nothing, but then no other fact may.
bool is_another_person(std::int32_t id, const ClientRecord& client, const ClientDetails& details) {
  const auto known = read_client(id);
  if (!known) return false;
  const ClientDetails known_details = read_client_details(id).value_or(ClientDetails());
  bool agree = false, differ = false;
  // A fact counts only where both sides have it, so one that is new in the file neither agrees nor
  // differs.
  const auto compare = [&](const auto& before, const auto& now, const auto& none) {
    if (before != none && now != none) (before == now ? agree : differ) = true;
  };
  compare(known->date_of_birth, client.date_of_birth, kNoDate);
  const std::string none;
  // Compared by letters and digits alone, so "AB 12 34" and "AB1234" are the same number.
  compare(letters_and_digits(known_details.tax_reference), letters_and_digits(details.tax_reference), none);
  compare(letters_and_digits(known_details.ni_number), letters_and_digits(details.ni_number), none);
  // One matching date or number settles that it is the same person, even if the names differ.
  // After that another surname means another person. With the same surname the forenames decide,
  // or, if one side has none, whether a date or number differed.
  if (agree) return false;
  if (!equal_ignoring_case(known->surname, client.surname)) return true;
  return known->forenames.empty() != client.forenames.empty()
             ? differ
             : !equal_ignoring_case(known->forenames, client.forenames);
}

std::int32_t store_client(ClientImport& import, const json& facts) {
  const std::string reference = upper_case(text(facts, "reference"));
  ClientRecord client = person_from(facts);
  const ClientDetails details{text(facts, "utr"), "", {"", ""}, text(facts, "ni_number")};
  const auto known = FindClientIdByReference(reference);
  if (known && is_another_person(*known, client, details)) {
    throw std::invalid_argument("the reference " + reference + " belongs to another client, " +
                                name_of_person({PMCO_INT_REF::kClient, *known}));
  }
  import.is_new = !known;
  // A known client keeps the number, so that whatever is stored under it stays attached.
  client.id = known ? *known : new_person_number();
  import.client = {PMCO_INT_REF::kClient, client.id};
  const int written = write_client(reference, client, details);
  if (written == status::Duplicate) {
    throw std::invalid_argument("the reference " + reference + " is in use for something else than a client");
  }
  require_stored(written, "the client");
  // This comes after write_client, since in_order reads the sex from the stored record.
  for (const MarriagesData& marriage : marriages_of(import.client))
    write_in_order(marriage);  // the sex may be corrected
  // The address and the day of moving in are emptied here, so that a file without an "address"
  // leaves nothing of the former one. The address part must therefore be stored after the client.
  require_stored(write_contact(import.client, {}), "the address");
  ClientHomeDA(import.client).Delete();
  return client.id;
}

std::int32_t store_address(ClientImport& import, const json& facts) {
  ContactRecord contact;
  contact.address.lines = {text(facts, "line_1"), text(facts, "line_2"), text(facts, "line_3"), text(facts, "town"),
                           text(facts, "county")};
  contact.address.postcode = text(facts, "postcode");
  contact.country = text(facts, "country");
  if (const std::string phone = text(facts, "phone"); !phone.empty()) contact.phones.push_back({phone, true});
  require_stored(write_contact(import.client, contact), "the address");
  ClientHomeData home;
  home.set_MovedIn(number(facts, "moved_in"));
  // Nothing is written without a day, and store_client has already deleted the earlier one.
  if (home.get_MovedIn() != kNoDate) ClientHomeDA(import.client).Write(home);
  return import.client.id;
}

std::vector<FactKeeper> joined(std::vector<FactKeeper> keepers, const std::vector<FactKeeper>& more) {
  keepers.insert(keepers.end(), more.begin(), more.end());
  return keepers;
}

}  // namespace

const std::vector<FactKeeper>& fact_keepers() {
  // Both lists are built on the first call and live as long as the program, so the reference that
  // is returned stays valid. The names must match those the store functions ask for, since a fact
  // read under another name would just seem to be missing.
  static const std::vector<FactKeeper> of_client = {
      {"client",
       {"reference", "title", "forenames", "initials", "surname", "salutation", "sex", "date_of_birth", "date_of_death",
        "utr", "ni_number"},
       store_client},
      {"address",
       {"line_1", "line_2", "line_3", "town", "county", "postcode", "country", "phone", "moved_in"},
       store_address},
      {"marriage",
       {"date", "separated", "divorced", "widowed", "spouse", "spouse_title", "spouse_forenames", "spouse_surname",
        "spouse_sex", "spouse_date_of_birth", "spouse_date_of_death", "spouse_ni_number"},
       store_marriage},
      {"couple",
       {"marriage_allowance", "share_received", "share_given", "surplus_received", "surplus_given",
        "blind_surplus_received", "blind_surplus_given"},
       store_couples_year},
      {"employment",
       {"employer", "address", "town", "postcode", "paye_reference", "payroll_number", "director", "close_company",
        "started", "ended", "company_number", "company_dividends", "shareholding"},
       store_employment},
      {"payments on account", {"january", "july", "january_paid", "july_paid"}, store_payments_on_account},
      {"payments claim", {"each", "reason"}, store_payments_claim},
  };
  static const std::vector<FactKeeper> keepers = joined(of_client, trade_fact_keepers());
  return keepers;
}

}  // namespace quay
