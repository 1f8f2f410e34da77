#include <gtest/gtest.h>

#include "tests/support/printed_return.h"

namespace quay {
namespace {

constexpr const char* kProfitableYear = R"(
    "lloyds": {"syndicate_profits": 20000, "stop_loss_premiums": 700, "agents_commission": 300, "canadian_tax": 50,
               "loss_brought_forward": 1000},
    "lloyds_taxed_interest": [{"payer": "A", "net": 800, "tax_deducted": 200}],
    "lloyds_foreign_dividends": [{"payer": "B", "gross": 400, "foreign_tax": 60}],
    "lloyds_note": "Resigned")";

// 20,000 + 1,000 + 400 - 1,000 of expenses - 1,000 of losses - 110 of foreign tax
TEST(LloydsPages, EveryDesignLeadsToTheProfitThatIsTaxed) {
  for (const int year : {1997, 1999, 2000, 2003, 2007}) {
    SCOPED_TRACE(year);
    PrintedReturn printed(year, kProfitableYear);
    ASSERT_EQ(printed.count(kLloydsPages), 4) << printed.answer.messages;
    EXPECT_EQ(printed.filled(kLloydsPages, 1),
              "3L.2=800.00 3L.3=200.00 3L.4=1,000.00 3L.12=200.00 3L.13=1,000.00 3L.17=1,000.00");
    const std::pair<const char*, const char*> kBoxes[] = {{year < 2000    ? "3L.47"
                                                           : year == 2000 ? "3L.51A"
                                                                          : "3L.51",
                                                           "400.00"},
                                                          {"3L.55", "1,400.00"},
                                                          {"3L.60", "21,400.00"},
                                                          {"3L.72", "1,000.00"},
                                                          {"3L.82", ""},
                                                          {"3L.88", "20,400.00"},
                                                          {"3L.89", "1,000.00"},
                                                          {"3L.90", "110.00"},
                                                          {"3L.91", "19,290.00"},
                                                          {year < 2000 ? "3L.999" : "3L.95", "Resigned"}};
    for (const auto& [box, content] : kBoxes) EXPECT_EQ(printed.box(kLloydsPages, box), content) << box;
    const auto computation =
        printed.program.run({"report", "tax-computation", "--client", "SMITH01", "--year", std::to_string(year)});
    EXPECT_NE(computation.printed.find("19,290"), std::string::npos) << computation.printed;
  }
}

TEST(LloydsPages, UnitTrustsStandBeforeNationalSavingsIn1997) {
  const char* funds = R"("lloyds_national_savings": {"name": "Bonds", "amount": 70},
      "lloyds_unit_trust_interest": {"payer": "A", "gross": 100, "tax_deducted": 20})";
  EXPECT_EQ(PrintedReturn(1997, funds).filled(kLloydsPages, 1),
            "3L.8=70.00 3L.5=80.00 3L.6=20.00 3L.7=100.00 3L.12=20.00 3L.13=170.00 3L.17=170.00");
  EXPECT_EQ(PrintedReturn(1998, funds).box(kLloydsPages, "3L.5"), "70.00");
}

TEST(LloydsPages, TheAgentsCommissionAndOldInterestHaveTheirBoxes) {
  const std::string words = R"("lloyds": {"syndicate_profits": 9000, "agents_commission": 1500},
      "lloyds_untaxed_interest": {"payer": "A", "gross": 1000)";
  const PrintedReturn first(1997, words + R"(, "prior_year_income": 500})");
  EXPECT_EQ(first.box(kLloydsPages, "3L.1"), "750.00");
  EXPECT_EQ(first.box(kLloydsPages, "3L.68A"), "1,500.00");
  const PrintedReturn next(1998, words + "}");
  EXPECT_EQ(next.box(kLloydsPages, "3L.1"), "1,000.00");
  EXPECT_EQ(next.box(kLloydsPages, "3L.68A"), "1,500.00");
}

TEST(LloydsPages, ALossTakesTheForeignTaxWithIt) {
  const PrintedReturn printed(2002, R"("lloyds_first_line": "Member 12345",
      "lloyds": {"syndicate_losses": 5000, "united_states_tax": 100, "loss_against_income": 2000})");
  EXPECT_EQ(printed.filled(kLloydsPages, 1), "Member=Member 12345");
  EXPECT_EQ(printed.filled(kLloydsPages, 4),
            "3L.82=5,000.00 3L.83=100.00 3L.84=5,100.00 3L.85=2,000.00 3L.87=3,100.00 3L.93=2,000.00");
}

TEST(LloydsPages, DividendsOf2000StandApartByTheirDate) {
  const PrintedReturn printed(2000, R"("lloyds_dividends": [{"amount": 800, "tax_credit": 200, "paid": "1999-02-01"},
                                                            {"amount": 90, "tax_credit": 10, "paid": "1999-06-01"}])");
  EXPECT_EQ(printed.box(kLloydsPages, "3L.20A"), "1,000.00");
  EXPECT_EQ(printed.box(kLloydsPages, "3L.20"), "100.00");
  EXPECT_EQ(printed.box(kLloydsPages, "3L.55"), "1,100.00");
}

}  // namespace
}  // namespace quay
