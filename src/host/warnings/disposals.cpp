#include "host/warnings/file_warnings.h"
#include "platform/text/text.h"
#include "rules/gains/gains_years.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

// Of a non-resident's home or land only what it gained since the UK taxes it counts: TCGA 1992 Sch 4AA.
void warn_of_old_price(FileWarnings& warnings, const JsonValue& disposal, int tax_year) {
  const bool is_home = is_of_kind(disposal, "residential_property");
  if ((!is_home && !is_of_kind(disposal, "land")) || disposal.member("estimated")) return;
  const int first_year = is_home ? kFirstYearOfNonResidentsHomes : kFirstYearOfNonResidentsLand;
  if (tax_year < first_year || day_in(disposal, "acquired") >= tax_year_start(first_year)) return;
  warnings.add(disposal,
               strprintf("a non-resident is taxed only on what it gained since 5 April %d. If the client owned it on "
                         "that day, enter as \"cost\" its value then and what was spent since, and say \"estimated\": "
                         "true; or false if the client elects for the price paid. If it was bought later, enter "
                         "\"acquired\"",
                         first_year - 1));
}

}  // namespace

void warn_of_non_residents_property(FileWarnings& warnings, const JsonValue& year) {
  if (!says(year.member("residence"), "uk_resident", false)) return;
  for (const JsonValue& disposal : entries_of(year, "disposals")) {
    warn_of_old_price(warnings, disposal, std::stoi(year.name));
  }
}

// A gift counts as sold for what it is worth, and between spouses or to a charity for what it cost: TCGA 1992 s17, s58,
// s257. Only what became worthless, or was lost, brings nothing: s24. Land and homes hardly ever do.
void warn_of_gifts(FileWarnings& warnings, const JsonValue& year) {
  const std::string answer = std::stoi(year.name) < kFirstYearOfNewReturn ? "estimated" : "became_worthless";
  for (const JsonValue& disposal : entries_of(year, "disposals")) {
    if (!says(&disposal, "proceeds", 0) || !amount_in(&disposal, "cost")) continue;
    const bool is_land = is_of_kind(disposal, "residential_property") || is_of_kind(disposal, "land");
    if (!is_land && disposal.member(answer)) continue;
    warnings.add(*disposal.member("proceeds"),
                 "makes a loss of all that it cost. Enter the market value of a gift; of one to the spouse or a "
                 "charity, its cost. If it was no gift, " +
                     (is_land ? "and nothing came in for it, enter 0.01"
                              : "say \"" + answer +
                                    "\": true of what the client still owns, such as cryptoassets whose key is lost "
                                    "for good; false of what was lost, destroyed or dissolved; leave out what was "
                                    "stolen"));
  }
}

}  // namespace quay
