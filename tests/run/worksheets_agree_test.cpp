#include <gtest/gtest.h>

#include "run/computation_run.h"
#include "tests/support/clients.h"
#include "tests/support/test_host.h"
#include "worksheets/results.h"

namespace quay {
namespace {

constexpr struct {
  const char* reference;
  const char* year;  // of the client file
  double total_income, taxable_income;
} kClients[] = {
    {"EMPLOYEE", R"("employments": { "employer": "A", "pay": 40000, "tax_deducted": 5486 })", 40000, 27430},
    {"PENSIONER", R"("state_pension": { "amount": 9500 }, "pensions": { "payer": "A", "gross": 12000 })", 21500, 8930},
    {"INVESTOR", R"("uk_interest": { "payer": "A", "gross": 9500 }, "uk_dividends": { "amount": 22500 })", 32000,
     19430},
    {"ALLOFIT",
     R"("employments": { "employer": "A", "pay": 95000 }, "pensions": { "payer": "A", "gross": 5000 },
        "uk_interest": { "payer": "A", "gross": 4000 }, "uk_dividends": { "amount": 6000 })",
     110000, 102430},
    {"UNIONIST",
     R"("employments": { "employer": "A", "pay": 110000 },
        "death_benefit_payments": { "kind": "trade_union", "amount": 100 })",
     110000, 102330},
};

// Both work out the client's income, each by its own rules.
TEST(WorksheetsAndBoxes, AgreeOnTotalAndTaxableIncome) {
  for (const int year : {2024, 2025, 2026}) {
    TestHost host(year);
    for (const auto& client : kClients) {
      import_client_text(R"({ "client": { "surname": "Carter", "reference": ")" + std::string(client.reference) +
                         R"(" }, "years": { ")" + std::to_string(year) + "\": {" + client.year + "} } }");
    }
    host.in_session([&] {
      for (const auto& client : kClients) {
        SCOPED_TRACE(client.reference + std::string(" in ") + std::to_string(year));
        ASSERT_EQ(host.compute(client.reference), 1);
        IncomeResult worksheets;
        ASSERT_TRUE(read_result(worksheets));
        EXPECT_EQ(worksheets.total_income.amount, client.total_income);
        EXPECT_EQ(worksheets.taxable_income.amount, client.taxable_income);
        EXPECT_EQ(ComputedBoxValues().at("total income"), client.total_income);
        EXPECT_EQ(ComputedBoxValues().at("taxable income"), client.taxable_income);
      }
    });
  }
}

}  // namespace
}  // namespace quay
