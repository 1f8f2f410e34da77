#pragma once

#include "prepare/brought_forward.h"

namespace quay {

extern const CarriedAmount kUkPropertyLosses;
extern const CarriedAmount kEeaHolidayLettingLosses;
extern const CarriedAmount kUkPropertyFinanceCosts;

}  // namespace quay
