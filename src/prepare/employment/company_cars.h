#pragma once

#include <cstdint>

#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "platform/records/record.h"
#include "rules/company_car.h"

namespace quay {

// What the company car or van of a year record, an employee's or a minister's, adds to the client's income. The user is
// warned of a car that lacks something that it takes.
CarBenefit CalcCompanyCarBenefit(const Record& car);

// Keeps the year's figures in a class of store/migration_results.h, for whoever takes the client over.
template <typename Access>
void keep_car_benefit(const mm_buffer& car, const mm_buffer& fuel, std::int32_t employment = 0) {
  constexpr int kFirstYear = 2020;
  if (GetFacsformYear() < kFirstYear) return;
  Access access(current_client().int_ref(), GetFacsformYear(), employment);
  const bool exists = access.Read();
  auto kept = access.get_Data();
  if (!is_positive(car) && !is_positive(fuel)) {
    if (exists) access.Delete();
  } else if (!is_equal(kept.GetCarBenefit(), car) || !is_equal(kept.GetFuelBenefit(), fuel)) {
    kept.SetCarBenefit(car);
    kept.SetFuelBenefit(fuel);
    access.Write(kept);
  }
}

}  // namespace quay
