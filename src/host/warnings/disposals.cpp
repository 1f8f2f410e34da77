#include "host/warnings/file_warnings.h"
#include "rules/tax_years.h"

namespace quay {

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
