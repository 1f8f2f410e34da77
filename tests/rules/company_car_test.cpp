#include "rules/company_car.h"

#include <gtest/gtest.h>

namespace quay {
namespace {

// Worked examples and tables that HMRC and others have published for the years.
TEST(CompanyCar, BenefitFollowsTheRulesOfTheYear) {
  using enum CarFuel;
  const DayNumber in_1994 = date_to_int(1, 6, 1994), in_2001 = date_to_int(1, 6, 2001),
                  in_2006 = date_to_int(1, 1, 2006), in_2019 = date_to_int(1, 6, 2019),
                  in_2020 = date_to_int(1, 6, 2020);
  const struct {
    const char* car;
    int tax_year;
    CompanyCar details;
    double benefit, fuel;
  } cases[] = {
      {"few business miles", 1998, {.price = 20000, .engine_cc = 1600, .has_private_fuel = true}, 7000, 1010},
      {"some business miles", 1999, {.price = 15000, .business_miles = 2500}, 3500, 0},
      {"most business miles, older",
       1999,
       {.first_registered = in_1994, .price = 18000, .business_miles = 18000},
       1400,
       0},
      {"some business miles, older",
       2000,
       {.first_registered = in_1994, .price = 20000, .business_miles = 12000},
       3750,
       0},
      {"second car", 2002, {.price = 20000, .business_miles = 18000, .is_second_car = true}, 5000, 0},
      {"diesel fuel", 2003, {.fuel = kDiesel, .engine_cc = 1900, .co2 = 150, .has_private_fuel = true}, 0, 2850},
      {"hybrid", 2004, {.price = 17000, .fuel = kHybrid, .co2 = 120}, 2040, 0},
      {"hybrid", 2007, {.price = 17000, .fuel = kHybrid, .co2 = 120}, 2040, 0},
      {"hybrid of low emission", 2009, {.price = 17000, .fuel = kHybrid, .co2 = 120}, 1700, 0},
      {"gas", 2004, {.price = 14500, .fuel = kGas, .co2 = 135}, 1885, 0},
      {"gas", 2007, {.price = 14500, .fuel = kGas, .co2 = 135}, 1885, 0},
      {"converted to gas", 2004, {.price = 15700, .fuel = kConvertedToGas, .co2 = 170}, 2669, 0},
      {"bioethanol", 2009, {.price = 17600, .fuel = kBioethanol, .co2 = 167}, 3344, 0},
      {"diesel", 2007, {.price = 15000, .fuel = kDiesel, .co2 = 119}, 2700, 0},
      {"diesel of low emission", 2009, {.price = 15000, .fuel = kDiesel, .co2 = 119}, 1950, 0},
      {"diesel of low emission", 2012, {.price = 15000, .fuel = kDiesel, .co2 = 119}, 1950, 0},
      {"diesel at the maximum", 2012, {.price = 20000, .fuel = kDiesel, .co2 = 217}, 7000, 0},
      {"early Euro 4 diesel",
       2007,
       {.first_registered = in_2001, .price = 15000, .fuel = kCleanDiesel, .co2 = 119},
       2250,
       0},
      {"later Euro 4 diesel",
       2007,
       {.first_registered = in_2006, .price = 15000, .fuel = kCleanDiesel, .co2 = 119},
       2700,
       0},
      {"Euro 4 diesel", 2012, {.first_registered = in_2001, .price = 15000, .fuel = kCleanDiesel, .co2 = 119}, 1950, 0},
      {"diesel", 2020, {.price = 25000, .fuel = kDiesel, .co2 = 120, .has_private_fuel = true}, 8000, 7712},
      {"diesel of step 2", 2020, {.price = 25000, .fuel = kCleanDiesel, .co2 = 120}, 7000, 0},
      {"older than CO2 figures",
       2004,
       {.first_registered = in_1994, .price = 10000, .fuel = kDiesel, .engine_cc = 1800},
       2200,
       0},
      {"without a CO2 figure", 2004, {.price = 10000, .fuel = kDiesel, .engine_cc = 1800}, 2800, 0},
      {"rotary engine", 2016, {.price = 10000}, 3700, 0},
      {"electric", 2010, {.price = 20000, .fuel = kElectric}, 1800, 0},
      {"electric", 2011, {.price = 20000, .fuel = kElectric}, 0, 0},
      {"electric", 2016, {.price = 20000, .fuel = kElectric}, 1000, 0},
      {"electric", 2025, {.price = 40000, .fuel = kElectric, .has_private_fuel = true}, 800, 0},
      {"electric", 2026, {.price = 40000, .fuel = kElectric}, 1200, 0},
      {"plug-in hybrid",
       2022,
       {.first_registered = in_2019, .price = 30000, .fuel = kHybrid, .co2 = 45, .electric_range_miles = 35},
       3600,
       0},
      {"newer plug-in hybrid",
       2022,
       {.first_registered = in_2020, .price = 30000, .fuel = kHybrid, .co2 = 45, .electric_range_miles = 35},
       3300,
       0},
      {"dear car", 2011, {.price = 100000, .co2 = 240}, 28000, 0},
      {"dear car", 2012, {.price = 100000, .co2 = 240}, 35000, 0},
      {"with a contribution", 2024, {.price = 35000, .paid_towards_price = 8000, .co2 = 100}, 7500, 0},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(testing::Message() << expected.car << " in " << expected.tax_year);
    const CarBenefit benefit = company_car_benefit(expected.details, GetRates(expected.tax_year));
    EXPECT_EQ(benefit.car, expected.benefit);
    EXPECT_EQ(benefit.fuel, expected.fuel);
  }
}

TEST(CompanyCar, CountsForTheDaysThatItWasAvailable) {
  const struct {
    int tax_year;
    CompanyCar details;
    double benefit, fuel;
  } cases[] = {
      {2004, {.price = 20000, .co2 = 150, .days_unavailable = 30, .paid_for_private_use = 100.50}, 2653, 0},
      {2004,
       {.price = 1000, .co2 = 180, .available_from = date_to_int(1, 7, 2003), .has_private_fuel = true},
       153,
       2203},
      {2005,
       {.price = 0,
        .co2 = 195,
        .available_from = date_to_int(1, 10, 2004),
        .has_private_fuel = true,
        .fuel_until = date_to_int(31, 1, 2005)},
       0,
       1213},
      {2008,
       {.is_van = true,
        .available_until = date_to_int(31, 12, 2007),
        .has_private_fuel = true,
        .fuel_until = date_to_int(30, 11, 2007)},
       2213,
       326},
      {2024, {.price = 20000, .co2 = 100, .available_until = date_to_int(5, 4, 2023), .has_private_fuel = true}, 0, 0},
      // 29% of the price and of 27,800, for the 187 days since it was new.
      {2025,
       {.first_registered = date_to_int(1, 10, 2024), .price = 40000, .co2 = 120, .has_private_fuel = true},
       5943,
       4130},
      {2000, {.price = 36500, .available_until = date_to_int(5, 10, 1999), .business_miles = 9100}, 2730, 0},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.tax_year);
    const CarBenefit benefit = company_car_benefit(expected.details, GetRates(expected.tax_year));
    EXPECT_EQ(benefit.car, expected.benefit);
    EXPECT_EQ(benefit.fuel, expected.fuel);
  }
}

TEST(CompanyCar, VansHaveFixedAmounts) {
  const struct {
    int tax_year;
    CarFuel fuel;
    double benefit, fuel_benefit;
  } cases[] = {{2000, CarFuel::kDiesel, 350, 0},
               {2006, CarFuel::kDiesel, 350, 0},
               {2019, CarFuel::kDiesel, 3350, 633},
               {2020, CarFuel::kElectric, 2058, 0},
               {2025, CarFuel::kElectric, 0, 0}};
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.tax_year);
    const CompanyCar van{
        .is_van = true, .first_registered = date_to_int(1, 6, 1995), .fuel = expected.fuel, .has_private_fuel = true};
    const CarBenefit benefit = company_car_benefit(van, GetRates(expected.tax_year));
    EXPECT_EQ(benefit.car, expected.benefit);
    EXPECT_EQ(benefit.fuel, expected.fuel_benefit);
  }
}

