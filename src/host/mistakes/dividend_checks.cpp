#include "host/mistakes/dividend_checks.h"

#include "platform/money/money.h"

namespace quay {

void check_company_dividends(const JsonValue& year, FileMistakes& mistakes) {
  double taxed = 0, of_companies = 0;
  for (const char* list : {"uk_dividends", "scrip_dividends", "other_distributions"}) {
    const JsonValue* dividends = year.member(list);
    if (dividends && mistakes.are_in(*dividends)) return;
    for (const JsonValue& dividend : entries_of(year, list)) taxed += pounds_in(dividend, "amount");
  }
  for (const JsonValue& job : entries_of(year, "employments")) {
    const JsonValue* dividends = amount_in(&job, "company_dividends");
    if (!dividends || mistakes.are_in(*dividends)) continue;
    of_companies += dividends->value.get<double>();
    if (!is_above(of_companies, taxed)) continue;
    return mistakes.add(*dividends,
                        "isn't taxed by itself: these dividends must be among the year's \"uk_dividends\", "
                        "which are only " +
                            Mega2Text(taxed));
  }
}

}  // namespace quay
