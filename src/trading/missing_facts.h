#pragma once

#include <string>
#include <vector>

#include "trading/trades.h"

// What the practice lacks for the trades and partnerships of a client's year. Ask once the earlier years have passed
// their amounts on.

namespace quay {

struct MissingTradeFacts {
  std::vector<std::string> accounts;  // without them the year's tax would leave out a profit: it has no figures
  std::vector<std::string> doubts;    // such as amounts of earlier years that nobody entered and none of them supplies
};
MissingTradeFacts missing_trade_facts(const PMCO_INT_REF& client, int tax_year);

// Whether the year's tax can be known, in short.
bool has_all_accounts(const PMCO_INT_REF& client, int tax_year);
bool is_taxed_with_accounts(const Trade& trade, int tax_year);

// Of a claim against income that is larger than the income, of losses that Class 4 is still to have, of Class 4 for
// a pensioner of unknown age or beside doubtful Class 1, and of a firm's rents beside a student loan.
void warn_of_trades_after_run();

}  // namespace quay
