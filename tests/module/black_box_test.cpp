#include <gtest/gtest.h>

#include <algorithm>

#include "engine/client/current_client.h"
#include "session/environment.h"
#include "taxdata/tax_data.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

constexpr const char* kIncomeTaxRules = "tests/taxdata/computation_files/income_tax.xml";

std::size_t runs(const TestHost& host) {
  return static_cast<std::size_t>(std::count(host.screen.steps.begin(), host.screen.steps.end(), "100 Done"));
}

TEST(BlackBox, ComputesTheSelectedClientAsOftenAsAsked) {
  TestHost host(2024);
  host.use_computation_file(kIncomeTaxRules);
  host.put(24, 1, 0, {{950, "Loan to a friend"}});
  host.put(25, 1, 1, {{1000, 20'000.0}});
  PersonalTaxCalcBlackBox* box = PersonalTaxCalcBlackBoxFactory(&host.control);
  EXPECT_EQ(PersonalTaxCalcRunComputation(box, false), 0);
  EXPECT_EQ(tax_data().result(Result::kTotalLiability), 286);
  EXPECT_EQ(current_client().run_kind, kReportWindow);
  PersonalTaxCalcRunComputation(box, false);
  EXPECT_EQ(runs(host), 1u);
  PersonalTaxCalcRunComputation(box, true);
  EXPECT_EQ(runs(host), 2u);
  EXPECT_EQ(PersonalTaxCalcBlackBoxCleanup(box, &host.control), 0);
  EXPECT_EQ(vox_env, nullptr);
}

TEST(BlackBox, ComputesNothingWithoutAClient) {
  TestHost host(2024);
  host.selection = {};
  PersonalTaxCalcBlackBox* box = PersonalTaxCalcBlackBoxFactory(&host.control);
  EXPECT_EQ(PersonalTaxCalcRunComputation(box, true), 0);
  PersonalTaxCalcBlackBoxCleanup(box, &host.control);
  EXPECT_EQ(runs(host), 0u);
  EXPECT_EQ(host.screen.messages, std::vector<std::string>());
}

}  // namespace
}  // namespace quay
