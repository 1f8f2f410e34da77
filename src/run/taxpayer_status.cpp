#include "run/taxpayer_status.h"

#include <algorithm>
#include <optional>

#include "engine/output/warnings.h"
#include "platform/host/host_window.h"
#include "platform/records/record_file.h"
#include "platform/suite/suite.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "rules/tax_years.h"
#include "store/residence.h"

namespace quay {
namespace {

using TaxpayerStatusData = PersonalTax::Data::TaxpayerStatusRateOfIncomeTaxData;

constexpr int kFirstYearOfWelshRates = 2020;

std::optional<int> stored_taxpayer_status(const PMCO_INT_REF& client, int tax_year) {
  PersonalTax::Data::TaxpayerStatusRateOfIncomeTaxDA access(client, tax_year);
  return access.Read() ? std::optional<int>(access.get_Data().get_TaxpayerStatus()) : std::nullopt;
}

bool has_postcode_in(const PMCO_INT_REF& client, std::initializer_list<std::string_view> areas) {
  const std::string postcode = upper_case(trim(read_contact(client).value_or(ContactRecord()).address.postcode));
  return std::ranges::count(areas, postcode.substr(0, postcode.find_first_of("0123456789"))) > 0;
}

// Empty when nothing does.
std::string what_points_to_other_rates(const PMCO_INT_REF& client, int tax_year) {
  const std::vector<int> years = years_of_client(client.id);
  for (auto year = years.rbegin(); year != years.rend(); ++year) {
    const auto status = *year < tax_year ? stored_taxpayer_status(client, *year) : std::nullopt;
    if (status == TaxpayerStatusData::kScottish) return strprintf("was a Scottish taxpayer in %d", *year);
    if (status == TaxpayerStatusData::kWelsh) return strprintf("was a Welsh taxpayer in %d", *year);
    if (status) break;
  }
  const bool is_in_scotland = has_postcode_in(
      client, {"AB", "DD", "DG", "EH", "FK", "G", "HS", "IV", "KA", "KW", "KY", "ML", "PA", "PH", "TD", "ZE"});
  return is_in_scotland ? "has a Scottish postcode" : "";
}

}  // namespace

void ensure_taxpayer_status(const PMCO_INT_REF& client, int tax_year) {
  const auto& ensure = suite().ensure_taxpayer_status;
  if (tax_year < kFirstYearOfScottishRates || !ensure) return;
  const OthersMayWrite waiting;
  if (ensure(client.id, tax_year)) host_window().send(RegisterWindowMessage("INITIALISE_WORKSPACE"));
}

void warn_of_missing_taxpayer_status(const PMCO_INT_REF& client, int tax_year) {
  if (tax_year < kFirstYearOfScottishRates || stored_taxpayer_status(client, tax_year)) return;
  const std::string reason = what_points_to_other_rates(client, tax_year);
  if (reason.empty()) {
    if (tax_year < kFirstYearOfWelshRates || !has_postcode_in(client, {"CF", "LD", "LL", "NP", "SA"})) return;
    return warn_about_return(
        "The client has a Welsh postcode, but this year has no \"taxpayer_status\": the return says that the client is "
        "no Welsh taxpayer. Enter it; \"other\" if that is right.");
  }
  warn_about_return(
      "The client " + reason +
      ", but this year has no \"taxpayer_status\": it is taxed at the rates of England and Northern Ireland. Enter it; "
      "\"other\" if they are right.");
}

void warn_of_scottish_status_of_non_resident(const PMCO_INT_REF& client, int tax_year) {
  if (stored_taxpayer_status(client, tax_year) != TaxpayerStatusData::kScottish) return;
  warn_about_return(
      "The client is taxed at the Scottish rates, which are for residents only. Take out \"taxpayer_status\".");
}

}  // namespace quay
