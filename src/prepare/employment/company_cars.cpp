#include "prepare/employment/company_cars.h"

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "records/fields/employment.h"

namespace quay {
namespace {

using namespace company_vehicle;

CompanyCar car_from(const Record& record) {
  CompanyCar car;
  car.is_van = record.yes(kIsVan);
  car.first_registered = record.date(kFirstRegistered);
  car.price = record.amount(kListPrice) + record.amount(kAccessories);
  car.paid_towards_price = record.amount(kPaidTowardsPrice);
  if (record.integer(kFuel) != 0) car.fuel = static_cast<CarFuel>(record.integer(kFuel));
  car.engine_cc = record.integer(kEngineCc);
  car.co2 = record.integer(kCo2);
  car.electric_range_miles = record.integer(kElectricRange);
  car.available_from = record.date(kAvailableFrom);
  car.available_until = record.date(kAvailableUntil);
  car.days_unavailable = record.integer(kDaysUnavailable);
  car.paid_for_private_use = record.amount(kPaidForPrivateUse);
  car.has_private_fuel = record.yes(kHasPrivateFuel);
  car.fuel_until = record.date(kFuelUntil);
  car.business_miles = record.integer(kBusinessMiles);
  car.is_second_car = record.yes(kIsSecondCar);
  return car;
}

void warn_of_missing_detail(const Record& record, const std::string& missing) {
  std::string name = record.text(kMakeAndModel);
  if (name.empty()) name = record.text(kRegistration);
  warn_about_return(
      strprintf("Company car %s: the %s is missing, so the benefit may be wrong.\n", name.c_str(), missing.c_str()));
}

}  // namespace

CarBenefit CalcCompanyCarBenefit(const Record& record) {
  const CompanyCar car = car_from(record);
  const RatesData rates = GetRates(current_client().tax_year);
  const std::string missing(missing_car_detail(car, rates));
  if (!missing.empty()) warn_of_missing_detail(record, missing);
  return company_car_benefit(car, rates);
}

}  // namespace quay
