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
    "uk_properties": {"address": "A", "rent": 800}, "minister": {"post": "Vicar", "stipend": 600},
    "residence": {"domiciled_in_uk": false}, "trades": {"name": "Joinery", "subcontractor_tax": 70})";

std::string businesses(int year) {
  const std::string dates = strprintf(R"("started": "%d-04-06", "accounts": {"from": "%d-04-06", "until": "%d-04-05")",
                                      year - 1, year - 1, year);
  return R"("trades": {"name": "Joinery", )" + dates + R"(, "turnover": 16000}}, "partnerships": [{"name": "Short", )" +
         dates + R"(, "profit": 3000}}, {"name": "Full", )" + dates + R"(, "profit": 2000, "uk_property": 100}}])";
}

TEST(EverySource, TheReturnOfEachYearEndsInTheTaxOfTheComputation) {
  for (int year = 1997; year <= 2007; ++year) {
    SCOPED_TRACE(year);
    PrintedReturn printed(year, kSources, businesses(year));
    for (const FormSection section :
         {kEmploymentPages, kShareSchemePages, kSelfEmploymentPages, kPartnershipFullPages, kPartnershipShortPages,
          kForeignPages, kTrustPages, kLloydsPages, kPropertyPages, kMinisterPages, kNonResidencePages})
      EXPECT_GT(printed.count(section), 0) << section << printed.answer.messages;

    const std::string computation =
        printed.program.run({"report", "tax-computation", "--client", "SMITH01", "--year", std::to_string(year)})
            .printed;
    std::smatch total;
    ASSERT_TRUE(std::regex_search(computation, total, std::regex("Total liability +£([0-9,.]+)"))) << computation;
    EXPECT_EQ(printed.box(kMainReturn, "18.3"), total.str(1));
  }
}

}  // namespace
}  // namespace quay
