#include "prepare/employment/company_cars.h"

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"

namespace quay {
namespace {

CompanyCar car_from(const Record& record) {
  CompanyCar car;
  car.is_van = record.yes(227);
  car.first_registered = record.integer(202);
  car.price = record.amount(212) + record.amount(214);
  car.paid_towards_price = record.amount(215);
  if (record.integer(205) != 0) car.fuel = static_cast<CarFuel>(record.integer(205));
  car.engine_cc = record.integer(203);
  car.co2 = record.integer(204);
  car.electric_range_miles = record.integer(210);
  car.available_from = record.integer(207);
  car.available_until = record.integer(208);
  car.days_unavailable = record.integer(209);
  car.paid_for_private_use = record.amount(216);
  car.has_private_fuel = record.yes(206);
  car.fuel_until = record.integer(225);
  car.business_miles = record.integer(220);
  car.is_second_car = record.yes(222);
  return car;
}

void warn_of_missing_detail(const Record& record, const std::string& missing) {
  std::string name = record.text(200);
  if (name.empty()) name = record.text(201);
  excep_save(
      kTaxReturnWarning, kNoKind,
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
