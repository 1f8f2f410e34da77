#include "prepare/foreign/foreign_life_policies.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "records/iterators.h"

namespace quay {

std::vector<ForeignLifePolicyGainLine> ReadForeignLifePolicyGains() {
  const CurrentClientContext& client = current_client();
  const double savings_rate = GetRates(client.tax_year).GetTaxPercents()[kSavingsRate];
  std::vector<ForeignLifePolicyGainLine> lines;
  WELD_PC policies(client.tax_year, client.client_id, 87, 88);
  while (policies.next_parent()) {
    ForeignLifePolicyGainLine line;
    while (policies.next_child()) {
      line.years = std::max(policies.parent().integer(7002), 1);
      line.company = policies.parent().text(7000);
      line.second_name = policies.parent().text(7001);
      const double gain = policies.child().amount(7051);
      line.gain += gain;
      if (!policies.child().yes(7052)) continue;
      line.has_notional_tax = true;
      line.notional_tax += gain * savings_rate / 100;
    }
    lines.push_back(line);
  }
  return lines;
}

}  // namespace quay
