#include <string>

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "forms/core/addresses.h"
#include "forms/trades/page_set.h"
#include "records/fields/self_employment.h"
#include "store/page_notes.h"

namespace quay::forms::self_employment {
namespace {

enum BusinessBox {
  kName,
  kDescription,
  kStart,
  kEnd,
  kLeavesGap = 5,
  kCommenced = 7,
  kCeased,
  kSpecialArrangements,
  kAddress = 11,
  kPostcode,
  kOnLastReturn = 26,
  kDateChanged,
  kDateChangedAgain
};

constexpr BoxRow kRows[] = {
    heading("The business"),
    {kName, "3.1", "Name", kText},
    {kDescription, "3.2", "What it does", sized(kText, 1, 42)},
    {kAddress, "3.3", "Address", sized(kText, 3, 41)},
    {kPostcode, "", "Postcode", sized(kText, 1, 14)},
    {4, "3.6", "Its name or address has changed since the last return", business_details::kNameOrAddressChanged},
    {kCommenced, "3.9 2001:3.7", "Date it began, if in recent years", kDate},
    {kCeased, "3.10 2001:3.8", "Date it ceased, if in this year", kDate},
    {kSpecialArrangements, "- 2001:3.9", "Special arrangements for its kind of trade apply", kTick},

    heading("The accounting period"),
    {kStart, "3.4", "First day", kDate},
    {kEnd, "3.5", "Last day", kDate},
    {kOnLastReturn, "- 1998:3.5A 2001:3.10", "The accounts stand on another return, so their boxes are empty", kTick},
    {kLeavesGap, "3.7 2001:3.11", "The accounts don't begin where the last ones ended", kTick},
    {6, "3.8 1998:3.8A 1999:-", "Special arrangements for the change to the current-year basis apply",
     business_details::kBox3_8},
    {kDateChanged, "- 1998:3.8B 1999:3.8A 2001:3.12", "The accounting date has changed", kTick},
    {kDateChangedAgain, "- 1998:3.8C 1999:3.8B 2001:3.13", "It is a second or further change", kTick},
};

bool IsAboutOneYear(const Period& days) {
  return 358 <= days.end - days.start && days.end - days.start <= 372;
}

bool accounting_date_changed(const TradeAccounts& accounts, const TradeDates& dates) {
  const Period& days = accounts.period;
  if (accounts.accounting_date_changed_for_good) return true;
  if (accounts.counts_as_twelve_months && IsAboutOneYear(days)) return false;
  return !IsTwelveMonthPeriod(days) && days.start != dates.commenced && days.end != dates.ceased;
}

void FillSECommenceCeaseDates(Boxes& boxes, const SoleTradeYear& year) {
  constexpr int kLastYearOfOldTrades = 1994;
  const int tax_year = year.tax_year();
  if (year.dates.commenced > tax_year_end(tax_year < 1999 ? kLastYearOfOldTrades : tax_year - 3))
    boxes.date(kCommenced, year.dates.commenced);
  if (year.dates.ceased != kNoDate && tax_year_of(year.dates.ceased) == tax_year)
    boxes.date(kCeased, year.dates.ceased);
}

void FillSEBusinessDetails(Boxes& boxes, const Trade& trade) {
  const auto business = PersonalTax::Data::description_of_trade(trade.client(), trade.number());
  const std::string description = business.get_Description();
  boxes.text(kName, trade.name());
  boxes.text(kDescription, description.empty() ? trade.name() : description);
  if (!business.get_Address().empty() || !business.get_Postcode().empty()) {
    boxes.text(kAddress, business.get_Address());
    boxes.text(kPostcode, business.get_Postcode());
  } else {
    ADDRESS_BLOCK home;  // where the client then works
    GetContactAddress(trade.client(), home);
    boxes.text(kAddress, JoinAddressText(home));
    boxes.text(kPostcode, home.postcode);
  }
}

}  // namespace

constexpr Rows kBusinessRows = kRows;

void fill_business(Boxes& boxes, const PageSet& set) {
  FillSEBusinessDetails(boxes, set.year.trade);
  FillSECommenceCeaseDates(boxes, set.year);
  boxes.date(kStart, set.figures.period.start);
  boxes.date(kEnd, set.figures.period.end);
  boxes.copy(set.details);
  boxes.tick(kSpecialArrangements, set.entered.get_SpecialArrangements());
  boxes.tick(kOnLastReturn, set.SEFiguresSuppressed() || (set.is_last && set.year.periods_excluded));
  boxes.tick(kLeavesGap, set.details.letter(business_details::kFollowsLastAccounts) == 'N');
  boxes.tick(kDateChanged, accounting_date_changed(set.figures, set.year.dates));
  boxes.tick(kDateChangedAgain, set.figures.accounting_date_changed_again);
}

}  // namespace quay::forms::self_employment
