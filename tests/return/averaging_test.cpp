#include <gtest/gtest.h>

#include "platform/text/text.h"
#include "tests/return/filed_return.h"
#include "tests/return/hmrc_checks.h"

namespace quay {
namespace {

// In 2024 each pound between 12,570 and 50,270 bears 29%, in 2025 26%.
TEST(AveragingOnTheReturn, ShowsTheAdjustmentAndTheTaxOfEarlierYears) {
  const struct {
    int earlier_profit, profit;
    const char *adjustment, *total_due, *increase, *decrease;
  } cases[] = {{40000, 20000, "10000.00", "4531.80", "", "2900.00"},
               {20000, 40000, "-10000.00", "4531.80", "2900.00", ""},
               {40000, -3000, "20000.00", "1931.80", "", "5800.00"}};
  for (const auto& test : cases) {
    FilingPractice practice;
    practice.import({strprintf(R"({ "client": { "reference": "FARM01", "surname": "Field", "utr": "1234567895",
        "date_of_birth": "1970-01-01", "ni_number": "AB123456C", "trades": { "name": "Farm", "accounts": [
          { "from": "2023-04-06", "until": "2024-04-05", "profit": %d },
          { "from": "2024-04-06", "until": "2025-04-05", "cash_basis": false, "turnover": 50000,
            "expenses": { "wages": %d } } ] } },
        "years": { "2024": {}, "2025": { "trades": { "name": "Farm", "averaging": "two_years" } } } })",
                               test.earlier_profit, 50000 - test.profit)});
    const FiledReturn filed = practice.file("FARM01", 2025);
    ASSERT_TRUE(filed.is_done) << filed.messages;
    EXPECT_EQ(values_at(filed.xml, "SA103F/TaxableProfitOrLoss/AveragingAdjustment"), test.adjustment);
    EXPECT_EQ(values_at(filed.xml, "SA110/SelfAssessment/TotalTaxEtcDue"), test.total_due);
    EXPECT_EQ(values_at(filed.xml, "SA110/AdjustmentsToTaxDue/IncreaseInTaxFromAdjustmentToEarlierYears"),
              test.increase);
    EXPECT_EQ(values_at(filed.xml, "SA110/AdjustmentsToTaxDue/DecreaseInTaxFromAdjustmentToEarlierYears"),
              test.decrease);
    expect_no_hmrc_objections(filed.xml, 2025);
  }
}

TEST(AveragingOnTheReturn, ShowsAPartnersAdjustment) {
  const struct {
    int earlier_profit, profit;
    const char *adjustment, *taxable, *loss, *increase, *decrease;
  } cases[] = {{40000, 20000, "10000.00", "30000.00", "", "", "2900.00"},
               {20000, 40000, "-10000.00", "30000.00", "", "2900.00", ""},
               {40000, -3000, "20000.00", "20000.00", "3000.00", "", "5800.00"}};
  for (const auto& test : cases) {
    for (const bool full : {false, true}) {
      FilingPractice practice;
      practice.import({strprintf(R"({ "client": { "reference": "FARM01", "surname": "Field", "utr": "1234567895",
          "date_of_birth": "1970-01-01", "ni_number": "AB123456C",
          "partnerships": { "name": "Farm", "firm": { "utr": "1234567895" }, "accounts": [
            { "from": "2023-04-06", "until": "2024-04-05", "profit": %d },
            { "from": "2024-04-06", "until": "2025-04-05", "profit": %d, "cash_basis": false, "full_pages": %s } ] } },
          "years": { "2024": {}, "2025": { "partnerships": { "name": "Farm", "averaging": "two_years" } } } })",
                                 test.earlier_profit, test.profit, full ? "true" : "false")});
      const FiledReturn filed = practice.file("FARM01", 2025);
      ASSERT_TRUE(filed.is_done) << filed.messages;
      const std::string share = full ? "SA104F/ShareOf" : "SA104S/ShareOfPartnershipTradingOrProfessional";
      EXPECT_EQ(values_at(filed.xml, share + "Profits/AveragingAdjustment"), test.adjustment);
      EXPECT_EQ(values_at(filed.xml, share + "Profits/TotalTaxableBusinessProfits"), test.taxable);
      EXPECT_EQ(values_at(filed.xml, share + "Losses/AdjustedLossForYear"), test.loss);
      EXPECT_EQ(values_at(filed.xml, "SA110/AdjustmentsToTaxDue/IncreaseInTaxFromAdjustmentToEarlierYears"),
                test.increase);
      EXPECT_EQ(values_at(filed.xml, "SA110/AdjustmentsToTaxDue/DecreaseInTaxFromAdjustmentToEarlierYears"),
                test.decrease);
      expect_no_hmrc_objections(filed.xml, 2025);
    }
  }
}

}  // namespace
}  // namespace quay
