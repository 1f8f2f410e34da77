#pragma once

#include <vector>

#include "host/entries/entry_records.h"
#include "host/mistakes/file_mistakes.h"
#include "host/reading/json_text.h"

namespace quay {

// What a client file says of trades. A trade and its accounts belong to the client; a year's claims find it by name.
// While the entries of one are read, ClientImport::trade has its involvement.
std::vector<FactKeeper> trade_fact_keepers();

// The business that a client file has under that name, or had before it got another; null when there is none. `list` is
// "trades" or "partnerships".
const JsonValue* find_business(const JsonValue& client, const char* list, const std::string& name);

// From the first to the last of a trade. Those of a bare accounting date don't count.
Period days_of_accounts(const PersonalTax::Data::TradeData& trade);

// A year after a trade's end may say its part of a change of basis, and nothing else. For a year that is stored.
void check_ended_trades(const JsonValue& year, ClientImport& import, FileMistakes& mistakes);

// Notes what looks like a business of the practice under a new name, which would be taxed twice.
void check_trade_names(const JsonValue& client, const ClientImport& import, FileMistakes& mistakes);

}  // namespace quay
