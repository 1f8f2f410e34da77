#pragma once

#include "platform/suite/suite.h"

namespace quay {

// Whether the current client claims marriage allowance from a spouse whose own year, as the practice holds it, doesn't
// allow the gift. It computes that year, so the current client's own run comes after it.
bool spouse_cannot_give_allowance(Telemetry::TaxCalc::TriggerSourceId trigger);

}  // namespace quay
