#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "host/import/client_file.h"
#include "run/computation_run.h"
#include "taxdata/computation_file.h"
#include "taxdata/tax_computation.h"
#include "taxdata/tax_data.h"
#include "tests/support/clients.h"
#include "tests/support/numbered_figures.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

// Runs with the program's own rules, where several passes together find the tax.

TEST(OwnRules, FindTheTaxOverSeveralPasses) {
  constexpr const char* kLandlordAbroadWithALoanWrittenOff =
      R"("residence": { "uk_resident": false }, "uk_properties": { "address": "A", "rent": 40000 },
         "close_company_loans_written_off": { "amount": 50000 })";
  const struct {
    const char* name;
    int tax_year;
    const char* year;  // what the client file tells of it
    double total_liability;
  } cases[] = {
      {"a policy of five years with a gain of 50,000", 2024,
       R"("employments": { "employer": "Harbour Tools", "pay": 45000, "tax_deducted": 6486 },
          "life_policy_gains": { "company": "Blue Life", "gain": 50000, "years": 5, "tax_treated_as_paid": true })",
       4230},
      // 20% of the pension. The dividends owe no more than what counts as paid on them.
      {"a non-resident with a pension", 2025,
       R"("residence": { "uk_resident": false, "claims_personal_allowance": true },
          "pensions": { "payer": "Northern Pensions", "gross": 20000 },
          "uk_dividends": { "amount": 50000 }, "uk_interest": { "payer": "Northern Savings", "gross": 1000 })",
       4000},
      {"a non-resident whose allowance is worth more", 2025,
       R"("residence": { "uk_resident": false, "claims_personal_allowance": true },
          "pensions": { "payer": "Northern Pensions", "gross": 35000 },
          "uk_interest": { "payer": "Northern Savings", "gross": 1500 })",
       4586},
      // A loan written off is no disregarded income: 7,540 and 920 on the rent, 33.75% of 49,500
      {"a non-resident whose company wrote off a loan", 2025, kLandlordAbroadWithALoanWrittenOff, 25166.25},
      // 6,900 and 2,200 on the rent, 32.5% of 48,000
      {"such a loan before it had a box of its own", 2019, kLandlordAbroadWithALoanWrittenOff, 24700},
      // 7,000 and 2,000 on the rent, 32.5% of 55,556 with its credit of a tenth
      {"such a loan while it had a tax credit", 2012, kLandlordAbroadWithALoanWrittenOff, 21500.10},
      // Neither is jobseeker's allowance: 20% of 37,700 and 40% of 5,300
      {"a non-resident who was looking for work", 2025,
       R"("residence": { "uk_resident": false }, "uk_properties": { "address": "A", "rent": 40000 },
          "jobseekers_allowance": { "amount": 3000 })",
       9660},
      {"a non-resident with a student loan", 2025,
       R"("residence": { "uk_resident": false, "claims_personal_allowance": true }, "student_loan": "plan_2",
          "postgraduate_loan": true, "uk_properties": { "address": "A", "rent": 40000 })",
       5486},
      {"loans that were paid off in the year", 2025,
       R"("student_loan": "none", "postgraduate_loan": false, "employments": { "employer": "Harbour Tools", "pay": 40000,
          "tax_deducted": 5486, "student_loan_deducted": 300, "postgraduate_loan_deducted": 400 })",
       0},
      // 8,460 without an allowance, and the charge
      {"income left abroad for seven years", 2025,
       R"("residence": { "uk_resident": true, "claims_remittance_basis": true, "resident_7_of_9_years": true },
          "employments": { "employer": "Harbour Tools", "pay": 40000 })",
       38460},
      {"foreign tax below the tax on the same pay here", 2025,
       R"("employments": [ { "employer": "Harbour Tools", "pay": 45000, "tax_deducted": 6486 },
          { "employer": "Boulangerie", "pay": 15000, "foreign_tax": 4000, "claims_foreign_tax_relief": true } ])",
       946},
      {"foreign tax above it", 2025,
       R"("employments": [ { "employer": "Harbour Tools", "pay": 45000, "tax_deducted": 6486 },
          { "employer": "Boulangerie", "pay": 15000, "foreign_tax": 6000, "claims_foreign_tax_relief": true } ])",
       0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TestHost host(test.tax_year);
    import_client_text(R"({ "client": { "reference": "CARTER01", "surname": "Carter" }, "years": { ")" +
                       std::to_string(test.tax_year) + R"(": { )" + test.year + " } } }");
    host.in_session([&] {
      EXPECT_EQ(host.compute("CARTER01"), 1);
      EXPECT_NEAR(result_figure(9028), test.total_liability, 0.001);
    });
    EXPECT_EQ(host.screen.messages, std::vector<std::string>());
  }
}

// The clients of the sample practice
TEST(OwnRules, GiveTheSameInASecondPass) {
  for (const int tax_year : {2024, 2025, 2026}) {
    TestHost host(tax_year);
    std::set<std::string> imported;
    for (const auto& file : std::filesystem::directory_iterator("data/sample-practice")) {
      import_client_file(file.path(), imported);
    }
    int compared = 0;
    host.in_session([&] {
      for (const std::string& reference : imported) {
        SCOPED_TRACE(reference + " in " + std::to_string(tax_year));
        if (host.compute(reference) != 1) continue;
        const auto first = ComputedBoxValues();
        TaxComputation rules(computation_file_path(tax_year).value().string(), tax_year,
                             Telemetry::TaxCalc::kTaxComputation, figure_tables());
        rules.LoadComp();
        tax_data().ClearAccumulatedResults();
        tax_data().RerunFlag = true;
        rules.RunComputation();
        for (const TaxBox& box : *rules.GetBoxList()) EXPECT_EQ(box.value, first.at(box.name)) << box.name;
        ++compared;
      }
    });
    EXPECT_GT(compared, 5);
  }
}

}  // namespace
}  // namespace quay
