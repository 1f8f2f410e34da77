#pragma once

#include "prepare/brought_forward.h"

namespace quay {

extern const CarriedAmount kForeignPropertyLosses, kForeignFinanceCosts;

}  // namespace quay
