#pragma once

#include "platform/records/record.h"
#include "prepare/brought_forward.h"

namespace quay {

// Works out the lloyds_page. For a client who has any figure on it, it is written and copied into the tax figures. The
// loss that is left goes into the year's lloyds_losses.
void ComputeLloyds();

// What the member's personal funds at Lloyd's earned. All of it counts as profit of the underwriting: FA 1993 s171.
void ComputeLloydsBlock1(Record& page);  // UK interest
void ComputeLloydsBlock2(Record& page);  // UK dividends
void ComputeLloydsBlock3(Record& page);  // income from abroad, and the total of all three

extern const CarriedAmount kLloydsLosses;

}  // namespace quay
