#pragma once

namespace quay {

// How the High Income Child Benefit Charge of the current client's year comes about. True when the report was written.
bool WriteChildBenefitChargeReport();

}  // namespace quay
