#include "run/capital_gains.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "records/session_files.h"
#include "session/make_helper.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

constexpr std::int32_t kGainsAboveBasicBand = 65067, kAfterExemption = 65071, kForeignTaxCredit = 65062;

// Stands for the module that works gains out.
class GainsModule {
 public:
  explicit GainsModule(FieldValues summary) : summary_(record_of(fac_layout_65000_1359(), summary)) {
    capital_assets().compute_gains = [this] {
      if (succeeds) write_return_record(summary_, current_client().client_id, 100, current_client().tax_year);
      return succeeds;
    };
    capital_assets().list_gains = [](TaxFigures& figures) { figures.CgtTotalsRecord.income_losses_used = 5; };
  }
  ~GainsModule() { capital_assets() = {}; }
  bool succeeds = true;

 private:
  Record summary_;
};

TEST(CapitalGains, AreTaxedAfterTheExemptAmount) {
  TestHost host(2024);
  host.use_computation_file("tests/taxdata/computation_files/income_tax.xml");
  const GainsModule module({{kGainsAboveBasicBand, 10'000.0}, {kForeignTaxCredit, 40.0}});
  host.in_session([&] {
    EXPECT_EQ(host.compute(), 1);
    Record summary(fac_layout_65000_1359());
    EXPECT_TRUE(read_return_record(summary, TestHost::kClient, 100, 2024));
    EXPECT_EQ(summary.amount(kAfterExemption), 10'000 - 6'000);
    EXPECT_EQ(tax_data().CapitalGainsSummaryCopy.amount(kAfterExemption), 4'000);
    EXPECT_TRUE(tax_data().MainReturnFlagsCopy.yes(30060)) << "foreign tax on gains belongs on the foreign pages";
  });
}

TEST(CapitalGains, AFailureIsNoFigure) {
  TestHost host(2024);
  host.use_computation_file("tests/taxdata/computation_files/income_tax.xml");
  GainsModule module({});
  module.succeeds = false;
  host.in_session([&] { EXPECT_EQ(host.compute(), 0); });
}

TEST(CapitalGains, AreListedForOtherModules) {
  TestHost host(2024);
  host.use_computation_file("tests/taxdata/computation_files/income_tax.xml");
  const GainsModule module({});
  TaxFigures figures;
  EXPECT_EQ(GetGTaxData(&host.session, nullptr, "BAKER01", 2024, &figures), 1);
  EXPECT_EQ(figures.CgtTotalsRecord.income_losses_used, 5);
}

}  // namespace
}  // namespace quay
