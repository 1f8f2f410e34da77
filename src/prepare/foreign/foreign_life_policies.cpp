#include "prepare/foreign/foreign_life_policies.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/income/life_policy_gains.h"
#include "prepare/area_fields.h"
#include "prepare/savings/life_policies.h"
#include "records/fields/foreign.h"
#include "records/fields/main_return.h"
#include "records/fields/planner.h"
#include "records/iterators.h"
#include "rules/tax_years.h"

namespace quay {

std::vector<ForeignLifePolicyGainLine> ReadForeignLifePolicyGains() {
  const CurrentClientContext& client = current_client();
  const double percent = policy_notional_tax_percent(client.tax_year);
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
      line.notional_tax += gain * percent / 100;
    }
    lines.push_back(line);
  }
  return lines;
}

bool PrepareForeignLifePolicies(ForeignIncome& income) {
  constexpr PolicyBox kBox{kForeignNotes, ReturnPage::Foreign2, 34, true};
  const std::vector<ForeignLifePolicyGainLine> lines = ReadForeignLifePolicyGains();
  if (current_client().tax_year >= kFirstYearOfNewReturn) tax_data().ForeignLifePolicyGainLines = lines;
  std::vector<LifePolicyGainItem> policies;
  for (const ForeignLifePolicyGainLine& line : lines) {
    income.record.add(foreign_page::kPolicyGains, line.gain);
    income.record.add(foreign_page::kPolicyNotionalTax, line.notional_tax);
    policies.push_back(
        {line.years, line.has_notional_tax, line.notional_tax, line.gain, {}, line.company, line.second_name});
  }
  write_policy_notes(kBox, policies);
  income.record.set_integer(foreign_page::kPolicyYears, lines.size() == 1 ? lines.front().years : 0);
  MainReturnAreas& areas = main_return_areas();
  add_count(areas.main_return, main_return_page::kPolicyGainCount, static_cast<std::int32_t>(lines.size()));
  areas.planner.add(planner_page::kOtherIncome, income.record.money(foreign_page::kPolicyGains));
  return !lines.empty();
}

}  // namespace quay
