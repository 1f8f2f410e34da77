#pragma once

#include <cstdint>

#include "records/clients.h"
#include "taxdata/tax_data.h"

namespace quay {

// The run's part in capital gains. prepare/gains works them out, and the tax rules tax them.

// The step: leaves the records of the gains, and their summary in tax_data().
void StartCapitalAssetsComputation(const PMCO_INT_REF& client, int tax_year);

// Takes the annual exempt amount off the gains of the bands that it is set against.
void reduce_gains_by_exempt_amount(TaxData& figures);

// The summary as it now stands in tax_data(), back to its record. A client without gains has none.
void store_gains_summary(std::int32_t client_id, int tax_year);

// Writes the bands in which the gains are taxed, in place of earlier ones.
void write_gains_bands(std::int32_t client_id);

// Fills CgtGainsRecords and CgtTotalsRecord from the last run, for other modules.
void list_gains(TaxFigures& figures, std::int32_t client_id);

// Takes what is left of the current client's losses into the next year that the practice holds, unless that has its own
// figure.
void BringForwardCapitalLosses();

}  // namespace quay
