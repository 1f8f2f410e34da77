#pragma once

#include "platform/records/record.h"
#include "rules/company_car.h"

namespace quay {

// What the company car or van of a year record (types 4 and 108) adds to the client's income. The user is warned of a
// car that lacks something that it takes.
CarBenefit CalcCompanyCarBenefit(const Record& car);

}  // namespace quay
