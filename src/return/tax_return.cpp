#include "return/tax_return.h"

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "platform/errors/errors.h"
#include "platform/text/text.h"
#include "records/session_files.h"
#include "return/entry_store.h"
#include "return/pages.h"
#include "return/return_text.h"
#include "rules/tax_years.h"
#include "store/data_access.h"
#include "taxdata/tax_data.h"

namespace PersonalTax {

using namespace quay;

std::unique_ptr<PersonalTaxReturn> PersonalTaxReturn::Create(int tax_year) {
  if (tax_year == kFirstYearOfNewReturn) return std::make_unique<PersonalTaxReturn>();
  return std::make_unique<PersonalTaxReturn2009>();
}

void PersonalTaxReturn::Initialise(const PMCO_INT_REF& client, int tax_year, bool internet) {
  m_clientRef = client;
  m_taxYear = tax_year;
  m_taxYearStart = tax_year_start(tax_year);
  m_taxYearEnd = tax_year_end(tax_year);
  m_internetReturn = internet;
  m_clientData = {ClientName(read_client(client.id).value_or(ClientRecord())),
                  StripSpacesAndHyphens(read_client_details(client.id).value_or(ClientDetails()).tax_reference)};
}

void PersonalTaxReturn::begin() {
  CElectronicTaxReturnDataAccess::instance().StartReturn();
  m_obstacles.clear();
  m_additionalInfo.clear();
  m_nicEntriesWritten = false;
  m_contractorDeductionsByInvolvement.clear();
  m_selfEmploymentLossFlags.clear();
  m_fullPartnershipLossFlags.clear();
  m_shortPartnershipLossFlags.clear();
  m_chargeableEventGains = 0;
}

// False when a filing test stopped a page.
bool PersonalTaxReturn::fill_pages() {
  const OpenYear year(m_taxYear);
  bool is_whole = true;
  for (const ReturnPage& page : return_pages()) {
    if (!page.is_needed()) continue;
    const std::string name(page.name);
    const std::size_t errors_before = reported_error_count();
    try {
      page.fill(*this);
      if (reported_error_count() != errors_before) refuse("A record for the " + name + " could not be read.");
    } catch (const Data::DataException& error) {
      refuse("A record for the " + name + " could not be read: " + error.what());
    } catch (const ReturnAbortedException& aborted) {
      is_whole = false;
      if (aborted.action() != ReturnAbortedException::kRefused) break;
    }
  }
  return is_whole;
}

bool PersonalTaxReturn::Fill() {
  begin();
  const CurrentClientContext& current = current_client();
  if (current.int_ref() != m_clientRef || current.tax_year != m_taxYear || !tax_data().is_of(m_clientRef, m_taxYear) ||
      !tax_data().has_tax_figure(m_taxYear)) {
    refuse("The client's year has not been computed.");
  } else if (tax_data().has_online_result()) {
    refuse("The online calculation doesn't give all the figures of a return.");
  } else if (!fill_pages()) {
    refuse("It can't be filed online as it stands: mend what the warning says, or send it by post.");
  }
  return m_obstacles.empty();
}

std::string PersonalTaxReturn::cleanupString(const std::string& text) const {
  if (!m_internetReturn) return paper_text(text);
  if (const std::string left_out = letters_left_out(text); !left_out.empty()) {
    warn_about_pages("HMRC takes Latin letters only, so this is left out of the return: " + left_out);
  }
  return internet_text(text, m_taxYear);
}

std::string PersonalTaxReturn::cleanupString(const std::string& text, std::size_t most_characters) const {
  return m_internetReturn ? first_characters(cleanupString(text), most_characters) : cleanupString(text);
}

std::string PersonalTaxReturn::cleanupName(const std::string& name, std::size_t most_characters) const {
  const std::string clean = cleanupString(name);
  return m_internetReturn ? first_characters(without_accents(clean), most_characters) : clean;
}

std::string PersonalTaxReturn::TaxYearString(int tax_year) {
  return strprintf("%d-%02d", tax_year - 1, tax_year % 100);
}

void PersonalTaxReturn::AddInfo(const std::string& title, const std::string& text) {
  if (text.empty()) return;
  std::string block = m_additionalInfo.empty() ? "" : "\n\n";
  if (!title.empty()) {
    const std::string heading = "Additional Information for " + title;
    block += heading + '\n' + std::string(m_internetReturn ? 1 : character_count(heading), '-') + '\n';
  }
  m_additionalInfo += cleanupString(block) + cleanupString(text);
}

}  // namespace PersonalTax
