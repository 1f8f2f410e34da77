#pragma once

#include <string>
#include <vector>

#include "records/clients.h"

// What the practice lacks for the trades and partnerships of a client's year. Ask once the earlier years have passed
// their amounts on.

namespace quay {

struct MissingTradeFacts {
  std::vector<std::string> accounts;  // without them the year's tax would leave out a profit: it has no figures
  std::vector<std::string> doubts;    // such as amounts of earlier years that nobody entered and none of them supplies
};
MissingTradeFacts missing_trade_facts(const PMCO_INT_REF& client, int tax_year);

// After a run: of a claim against income that is larger than the income, and of losses that Class 4 is still to have.
void warn_of_wasted_losses();

}  // namespace quay
