#pragma once

#include <nlohmann/json.hpp>

#include "host/entries/entry_records.h"
#include "host/reading/json_text.h"

namespace quay {

// What a client file says of an employer.
std::int32_t store_employment(ClientImport& import, const nlohmann::json& facts);

// Or, from 2026, a close company's directorship that the year's file names: that must be told even without pay.
bool has_income(PersonalTax::Data::KnownEmployments& known, const PersonalTax::Data::InvolvementData& employment,
                int tax_year);

// The dates of an employment hold for all years. Income of a year outside them would go untaxed, and nobody would
// notice: then it throws ClientFileError.
void check_employments(const JsonValue& client_said, const PMCO_INT_REF& client);

}  // namespace quay
