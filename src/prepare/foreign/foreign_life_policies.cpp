#include "prepare/foreign/foreign_life_policies.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "records/fields/foreign.h"
#include "records/iterators.h"

namespace quay {

std::vector<ForeignLifePolicyGainLine> ReadForeignLifePolicyGains() {
  const CurrentClientContext& client = current_client();
  const double savings_rate = GetRates(client.tax_year).GetTaxPercents()[kSavingsRate];
  std::vector<ForeignLifePolicyGainLine> lines;
  WELD_PC policies(client.tax_year, client.client_id, foreign_policy::kRecord, foreign_policy_gain::kRecord);
  while (policies.next_parent()) {
    ForeignLifePolicyGainLine line;
    while (policies.next_child()) {
      line.years = std::max(policies.parent().integer(foreign_policy::kYears), 1);
      line.company = policies.parent().text(foreign_policy::kCompany);
      line.second_name = policies.parent().text(foreign_policy::kPolicy);
      const double gain = policies.child().amount(foreign_policy_gain::kGain);
      line.gain += gain;
      if (!policies.child().yes(foreign_policy_gain::kHasNotionalTax)) continue;
      line.has_notional_tax = true;
      line.notional_tax += gain * savings_rate / 100;
    }
    lines.push_back(line);
  }
  return lines;
}

}  // namespace quay
