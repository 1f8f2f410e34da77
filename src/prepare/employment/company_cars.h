#pragma once

#include "platform/records/record.h"
#include "rules/company_car.h"

namespace quay {

// What the company car or van of a year record, an employee's or a minister's, adds to the client's income. The user is
// warned of a car that lacks something that it takes.
CarBenefit CalcCompanyCarBenefit(const Record& car);

}  // namespace quay
