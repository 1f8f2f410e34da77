#include <algorithm>

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "forms/core/addresses.h"
#include "forms/core/page_frame.h"
#include "forms/main_return/pages.h"
#include "platform/forms/code_128.h"
#include "platform/text/text.h"
#include "records/fields/client.h"
#include "records/fields/practice.h"
#include "records/file_manager.h"
#include "records/tax_offices.h"
#include "rules/tax_reference.h"

namespace quay::forms::main_return {
namespace {

enum FrontBox { kTaxReference, kFrontNiNumber, kSecondReference, kIssued, kTaxOffice, kTaxpayer, kOfficePhone };

constexpr BoxRow kFrontPage[] = {
    heading("The taxpayer"),
    {kTaxpayer, "", "Name and address", sized(kText, 9, 45)},
    {kTaxReference, "", "Tax reference (UTR)", sized(kText, 1, 45)},
    {kFrontNiNumber, "", "National Insurance number", sized(kText, 1, 45)},
    {kSecondReference, "- 1998:", "Employer's or other reference", sized(kText, 1, 45)},

    heading("The tax office"),
    {kIssued, "", "Date on which the return was issued", sized(kText, 1, 45)},
    {kTaxOffice, "", "Name and address", sized(kText, 9, 45)},
    {kOfficePhone, "- 2002:", "Telephone", sized(kText, 1, 45)},
};

std::string FormatFormDate(DayNumber day) {
  const CalendarDate date = int_to_date(day);
  return strprintf("%2d %-3.3s %02d", date.day, month_name(date.month).c_str(), date.year % 100);
}

DayNumber date_of_issue() {
  const CurrentClientContext& client = current_client();
  Record progress(year_progress::layout());
  KELP4000().key = {year_progress::kKind, client.client_id, client.tax_year};
  const int found = KELP4000().read(op::Equal, &progress);
  if (found != status::Ok && !ends_search(found)) BTError(&KELP4000(), "date_of_issue", found);
  if (const DayNumber issued = progress.date(year_progress::kReturnIssued); issued > client.year_end) return issued;

  using namespace practice_return_options;
  return practice_options(kKind, layout()).yes(kShowsUsualIssueDate) ? client.next_year_start : kNoDate;
}

bool IsHomeCountry(std::string_view country) {
  constexpr std::string_view kNames[] = {"ENGLAND", "UNITED KINGDOM",   "SCOTLAND",
                                         "WALES",   "NORTHERN IRELAND", "IRELAND"};
  return std::ranges::count(kNames, upper_case(trim(country))) > 0;
}

void fill_taxpayer(Boxes& boxes) {
  const CurrentClientContext& client = current_client();
  ADDRESS_BLOCK address;
  std::string country;
  GetContactAddress(client.int_ref(), address, &country);
  if (IsHomeCountry(country)) country.clear();
  boxes.text(kTaxpayer,
             joined_texts({ClientName(client.client), address_lines(address), country, address.postcode}, "\n"));
  boxes.text(kTaxReference, GetClientUTR());
  boxes.text(kFrontNiNumber, GetClientNINumber());
  boxes.text(kSecondReference, GetClientSecondReference());
}

void fill_tax_office(Boxes& boxes) {
  if (const DayNumber issued = date_of_issue()) boxes.text(kIssued, FormatFormDate(issued));
  const auto office = read_tax_office(current_client().details);
  if (!office || office->name.empty()) return;
  const std::string phone_line = boxes.has(kOfficePhone) || office->phone.empty() ? "" : "Telephone: " + office->phone;
  boxes.text(kTaxOffice, joined_texts({"Officer in Charge", office->name, office->second_name,
                                       address_lines(office->address), office->address.postcode, phone_line},
                                      "\n"));
  boxes.text(kOfficePhone, office->phone);
}

std::vector<int> reference_barcode() {
  const std::string reference = StripSpacesAndHyphens(GetClientUTR());
  if (!ValidUTR(reference)) return {};
  std::string items;
  for (const char character : reference + strprintf("K%d", current_client().tax_year)) items += {character, ' '};
  return EncodeCode128(items + "CR", CodeSet::kA).value_or(std::vector<int>());
}

}  // namespace

constexpr Rows kFrontRows = kFrontPage;

void fill_front(Form& form) {
  fill_taxpayer(form[ReturnPage::MainReturn1]);
  fill_tax_office(form[ReturnPage::MainReturn1]);
  form.page(1).barcode = reference_barcode();
}

}  // namespace quay::forms::main_return
