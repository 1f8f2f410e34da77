#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "platform/records/record.h"
#include "records/clients.h"
#include "rules/gains/year_of_gains.h"

namespace quay {

// A credit for foreign tax is no more than what its gain adds to the year's tax. The gains that claim one are left out
// one after the other, the one with the highest foreign rate first: TIOPA 2010 s40.
//
// Cuts each gain_row to that, with a warning, and answers the sum of the credits; nothing when no gain claims one.
// `tax_on` is asked for the tax on a gains_page, before any credit.
std::optional<mm_buffer> limit_foreign_tax_credits_on_gains(const PMCO_INT_REF& client, int tax_year,
                                                            const std::function<double(const Record&)>& tax_on);

// Tells the disposals what the last run cut off their credits.
void read_credits_allowed(YearOfGains& year, std::int32_t client_id);

}  // namespace quay
