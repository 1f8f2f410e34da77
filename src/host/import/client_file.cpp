#include "host/import/client_file.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <ranges>
#include <sstream>

#include "host/entries/carried_back.h"
#include "host/entries/certificates.h"
#include "host/entries/client_entries.h"
#include "host/entries/employments.h"
#include "host/entries/restated_entries.h"
#include "host/entries/trade_facts.h"
#include "host/import/replaced_year.h"
#include "host/import/told_words.h"
#include "host/mistakes/account_checks.h"
#include "host/mistakes/contribution_checks.h"
#include "host/mistakes/disposal_checks.h"
#include "host/mistakes/dividend_checks.h"
#include "host/warnings/import_warnings.h"
#include "platform/dates/dates.h"
#include "platform/text/text.h"
#include "records/client_changes.h"
#include "records/client_years.h"
#include "records/fields/client.h"
#include "records/practice_files.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "store/business_details.h"
#include "store/data_access.h"
#include "store/practice_access.h"

namespace quay {
namespace {

std::string contents_of(const std::filesystem::path& path) {
  if (std::filesystem::is_directory(path)) throw ClientFileError("is a folder; name the files in it");
  std::ifstream file(path, std::ios::binary);
  std::ostringstream contents;
  contents << file.rdbuf();
  if (!file) throw ClientFileError(std::filesystem::exists(path) ? "can't be read" : "there is no such file");
  return contents.str();
}

void check_frame(const JsonValue& file, FileMistakes& mistakes) {
  if (file.kind != JsonValue::Kind::Object) throw ClientFileError(file, "must begin with a curly bracket");
  for (const JsonValue& part : file.members) {
    if (part.name != "client" && part.name != "years") {
      mistakes.add(part, "isn't a word that is known here; known are \"client\" and \"years\"");
    }
  }
  if (!file.member("client")) mistakes.add(file, "lacks \"client\"");
}

std::string reference_in(const JsonValue& said, std::string_view word) {
  return upper_case(text_in(said, word));
}

std::string spouse_in(const JsonValue& client) {
  const JsonValue* marriage = client.member("marriage");
  return marriage ? reference_in(*marriage, "spouse") : "";
}

// The calendar year in which it ends. "2024-25" and "24/25" say it, too, but files would tell of one year twice.
int tax_year_meant(const std::string& name) {
  const std::string last = name.substr(name.find_last_not_of("0123456789") + 1);
  if (last.size() != 2 && last.size() != 4) return 0;
  const int year = std::stoi(last), tax_year = last.size() == 4 ? year : year + (year < 90 ? 2000 : 1900);
  return HasRates(tax_year) ? tax_year : 0;
}

// The oldest first, so that an employment's end is known to the years after it.
std::vector<std::pair<int, const JsonValue*>> years_of(const JsonValue& file, FileMistakes& mistakes) {
  std::vector<std::pair<int, const JsonValue*>> years;
  const JsonValue* said = file.member("years");
  if (!said) return years;
  if (said->kind != JsonValue::Kind::Object) mistakes.add(*said, "must have the years in curly brackets");
  for (const JsonValue& year : said->members) {
    const int tax_year = tax_year_meant(year.name);
    const std::string right_name = std::to_string(tax_year);
    if (tax_year == 0) {
      mistakes.add(year, "must be a tax year from \"" + std::to_string(GetMinTaxYear()) + "\" to \"" +
                             std::to_string(GetMaxTaxYear()) + "\", named by the calendar year in which it ends");
    } else if (year.name != right_name) {
      mistakes.add(year, "must be \"" + right_name + "\": a tax year is named by the calendar year in which it ends");
    }
    const bool stands_here_twice = year.name != right_name && said->member(right_name);
    if (tax_year != 0 && !stands_here_twice) years.emplace_back(tax_year, &year);
  }
  std::ranges::sort(years);
  return years;
}

void require(int record_status) {
  if (record_status == status::Ok) return;
  throw PersonalTax::Data::DataException("the practice can't be written", op::Insert, record_status);
}

// Without it the first year of Self Assessment would count as one of the assessments before it, and print nothing.
void mark_as_self_assessment(const PMCO_INT_REF& client, int tax_year) {
  static const Layout kNoFields("self assessment mark", 0, "");
  const auto file = PersonalTax::Data::open_practice_file(year_file_name(tax_year).c_str());
  file->key = {client.id, self_assessment_mark::kRecord};
  require(file->insert(Record(kNoFields)));
}

void store_year(ClientImport& import, int tax_year, const JsonValue& year, ClientEntries& entries,
                FileMistakes& mistakes) {
  import.tax_year = tax_year;
  import.employments.clear();
  if (!import.is_new) remove_year(import.client, tax_year);
  require(ensure_year_file(practice_directory(), tax_year));
  if (tax_year == kFirstTaxYear) mark_as_self_assessment(import.client, tax_year);
  entries.store(word_table().year, year);
  check_disposals(year, import.client, tax_year, mistakes);
  check_company_dividends(year, mistakes);
  check_employers_schemes(year, mistakes);
  check_ended_trades(year, import, mistakes);
  require(note_client_year(import.client.id, tax_year));
}

void restate_years(JsonValue& file, ClientImport& import) {
  JsonValue* years = file.member("years");
  if (!years) return;
  StoredYears stored;
  if (!import.is_new) {
    stored = {years_of_client(import.client.id),
              [&](int tax_year) { return carried_back_in_practice(import.client, tax_year); }};
  }
  std::ranges::copy(restate_entries(*years, stored), std::back_inserter(import.warnings));
}

// In place of a client of whom nothing can be stored, so that what rests on him or her can still be checked.
PMCO_INT_REF store_stand_in(const std::string& reference) {
  const nlohmann::json client = {{"reference", reference}, {"surname", reference}};
  ClientImport import;
  FileMistakes none;
  ClientEntries(import, none).store(word_table().client, read_json_text(client.dump()));
  return import.client;
}

std::string first_text_after(std::string_view word, const std::string& text) {
  const auto parts = split(text.substr(std::min(text.find(word), text.size())), '"');  // "", the word, ":", the text
  return parts.size() > 3 ? std::string(trim(parts[3])) : "";
}

}  // namespace

PeopleInFile people_in_client_file(const std::filesystem::path& path) {
  const std::string text = contents_of(path);
  try {
    const JsonValue file = read_json_text(text);
    const JsonValue* client = file.member("client");
    return client ? PeopleInFile{reference_in(*client, "reference"), spouse_in(*client)} : PeopleInFile();
  } catch (const ClientFileError&) {
    return {upper_case(first_text_after("\"reference\"", text)), ""};
  }
}

void introduce_client(const std::string& reference, const std::filesystem::path& path) {
  FileMistakes told_with_the_own_file;
  told_with_the_own_file.none_from([&] {
    JsonValue client = *read_json_text(contents_of(path)).member("client");
    std::erase_if(client.members, [](const JsonValue& said) { return said.kind != JsonValue::Kind::Single; });
    ClientImport import;
    ClientEntries(import, told_with_the_own_file).store(word_table().client, client);
  });
  if (!FindClientIdByReference(reference)) store_stand_in(reference);
}

ImportResult import_client_file(const std::filesystem::path& path, std::set<std::string>& imported,
                                const std::function<void(const std::string& reference)>& introduce_spouse) {
  JsonValue file = read_json_text(contents_of(path));
  FileMistakes mistakes;
  check_frame(file, mistakes);
  if (!file.member("client")) mistakes.refuse_file();
  const JsonValue& client = *file.member("client");
  const std::string reference = reference_in(client, "reference");
  if (imported.contains(reference)) {
    throw ClientFileError(client, "the reference " + reference + " stands in another file of this import, too");
  }

  Transaction step(practice_directory());
  require(step.begin_status());
  const std::string spouse = spouse_in(client);
  if (introduce_spouse && !spouse.empty() && !FindClientIdByReference(spouse)) introduce_spouse(spouse);
  ClientImport import;
  ClientEntries entries(import, mistakes);
  entries.store(word_table().client, client);
  if (import.client.id == 0) import.client = store_stand_in("?");
  check_trade_accounts(client, mistakes);
  check_trade_names(client, import, mistakes);
  const JsonValue typed = file;
  restate_certificates(file, mistakes);
  restate_years(file, import);
  const auto years = years_of(file, mistakes);
  std::ranges::copy(years | std::views::keys, std::back_inserter(import.years));
  for (const auto& [tax_year, year] : years) store_year(import, tax_year, *year, entries, mistakes);
  mistakes.refuse_file();
  PersonalTax::Data::keep_business_details(import.client);
  keep_told_words(import, file, typed);
  check_employments(client, import.client);
  ImportResult result{reference, import.years, import.is_new, warnings_of_import(import, file, typed),
                      import.couples_warnings};
  require(note_client_change(import.client.id));
  require(step.commit());
  imported.insert(reference);
  return result;
}

}  // namespace quay
