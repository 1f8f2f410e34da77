#pragma once

namespace quay {

// What the year allows and relieves of the costs of loans on homes that are let, and what is carried forward. True when
// the report was written.
bool WriteResidentialFinanceCostsReport();

}  // namespace quay
