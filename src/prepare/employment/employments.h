#pragma once

#include <cstdint>

#include "engine/client/client_details.h"

namespace quay {

// The run's step for employments and directorships: one page for each with anything in the year,
// their totals in TaxData, and an income source for earnings whose foreign tax is to be relieved.
void PrepareEmploymentData();

// The employer's address, for the employment's page. False, with an empty one, when the address book has none.
inline bool LoadEmployerDetails(std::int32_t business, ADDRESS_BLOCK& address) {
  return GetContactAddress({PMCO_INT_REF::kBusiness, business}, address);
}

}  // namespace quay
