#include "rules/rates.h"

#include <gtest/gtest.h>

#include <fstream>
#include <nlohmann/json.hpp>
#include <set>
#include <string>

namespace quay {
namespace {

TEST(Rates, GiveTheNumberedEntriesOfAYear) {
  const struct {
    TaxPercentEntry entry;
    double in_1998, in_2001, in_2011, in_2018, in_2024, in_2025;
  } cases[] = {
      {kBasicRate, 23, 22, 20, 20, 20, 20},
      {kHigherRate, 40, 40, 40, 40, 40, 40},
      {kAdditionalRate, 0, 0, 50, 45, 45, 45},
      {kHigherBand, 0, 0, 112600, 116500, 87440, 87440},
      {kBasicBand, 22000, 26880, 34960, 28500, 32700, 32700},
      {kStartingRate, 20, 10, 10, 0, 0, 0},
      {kStartingBand, 4100, 1520, 2440, 5000, 5000, 5000},
      {kOfficialLoanRate, 7.08, 6.25, 4, 2.5, 2.25, 2.25},
      {kGainsBasicBandRate, 23, 20, 18, 10, 10, 10},
      {kGainsHigherRate, 40, 40, 28, 20, 20, 20},
      {kStudentLoanPlan1Threshold, 0, 10000, 15000, 17775, 22015, 24990},
      {kScottishBandToHigherRate, 0, 0, 0, 26500, 31092, 31092},
      {kScottishBasicBand, 0, 0, 0, 0, 10956, 11685},
      {kScottishIntermediateBand, 0, 0, 0, 0, 17974, 17101},
      {kScottishHigherBand, 0, 0, 0, 0, 94048, 31338},
      {kScottishAdvancedBand, 0, 0, 0, 0, 0, 62710},
      {kCarriedInterestHigherRate, 40, 40, 18, 28, 28, 28},
  };
  for (const auto& expected : cases) {
    const std::pair<int, double> years[] = {{1998, expected.in_1998}, {2001, expected.in_2001},
                                            {2011, expected.in_2011}, {2018, expected.in_2018},
                                            {2024, expected.in_2024}, {2025, expected.in_2025}};
    for (const auto& [year, value] : years) {
      EXPECT_DOUBLE_EQ(GetRates(year).GetTaxPercents()[expected.entry], value)
          << "entry " << static_cast<int>(expected.entry) << " of " << year;
    }
  }
  EXPECT_EQ(GetRates(2017).GetTaxPercents()[kScottishRate], 10);
}

TEST(Rates, GiveAllowancesInsuranceAndTheRest) {
  const RatesData rates = GetRates(2025);
  EXPECT_EQ(rates.GetAllowances()[kPersonalAllowance], 12570);
  EXPECT_EQ(rates.GetAllowances()[kPersonalAllowance75], 12570);
  EXPECT_EQ(rates.GetAllowances()[kMarriedCouplesAllowance65], 11080);
  EXPECT_EQ(rates.GetAllowances()[kAgeRelatedIncomeLimit], 37000);
  EXPECT_EQ(GetRates(2003).GetAllowances()[kChildrensTaxCreditBirthAddition], 5200);
  EXPECT_EQ(rates.GetNICs()[kClass4MainRate], 6);
  EXPECT_EQ(rates.GetNICs()[kClass2FullYear], 179.4);
  EXPECT_EQ(rates.GetNICs()[kClass2FullYearShareFisherman], 213.2);
  EXPECT_EQ(GetRates(1998).GetNICs()[kClass1PrimaryThreshold], 3224);
  EXPECT_EQ(rates.GetMiscellaneous().rent_a_room_limit_shared, 3750);
  EXPECT_EQ(rates.GetMiscellaneous().annual_exempt_amount, 3000);
  EXPECT_EQ(rates.GetCO2RatesCount(), 25);
  EXPECT_EQ(rates.GetElectricMileageRatesCount(), 5);
}

// An entry whose source is misspelled or never exists would be 0 in every year.
TEST(Rates, HaveEveryEntryInSomeYear) {
  std::set<std::size_t> percents, allowances, nics;
  for (int year = GetMinTaxYear(); year <= GetMaxTaxYear(); ++year) {
    const RatesData rates = GetRates(year);
    const auto note = [](const auto& entries, std::set<std::size_t>& found) {
      for (std::size_t entry = 0; entry < entries.by_number().size(); ++entry) {
        if (entries.by_number()[entry] != 0) found.insert(entry);
      }
    };
    note(rates.GetTaxPercents(), percents);
    note(rates.GetAllowances(), allowances);
    note(rates.GetNICs(), nics);
  }
  EXPECT_EQ(GetMinTaxYear(), 1997);
  EXPECT_EQ(GetMaxTaxYear(), 2026);
  EXPECT_EQ(percents.size(), 46u);
  EXPECT_EQ(allowances.size(), 13u);
  EXPECT_EQ(nics.size(), 12u);
}

// In a file that was copied for the next year the old dates are easily left.
TEST(Rates, HaveDatesOfTheirOwnYear) {
  std::size_t dates = 0;
  for (int year = GetMinTaxYear(); year <= GetMaxTaxYear(); ++year) {
    const std::string first = std::to_string(year - 1) + "-04-06", last = std::to_string(year) + "-04-05";
    std::ifstream file("data/rates/" + std::to_string(year) + ".json");
    const nlohmann::json rates = nlohmann::json::parse(file), values = rates.flatten();
    for (const auto& [path, value] : values.items()) {
      const std::string text = value.is_string() ? value.get<std::string>() : "";
      if (text.size() != first.size() || text[4] != '-' || text[7] != '-') continue;
      EXPECT_TRUE(first <= text && text <= last) << year << ": " << path << " is " << text;
      ++dates;
    }
    EXPECT_EQ(rates.at("capital_gains").at("rates_by_date").back().at("to"), last);
  }
  EXPECT_GT(dates, 0u);
}

TEST(Rates, ReportAMissingFigureByName) {
  EXPECT_EQ(GetRates(2025).figure("company_car.van_benefit"), 3960);
  EXPECT_EQ(GetRates(2025).find_figure("company_car.price_cap"), std::nullopt);
  const auto message = [](int year, std::string_view path) -> std::string {
    try {
      GetRates(year).figure(path);
    } catch (const MissingRate& missing) {
      return missing.what();
    }
    return "";
  };
  EXPECT_EQ(message(2025, "company_car.price_cap"), "rates of 2025: there is no company_car.price_cap");
  EXPECT_EQ(message(2025, "company_car.pricecap"), "rates of 2025: the file doesn't list company_car.pricecap");
  EXPECT_EQ(message(2031, "company_car.price_cap"), "rates of 2031: there is no file");
}

TEST(Rates, AreCopiesOfTheCallersOwn) {
  RatesData rates = GetRates(2025);
  rates.GetAllowances()[kPersonalAllowance] = 0;
  EXPECT_EQ(GetRates(2025).GetAllowances()[kPersonalAllowance], 12570);
}

}  // namespace
}  // namespace quay
