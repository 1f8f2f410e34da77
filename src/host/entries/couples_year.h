#pragma once

#include <cstdint>
#include <nlohmann/json.hpp>

#include "host/entries/entry_records.h"
#include "store/marriages.h"

namespace quay {

// The allowances that pass between partners in a tax year. What the file of either says holds for both; where the two
// files differ, the one that is imported last.

std::int32_t store_couples_year(ClientImport& import, const nlohmann::json& facts);

// Takes back what the client's file said.
void withdraw_couples_year(const PMCO_INT_REF& client, int tax_year);

// What the client's file said of the one marriage now holds of the other.
void move_couples_year(const PMCO_INT_REF& client, int tax_year, const PersonalTax::Data::MarriagesData& from,
                       const PersonalTax::Data::MarriagesData& to);

}  // namespace quay
