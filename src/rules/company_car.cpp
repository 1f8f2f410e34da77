#include "rules/company_car.h"

#include <algorithm>
#include <limits>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

#include "platform/money/money.h"

namespace quay {
namespace {

using nlohmann::json;

const std::string kFigures = "company_car.";

bool registered_before(const CompanyCar& car, DayNumber day) {
  return car.first_registered != kNoDate && car.first_registered < day;
}

bool is_four_years_old(const CompanyCar& car, int tax_year) {
  return car.first_registered != kNoDate && add_years(car.first_registered, 4) <= tax_year_end(tax_year);
}

// Of rows {from, to, figure}. Nothing when the row has none.
std::optional<double> figure_in_ranges(const json& rows, int value) {
  value = std::max(value, 0);
  for (const json& row : rows) {
    if (value < row[0] || (!row[1].is_null() && value > row[1])) continue;
    return row[2].is_null() ? std::nullopt : std::optional(row[2].get<double>());
  }
  return std::nullopt;
}

// An engine without a size, such as a rotary one, counts as the largest.
double figure_by_engine(const json& rows, int engine_cc) {
  return figure_in_ranges(rows, engine_cc <= 0 ? std::numeric_limits<int>::max() : engine_cc).value();
}

const json& table_for(const CompanyCar& car, const json& tables) {
  if (tables.contains("all")) return tables["all"];
  const bool older = registered_before(car, date_to_int(6, 4, 2020));
  return tables.at(older ? "registered_before_6_april_2020" : "registered_from_6_april_2020");
}

const json& emissions_table(const CompanyCar& car, const RatesData& rates) {
  return table_for(car, rates.group(kFigures + "co2_g_km_from_to_and_percent"));
}

double emissions_percentage(const CompanyCar& car, const RatesData& rates) {
  if (const auto percentage = figure_in_ranges(emissions_table(car, rates), car.co2)) return *percentage;
  const json& by_range = rates.group(kFigures + "electric_range_miles_from_to_and_percent_for_1_to_50_g_km");
  return figure_in_ranges(table_for(car, by_range), car.electric_range_miles).value();
}

double reduction_points(const RatesData& rates, const std::string& fuel) {
  return rates.find_figure(kFigures + "alternative_fuel_reduction_points." + fuel).value_or(0);
}

bool emissions_count(const RatesData& rates) {
  return rates.group(kFigures + "by_business_mileage").is_null();
}

bool registered_before_1998(const CompanyCar& car) {
  return registered_before(car, date_to_int(1, 1, 1998));
}

double basic_percentage(const CompanyCar& car, const RatesData& rates) {
  const json& by_engine =
      rates.group(kFigures + (registered_before_1998(car) ? "registered_before_1998_engine_cc_from_to_and_percent"
                                                          : "no_co2_figure_engine_cc_from_to_and_percent"));
  if (car.fuel == CarFuel::kElectric) {
    const bool as_smallest_engine = reduction_points(rates, "electric_only") > 0;
    return as_smallest_engine ? by_engine[0][2].get<double>() : emissions_percentage(car, rates);
  }
  if (registered_before_1998(car) || car.co2 <= 0) return figure_by_engine(by_engine, car.engine_cc);
  return emissions_percentage(car, rates);
}

double diesel_supplement(const CompanyCar& car, const RatesData& rates) {
  constexpr int kFirstYearOfDrivingEmissions = 2019;
  const bool clean_cars_escape =
      !rates.group(kFigures + "diesel_supplement_not_for").is_null() &&
      (rates.tax_year() >= kFirstYearOfDrivingEmissions || registered_before(car, date_to_int(1, 1, 2006)));
  if (car.fuel == CarFuel::kCleanDiesel && clean_cars_escape) return 0;
  return rates.figure(kFigures + "diesel_supplement_percent");
}

// Until 2006 hybrids and cars that run on gas gained more, the less they emitted.
double extra_reduction(const CompanyCar& car, const RatesData& rates) {
  const int threshold = emissions_table(car, rates)[0][1].get<int>() - 4;
  if (car.co2 <= 0 || car.co2 >= threshold) return 0;
  const int full_steps = (threshold - car.co2) / 20;
  return full_steps *
         reduction_points(rates, "extra_point_for_hybrid_and_gas_per_full_20_g_km_below_the_15_percent_threshold");
}

double alternative_fuel_reduction(const CompanyCar& car, const RatesData& rates) {
  constexpr int kFirstLowEmissionYear = 2009, kLowEmission = 120;
  if (rates.tax_year() >= kFirstLowEmissionYear && car.co2 > 0 && car.co2 <= kLowEmission) return 0;
  switch (car.fuel) {
    case CarFuel::kHybrid:
      return reduction_points(rates, "hybrid") + extra_reduction(car, rates);
    case CarFuel::kGas:
      return reduction_points(rates, "gas_or_bi_fuel") + extra_reduction(car, rates);
    case CarFuel::kConvertedToGas:
      return reduction_points(rates, "converted_to_gas");
    case CarFuel::kBioethanol:
      return reduction_points(rates, "e85");
    case CarFuel::kElectric:
      return reduction_points(rates, "electric_only");
    default:
      return 0;
  }
}

bool runs_on_diesel(const CompanyCar& car) {
  return car.fuel == CarFuel::kDiesel || car.fuel == CarFuel::kCleanDiesel;
}

double percentage_by_emissions(const CompanyCar& car, const RatesData& rates) {
  double percentage = basic_percentage(car, rates);
  if (registered_before_1998(car)) return percentage;
  percentage += runs_on_diesel(car) ? diesel_supplement(car, rates) : -alternative_fuel_reduction(car, rates);
  return std::min(percentage, rates.figure(kFigures + "maximum_percent"));
}

// A second car counts one band lower.
double percentage_by_business_miles(const CompanyCar& car, const RatesData& rates, double part_of_year) {
  static const char* const kBands[] = {"under_2500_business_miles_percent", "from_2500_to_17999_business_miles_percent",
                                       "from_18000_business_miles_percent"};
  const std::string by_miles = kFigures + "by_business_mileage.";
  int band = car.business_miles >= 18000 * part_of_year ? 2 : car.business_miles >= 2500 * part_of_year ? 1 : 0;
  if (car.is_second_car && band > 0) --band;
  const double percentage = rates.figure(by_miles + kBands[band]);
  if (!is_four_years_old(car, rates.tax_year())) return percentage;
  return percentage * (1 - rates.figure(by_miles + "reduction_for_cars_four_years_old_percent") / 100);
}

struct Days {
  int of_year = 0;
  int unavailable = 0;
  int without_fuel = 0;  // since it was withdrawn
};

Days count_days(const CompanyCar& car, const RatesData& rates) {
  const DayNumber year_start = tax_year_start(rates.tax_year()), year_end = tax_year_end(rates.tax_year());
  const DayNumber from = std::max({car.available_from, car.first_registered, year_start});
  const DayNumber until = car.available_until == kNoDate ? year_end : std::min(car.available_until, year_end);
  const int whole_year = year_end - year_start + 1;
  Days days;
  days.of_year = emissions_count(rates) ? whole_year : 365;
  days.unavailable = std::clamp(whole_year - std::max(until - from + 1, 0) + car.days_unavailable, 0, whole_year);
  if (car.fuel_until != kNoDate) days.without_fuel = std::max(until - std::max(car.fuel_until, from - 1), 0);
  return days;
}

double without_days(double full_year, int days, int days_of_year) {
  return std::max(full_year - ttround(full_year * days / days_of_year, 0, kRoundUp), 0.0);
}

double van_benefit(const CompanyCar& car, const RatesData& rates) {
  const auto of_older_van = rates.find_figure(kFigures + "van_benefit_van_four_years_old");
  if (of_older_van && is_four_years_old(car, rates.tax_year())) return *of_older_van;
  const double benefit = rates.figure(kFigures + "van_benefit");
  if (car.fuel != CarFuel::kElectric) return benefit;
  return benefit * rates.find_figure(kFigures + "zero_emission_van_percent_of_van_benefit").value_or(100) / 100;
}

double taxable_price(const CompanyCar& car, const RatesData& rates) {
  constexpr double kMostPaidTowardsPrice = 5000;
  const double price = car.price - std::min(car.paid_towards_price, kMostPaidTowardsPrice);
  return std::clamp(price, 0.0, rates.find_figure(kFigures + "price_cap").value_or(std::max(price, 0.0)));
}

double fuel_benefit(const CompanyCar& car, const RatesData& rates, double percentage) {
  if (!car.has_private_fuel || car.fuel == CarFuel::kElectric) return 0;
  if (car.is_van) return rates.find_figure(kFigures + "van_fuel_benefit").value_or(0);
  if (const auto multiplier = rates.find_figure(kFigures + "fuel_benefit_multiplier")) {
    return *multiplier * percentage / 100;
  }
  const std::string scale = runs_on_diesel(car) ? "diesel" : "petrol";
  return figure_by_engine(rates.group(kFigures + "fuel_benefit_scale." + scale + "_engine_cc_from_to_and_amount"),
                          car.engine_cc);
}

bool ends_with_fuel(const CompanyCar& car, const RatesData& rates) {
  return car.is_van || !rates.group(kFigures + "fuel_benefit_multiplier").is_null();
}

}  // namespace

CarBenefit company_car_benefit(const CompanyCar& car, const RatesData& rates) {
  const Days days = count_days(car, rates);
  double percentage = 0;
  if (!car.is_van) {
    const double part_of_year = std::max(1 - static_cast<double>(days.unavailable) / days.of_year, 0.0);
    percentage = emissions_count(rates) ? percentage_by_emissions(car, rates)
                                        : percentage_by_business_miles(car, rates, part_of_year);
  }
  const double full_year = car.is_van ? van_benefit(car, rates) : taxable_price(car, rates) * percentage / 100;
  const double available = without_days(ttround(full_year, 0, kTruncate), days.unavailable, days.of_year);
  const int fuel_days = days.unavailable + (ends_with_fuel(car, rates) ? days.without_fuel : 0);
  const double fuel = ttround(fuel_benefit(car, rates, percentage), 0, kTruncate);
  return {ttround(std::max(available - car.paid_for_private_use, 0.0), 0, kTruncate),
          without_days(fuel, fuel_days, days.of_year)};
}

std::string_view missing_car_detail(const CompanyCar& car, const RatesData& rates) {
  const bool electric = car.fuel == CarFuel::kElectric;
  if (car.is_van) {
    const bool age_counts = !rates.group(kFigures + "van_benefit_van_four_years_old").is_null();
    return age_counts && car.first_registered == kNoDate ? "date of first registration" : "";
  }
  if (car.price <= 0) return "list price";
  if (car.first_registered == kNoDate) return "date of first registration";
  if (electric) return "";
  if (!emissions_count(rates)) return car.has_private_fuel && car.engine_cc <= 0 ? "engine size" : "";
  if (car.engine_cc <= 0 && (car.co2 <= 0 || registered_before_1998(car))) return "CO2 figure or engine size";
  const bool range_counts = car.co2 > 0 && !figure_in_ranges(emissions_table(car, rates), car.co2);
  return range_counts && car.electric_range_miles == 0 ? "electric range" : "";
}

}  // namespace quay
