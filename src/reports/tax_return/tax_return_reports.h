#pragma once

#include <cstdint>
#include <string>

#include "session/return_print.h"

namespace quay {

// The return of the current client and year, from 2008, which have just been computed. A return that is not produced
// says why, and leaves no file and nothing in the records.

// Writes HMRC's document, and prints its entries with the IRmark for the client to sign. True when all that was done.
bool WriteElectronicTaxReturn();
// Where the last one went, or else where it goes unless the host says otherwise.
std::string internet_return_file(std::int32_t client_id, int tax_year);

// Prints the entries that a return on paper has.
void ProducePdfTaxReturn(ReturnPrintSelection& selection);

}  // namespace quay
