#pragma once

#include <nlohmann/json.hpp>

#include "host/entries/entry_records.h"

namespace quay {

// What a client file says of the client's tax account.

// The payments on account of the year, due by 31 January and 31 July, and what was paid of them. What the account has
// of them already is corrected.
std::int32_t store_payments_on_account(ClientImport& import, const nlohmann::json& facts);

void store_no_payments_on_account(const PMCO_INT_REF& client, int tax_year);
// When the file no longer tells of them, those count that a print of the year before has asked for, if there was one.
void withdraw_payments_on_account(const PMCO_INT_REF& client, int tax_year);

// The claim, made with the year's return, to pay less on account of the next.
std::int32_t store_payments_claim(ClientImport& import, const nlohmann::json& facts);
void remove_payments_claim(const PMCO_INT_REF& client, int tax_year);

}  // namespace quay
