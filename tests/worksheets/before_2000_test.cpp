#include <gtest/gtest.h>

#include <random>
#include <string>
#include <vector>

#include "engine/output/warnings.h"
#include "tests/worksheets/worksheet_year.h"
#include "worksheets/before_2000/steps.h"

namespace quay {
namespace {

class WorkingSheets : public ::testing::Test {
 protected:
  std::vector<Warning> warnings_of(const WorkingSheetFigures& figures, double by_bands, double sa154, double sa151) {
    const std::size_t before = read_warnings().size();
    WorkingSheetSA151Record short_sheet;
    WorkingSheetSA154Record long_sheet;
    TaxByBandsRecord bands;
    short_sheet.income_tax = sa151;
    long_sheet.income_tax = sa154;
    bands.income_tax = by_bands;
    bands.gains_tax = 10;
    CheckComputationIntegrity(figures, short_sheet, long_sheet, bands);
    std::vector<Warning> warnings = read_warnings();
    warnings.erase(warnings.begin(), warnings.begin() + static_cast<std::ptrdiff_t>(before));
    return warnings;
  }

  WorksheetYear year_{1999};
};

TEST_F(WorkingSheets, WarnOfMoreThanAPoundBetweenThem) {
  EXPECT_TRUE(warnings_of({}, 1000, 1000.5, 1001).empty());
  const auto warnings = warnings_of({}, 1000, 1000.5, 1001.01);
  ASSERT_EQ(warnings.size(), 1u);
  EXPECT_EQ(warnings[0].text,
            "Computation integrity check:\n\nOryx has detected a difference in the tax due calculation.\n"
            "   £1000.00by oryx personal tax\n"
            "   £1000.50 by the Tax calculation worksheet(SA154) - Capital gains & lump sums etc\n"
            "   £1001.01 by the Tax calculation worksheet (SA151)\n"
            "Advice: fax the client's tax computation with this report to support.");
}

TEST_F(WorkingSheets, LeaveTheShortSheetOutAndCompareGainsWhenThereAreSome) {
  WorkingSheetFigures figures;
  figures.has_gains = figures.needs_long_sheet = true;
  const auto warnings = warnings_of(figures, 1000, 1000, 5000);
  ASSERT_EQ(warnings.size(), 1u);
  EXPECT_TRUE(warnings[0].text.starts_with("Capital gains computation integrity check"));
}

TEST_F(WorkingSheets, AgreeWithTheBandsOnAnyIncome) {
  std::mt19937 random(31);
  const auto some = [&](unsigned most) {
    return random() % 2 ? 0 : static_cast<double>(random() % (random() % 2 ? most : most / 8));
  };
  const ThreeRates rates(GetRates(1999));
  for (int client = 0; client < 5000; ++client) {
    GatheredYear year;
    IncomeAndGains& kinds = year.kinds;
    kinds.ordinary = some(40000);
    kinds.savings = some(30000);
    kinds.notional_savings = some(9000);
    kinds.pension_payments = some(4000);
    const bool is_simple = client % 3 == 0;
    if (!is_simple) {
      kinds.basic_rate_paid = some(9000);
      kinds.lump_sums = some(20000);
      year.figures.policy_gains = kinds.policy_gains = kinds.taxed_policy_gains = some(30000);
      kinds.policy_gain_slices = times(kinds.policy_gains, 0.25);
      kinds.gains = some(50000);
    }
    year.savings.savings = kinds.all_savings();
    year.figures.total_income =
        kinds.ordinary + kinds.basic_rate_paid + kinds.all_savings() + kinds.lump_sums + kinds.taxed_policy_gains;
    kinds.taxable_income = excess(year.figures.total_income, 4195 + some(9000));
    kinds.deficiency_relief = smaller(some(9000), excess(kinds.taxable_income, kinds.relieved_at_source()));

    double income_tax = 0, gains_tax = 0;
    for (const TaxBandRow& band : fill_tax_bands(kinds, rates)) {
      income_tax += band.tax_on_income().amount;
      gains_tax += band.tax_on_gains().amount;
      ASSERT_LE(band.income.amount, band.size + 0.001) << client;
    }
    const WorkingSheetSA154Record sa154 = ComputeWorkingSheetSA154(year, rates, {});
    ASSERT_NEAR(sa154.income_tax.amount, income_tax, 0.001) << client;
    ASSERT_NEAR(sa154.gains_tax.amount, gains_tax, 0.03) << client;
    if (is_simple) {
      ASSERT_NEAR(ComputeWorkingSheetSA151(year, rates).income_tax.amount, income_tax, 0.001) << client;
    }
  }
}

}  // namespace
}  // namespace quay
