#include "host/entries/employments.h"

#include <algorithm>
#include <stdexcept>

#include "platform/dates/dates.h"
#include "platform/records/record_file.h"
#include "platform/records/record_walk.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "records/fields/employment.h"
#include "records/file_names.h"
#include "records/practice_files.h"
#include "store/data_access.h"
#include "store/employment.h"
#include "store/involvements.h"
#include "store/return_details.h"

namespace quay {
namespace {

using nlohmann::json;
using namespace PersonalTax::Data;

void store_close_company(const ClientImport& import, const json& facts, const InvolvementData& employment) {
  if (!facts.contains("company_number") && !facts.contains("company_dividends") && !facts.contains("shareholding"))
    return;
  if (!facts.value("director", false) || !employment.business.is_close_company) {
    throw std::invalid_argument(
        "tells of the client's company, but not \"director\" and \"close_company\": unless the client is a director of "
        "a close company, leave out \"company_number\", \"shareholding\" and \"company_dividends\". The dividends "
        "themselves are \"uk_dividends\"");
  }
  CloseCompanyData company;
  company.set_RegistrationNumber(facts.value("company_number", ""));
  if (facts.contains("company_dividends")) company.set_Dividends(facts.value("company_dividends", 0.0));
  if (facts.contains("shareholding")) company.set_PercentOfShares(facts.value("shareholding", 0));
  CloseCompanyDA(import.client, import.tax_year, employment.number).Write(company);
}

InvolvementData employment_told_of(const ClientImport& import, const json& facts) {
  const std::string employer = facts.value("employer", "");
  const auto known = import.known_employments->find(
      import.tax_year, {employer, facts.value("started", kNoDate), facts.value("ended", kNoDate)}, import.employments);
  if (known) return *known;
  InvolvementData employment;
  employment.business_reference.kind = PMCO_INT_REF::kNonClient;
  employment.business.name = trim(cut_text(employer, BusinessData::kMostBytesOfName));
  return employment;
}

// By the file of a later year, which this import doesn't replace.
bool is_end_said_later(ClientImport& import, const InvolvementData& employment) {
  return std::ranges::any_of(years_of_client(import.client.id), [&](int tax_year) {
    if (tax_year <= import.tax_year || std::ranges::count(import.years, tax_year) > 0) return false;
    const JsonValue* told = import.known_employments->told(employment, tax_year);
    return told && day_in(*told, "ended") == employment.ended;
  });
}

constexpr const char* kHowToTellOfSpells =
    "Import both years in one file, with \"ended\" in the year of leaving and \"started\" in that of rejoining. A "
    "payment after leaving has as \"started\" the first day of the tax year in which it came, in place of the old "
    "\"ended\"; if the client rejoined later, also that year's last day as \"ended\". If the later year had no such "
    "income, import that year first without the employment";

}  // namespace

std::int32_t store_employment(ClientImport& import, const json& facts) {
  if (!import.known_employments) import.known_employments.emplace(import.client);
  InvolvementData employment = employment_told_of(import, facts);
  import.employments_told.try_emplace({employment.number, 0}, employment);
  employment.business.paye_reference = facts.value("paye_reference", "");
  employment.business.is_close_company = facts.value("close_company", false);
  employment.payroll_number = facts.value("payroll_number", "");
  employment.kind = facts.value("director", false) ? InvolvementData::kDirectorOrOwner : InvolvementData::kEmployed;
  const bool is_said_again =
      std::ranges::find(import.employers_dated, employment.number) != import.employers_dated.end();
  employment.started = facts.value("started", is_said_again ? employment.started : kNoDate);
  const bool has_end = std::ranges::count(import.employers_ended, employment.number) > 0 ||
                       (employment.ended != kNoDate && is_end_said_later(import, employment));
  employment.ended = facts.value("ended", has_end ? employment.ended : kNoDate);
  if (!employment.touches(tax_year_start(import.tax_year), tax_year_end(import.tax_year))) {
    throw std::invalid_argument("the employment with " + employment.business.name +
                                " doesn't reach into this tax year: " + short_date(employment.started) + " to " +
                                short_date(employment.ended) + ". " + kHowToTellOfSpells);
  }
  employment = InvolvementsDA(import.client).Write(employment);
  if (const std::string name = facts.value("employer", ""); name.size() > BusinessData::kMostBytesOfName) {
    EmployerNameData whole;
    whole.set_Name(name);
    EmployerNameDA(import.client, 0, employment.number).Write(whole);
  }
  if (facts.contains("address") || facts.contains("town") || facts.contains("postcode")) {
    ContactRecord contact;
    contact.address = {{facts.value("address", ""), "", "", facts.value("town", "")}, facts.value("postcode", "")};
    require_stored(write_contact({PMCO_INT_REF::kBusiness, employment.business.number}, contact),
                   "the employer's address");
  }
  store_close_company(import, facts, employment);
  import.employments_told[{employment.number, import.tax_year}] = employment;
  import.known_employments->put(employment);
  import.employments.insert(employment.number);
  import.employers_dated.push_back(employment.number);
  if (facts.contains("ended")) import.employers_ended.push_back(employment.number);
  return employment.number;
}

bool has_income(KnownEmployments& known, const InvolvementData& employment, int tax_year) {
  if (tax_year >= kFirstYearOfCloseCompanyDetails) {
    const JsonValue* told = known.told(employment, tax_year);
    if (says_yes(told, "director") && says_yes(told, "close_company")) return true;
  }
  const std::string name = year_file_name(tax_year);
  int found = status::Ok;
  const auto file = open_record_file(practice_directory(), name, &found);
  for (const YearRecordType type : {employment::kRecord, employment_benefit::kRecord, company_vehicle::kRecord,
                                    employment_expense::kRecord, lump_sums::kRecord}) {
    RecordWalk walk(file.get(), {employment.involved.id, type, employment.number}, 3, {.reports_failure = false});
    if (walk.next()) return true;
    if (walk.failure() != status::Ok) found = walk.failure();
  }
  if (found == status::Ok || found == status::NoFile) return false;
  throw DataException(name + " can't be read", op::GreaterOrEqual, found);
}

void check_employments(const JsonValue& client_said, const PMCO_INT_REF& client) {
  InvolvementsDA involvements(client);
  involvements.Read(InvolvementsDA::kEmployments, kNoDate, kNoDate);
  KnownEmployments known(client);
  for (const auto& employment : involvements.get_Employments()) {
    for (const int tax_year : years_of_client(client.id)) {
      if (employment.touches(tax_year_start(tax_year), tax_year_end(tax_year))) continue;
      if (!has_income(known, employment, tax_year)) continue;
      throw ClientFileError(client_said, "the practice has income of " + employment.business.name + " for tax year " +
                                             std::to_string(tax_year) + ", outside the dates of the employment. " +
                                             kHowToTellOfSpells);
    }
  }
}

}  // namespace quay
