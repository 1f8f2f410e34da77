#pragma once

#include <cstdint>

#include "platform/suite/suite.h"
#include "records/clients.h"
#include "trading/adjustments.h"

namespace quay {

// Computes the current client's year like RunFullComputation, and before it those of the client's earlier years that
// leave it a loss or another amount. They are computed anew each time, so a year's figures never depend on what was
// printed before. Claims to averaging are worked out on the way. False, with a message, when one of the years can't be
// computed. The adjustments are for the wanted year alone, and may be null.
bool run_after_earlier_years(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger);
// The same without a look at the year of a spouse, who may bar marriage allowance.
bool run_own_years(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger);
// Whether the year before may have asked for payments on account of this one that the tax account doesn't know. Ask it
// of the year that was computed last.
bool misses_payments_on_account(std::int32_t client_id, int tax_year);
// Whether it asks for some, as far as that run needed it. No other is made for this.
bool year_before_asks_for_payments(int tax_year);
// For whoever enters a 0 that the year before speaks against.
inline constexpr const char* kAdviceIfNoneWereAsked =
    "If HMRC asked for none, enter 0 for each of \"january\", \"july\", \"january_paid\" and \"july_paid\".";
// Whether the year may bring forward a loss or another amount, or leave one.
bool may_have_carried_amounts(const PMCO_INT_REF& client, int tax_year);
// Only the earlier years.
bool pass_on_earlier_years();

}  // namespace quay
