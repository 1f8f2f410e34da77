#include <gtest/gtest.h>

#include <regex>
#include <string>

#include "platform/text/text.h"
#include "tests/support/printed_return.h"

namespace quay {
namespace {

constexpr const char* kSources = R"(
    "foreign_interest": {"payer": "A", "country": "France", "gross": 400, "foreign_tax": 40, "claims_foreign_tax_relief": true},
    "trust_income": {"trust": "A", "kind": "savings", "gross": 1000, "tax_deducted": 200}, "lloyds": {"syndicate_profits": 900},
    "employments": {"employer": "Mill", "pay": 20000, "tax_deducted": 3000}, "uk_interest": {"payer": "Bank", "gross": 500},
    "uk_dividends": {"amount": 900}, "share_schemes": {"scheme": "A", "kind": "unapproved", "event": "exercise", "amount": 700},
    "trades": {"name": "Joinery", "subcontractor_tax": 70}, "uk_properties": {"address": "1 Quay", "rent": 9000},
    "minister": {"post": "Vicar", "stipend": 1500}, "state_pension": {"amount": 2000}, "residence": {"domiciled_in_uk": false},
    "other_income": {"source": "A", "amount": 500, "expenses": 40}, )";

std::string sources(int year) {
  return kSources +
         strprintf(
             R"("disposals": {"asset": "A", "kind": "other", "date": "%d-01-10", "proceeds": 50000, "cost": 30000})",
             year) +
         (year == 2007 ? R"(, "pension_charges": {"lifetime_allowance_excess_lump_sum": 1000})" : "");
}

// Before 2000 the gains tax follows the total.
std::string tax_of_computation(PrintedReturn& printed, int year) {
  const std::string page =
      printed.program.run({"report", "tax-computation", "--client", "SMITH01", "--year", std::to_string(year)}).printed;
  std::smatch total;
  return std::regex_search(page, total, std::regex("(Total|Overall) liability +£([0-9,.]+)")) ? total.str(2) : page;
}

std::string businesses(int year) {
  const std::string dates = strprintf(R"("started": "%d-04-06", "accounts": {"from": "%d-04-06", "until": "%d-04-05")",
                                      year - 1, year - 1, year);
  return R"("trades": {"name": "Joinery", )" + dates + R"(, "turnover": 16000}}, "partnerships": [{"name": "Short", )" +
         dates + R"(, "profit": 3000}}, {"name": "Full", )" + dates + R"(, "profit": 2000, "uk_property": 100}}])";
}

TEST(EverySource, TheReturnOfEachYearEndsInTheTaxOfTheComputation) {
  for (int year = 1997; year <= 2007; ++year) {
    SCOPED_TRACE(year);
    PrintedReturn printed(year, sources(year), businesses(year));
    for (int section = kMainReturn; section <= (year == 2007 ? kPensionPages : kLloydsPages); ++section)
      EXPECT_GT(printed.count(static_cast<FormSection>(section)), 0) << section << printed.answer.messages;
    EXPECT_EQ(printed.box(kMainReturn, "18.3"), tax_of_computation(printed, year));
  }
}

TEST(EverySource, TheComputationRoundsAsTheReturnDoes) {
  // 3,292.95 less a tenth of 985.
  PrintedReturn parent(
      2000, R"("state_pension": {"amount": 19500}, "additional_personal_allowance": {"child": "A", "share": 50})");
  EXPECT_EQ(tax_of_computation(parent, 2000), "3,194.45");
}

TEST(EverySource, BeforeYear2000TheComputationEndsInThePennyOfTheWorkingSheet) {
  PrintedReturn groom(1997, R"("state_pension": {"amount": 20000})",
                      R"("date_of_birth": "1902-01-01", "marriage": {"spouse_surname": "B", "date": "1996-10-01"})");
  EXPECT_EQ(groom.box(kMainReturn, "18.3"), "3,558.31");
  EXPECT_EQ(tax_of_computation(groom, 1997), "3,558.31");
}

}  // namespace
}  // namespace quay