// Whatever a record holds: the run goes on.
TEST(CompanyCar, BenefitOfAnyCarIsAnAmount) {
  for (int year = GetMinTaxYear(); year <= GetMaxTaxYear(); ++year) {
    const RatesData rates = GetRates(year);
    for (int fuel = 0; fuel <= 9; ++fuel) {
      for (const int figure : {-1, 0, 1, 50, 121, 32767}) {
        const CompanyCar car{.price = 1000,
                             .fuel = static_cast<CarFuel>(fuel),
                             .engine_cc = figure,
                             .co2 = figure,
                             .electric_range_miles = figure,
                             .days_unavailable = -figure,
                             .has_private_fuel = true};
        const CarBenefit benefit = company_car_benefit(car, rates);
        EXPECT_TRUE(benefit.car >= 0 && benefit.car <= 370 && benefit.fuel >= 0)
            << year << " " << fuel << " " << figure;
        missing_car_detail(car, rates);
      }
    }
  }
}

TEST(CompanyCar, TellsWhatItsBenefitLacks) {
  CompanyCar car;
  const auto missing = [&](int tax_year) { return missing_car_detail(car, GetRates(tax_year)); };
  EXPECT_EQ(missing(2024), "list price");
  car.price = 20000;
  EXPECT_EQ(missing(2024), "date of first registration");
  car.first_registered = date_to_int(1, 6, 2019);
  EXPECT_EQ(missing(2024), "CO2 figure or engine size");
  EXPECT_EQ(missing(2002), "");
  car.co2 = 45;
  EXPECT_EQ(missing(2024), "electric range");
  EXPECT_EQ(missing(2020), "");
  car.fuel = CarFuel::kElectric;
  EXPECT_EQ(missing(2024), "");
}

}  // namespace
}  // namespace quay
