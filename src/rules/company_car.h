#pragma once

#include <string_view>

#include "platform/dates/dates.h"
#include "rules/rates.h"

namespace quay {

// What a company car or van, and its fuel for private use, add to an employee's income: list price times a percentage
// that the business miles decide until tax year 2002, and the CO2 emissions since. Vans have a fixed amount.

enum class CarFuel {
  kPetrol = 1,
  kDiesel = 2,
  kCleanDiesel = 3,  // meets Euro 4 until 2011, real driving emissions step 2 from 2019
  kElectric = 4,
  kHybrid = 5,
  kGas = 6,  // or gas and petrol, with the CO2 figure for gas
  kConvertedToGas = 7,
  kBioethanol = 8
};

struct CompanyCar {
  bool is_van = false;
  DayNumber first_registered = kNoDate;
  double price = 0;  // with accessories
  double paid_towards_price = 0;

  CarFuel fuel = CarFuel::kPetrol;
  int engine_cc = 0;
  int co2 = 0;  // 0: no approved figure
  int electric_range_miles = 0;

  DayNumber available_from = kNoDate;   // none: from the year's start, or a later registration
  DayNumber available_until = kNoDate;  // none: to its end
  int days_unavailable = 0;             // between the two, in spells of 30 days or more
  double paid_for_private_use = 0;

  bool has_private_fuel = false;
  DayNumber fuel_until = kNoDate;  // none: as long as the car

  int business_miles = 0;
  bool is_second_car = false;  // another one of the same time has more business miles
};

// In whole pounds, as on the employer's form.
struct CarBenefit {
  double car = 0;
  double fuel = 0;
};
CarBenefit company_car_benefit(const CompanyCar& car, const RatesData& rates);

// What the benefit can't be worked out without, in words. Empty when nothing is missing.
std::string_view missing_car_detail(const CompanyCar& car, const RatesData& rates);

}  // namespace quay
