#pragma once

#include "platform/records/record.h"
#include "store/capital_assets.h"

namespace quay {

// A year of gains as the return has it.

Record gains_page_of(const PersonalTax::ClientGains& gains, int tax_year);
void write_disposal_rows(const YearOfGains& year, std::int32_t client_id, int tax_year);

// Where the return of its year counts a disposal. Land is other property with a count of its own.
enum class AssetClass { kListedShares, kUnlistedShares, kLand, kOther, kHomes, kCryptoassets };
AssetClass class_of(const Disposal& disposal);

// Of a disposal that was reported during the year: with a UK property return, and not a real time one.
bool is_in_property_return(const Disposal& disposal);

bool was_held_in_march_1982(const Disposal& disposal);

}  // namespace quay
