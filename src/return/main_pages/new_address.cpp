// Where the client has moved to.

#include <regex>

#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "return/entry_store.h"
#include "return/main_pages/main_pages.h"
#include "rules/tax_years.h"
#include "store/people.h"

namespace quay {
namespace {

struct AddressLine {
  const char* element;
  std::size_t most_characters;
};
constexpr AddressLine kLines[] = {
    {"AddressLine1", 28}, {"AddressLine2", 28}, {"AddressLine3", 28}, {"AddressLine4", 18}};

// "ls14ab" is "LS1 4AB". Empty for a code from abroad.
std::string uk_postcode(const std::string& entered) {
  constexpr std::size_t kSecondHalf = 3;
  static const std::regex kForm("[A-Z][A-Z0-9]{1,3}[0-9][A-Z]{2}");
  std::string code = upper_case(StripSpacesAndHyphens(entered));
  return std::regex_match(code, kForm) ? code.insert(code.size() - kSecondHalf, " ") : "";
}

// The county only where there is room for it. Of five lines the first two stand together.
std::vector<std::string> lines_of(const ContactRecord& contact) {
  const auto& [line_1, line_2, line_3, town, county] = contact.address.lines;
  const std::string& postcode = contact.address.postcode;
  const std::string abroad(uk_postcode(postcode).empty() ? trim(contact.country + ' ' + postcode) : "");
  std::vector<std::string> lines{line_1, line_2, line_3, town, abroad};
  std::erase(lines, "");
  if (lines.size() > std::size(kLines)) {
    lines[1] = lines[0] + ", " + lines[1];
    lines.erase(lines.begin());
  }
  const bool has_room = lines.size() < std::size(kLines);
  if (has_room && !county.empty() && county != town) lines.insert(lines.end() - (abroad.empty() ? 0 : 1), county);
  return lines;
}

void fill_line(const PersonalTaxReturn& filler, const EntryGroup& boxes, const AddressLine& place,
               const std::string& line) {
  const std::string text = filler.cleanupName(line, place.most_characters);
  boxes.text(place.element, text);
  if (text == filler.cleanupName(line, std::string::npos)) return;
  warn_about_pages("The return has no room for a line of the new address, and says only \"" + text +
                   "\". Shorten it, or spread it over \"line_1\" to \"line_3\".");
}

}  // namespace

// The returns of the year of a move and of the year before tell HMRC, which then knows.
void fill_new_address(PersonalTaxReturn& filler) {
  const DayNumber moved_in =
      PersonalTax::Data::data_of<PersonalTax::Data::ClientHomeDA>(filler.m_clientRef, 0).get_MovedIn();
  if (moved_in < filler.m_taxYearStart || moved_in > tax_year_end(filler.m_taxYear + 1)) return;
  const ContactRecord contact = read_contact(filler.m_clientRef).value_or(ContactRecord());
  const std::vector<std::string> lines = lines_of(contact);
  if (filler.m_internetReturn && lines.size() < 2) {
    filler.refuse("HMRC takes a new address only with a second line, such as the \"town\".");
  }
  const EntryGroup boxes("SA100/YourPersonalDetails/NewAddress");
  for (std::size_t i = 0; i < lines.size(); ++i) fill_line(filler, boxes, kLines[i], lines[i]);
  boxes.text("Postcode", uk_postcode(contact.address.postcode));
  boxes.text("EffectiveFrom", iso_date(moved_in));
}

}  // namespace quay
