#include "host/warnings/file_warnings.h"
#include "rules/tax_years.h"

namespace quay {

// A gift counts as sold for what it is worth, and between spouses or to a charity for what it cost: TCGA 1992 s17, s58,
// s257. Only what became worthless, or was lost, brings nothing.
void warn_of_gifts(FileWarnings& warnings, const JsonValue& year) {
  const char* answer = std::stoi(year.name) < kFirstYearOfNewReturn ? "estimated" : "became_worthless";
  for (const JsonValue& disposal : entries_of(year, "disposals")) {
    if (!says(&disposal, "proceeds", 0) || !amount_in(&disposal, "cost") || disposal.member(answer)) continue;
    warnings.add(*disposal.member("proceeds"),
                 "makes a loss of all that it cost. Enter the market value of a gift; of one to the spouse or a "
                 "charity, its cost. If nothing came in for it, say \"" +
                     std::string(answer) + "\", true or false");
  }
}

}  // namespace quay
