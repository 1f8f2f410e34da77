#include "host/entries/property_entries.h"

#include "records/fields/property.h"
#include "rules/property.h"

namespace quay {

void split_residential_finance_costs(Record& expense, int tax_year) {
  using namespace uk_property_expense;
  if (static_cast<PropertyExpense>(expense.integer(kCategory)) != PropertyExpense::kResidentialFinanceCosts) return;
  const mm_buffer costs = expense.money(kAmount);
  expense.set_money(kAmount, {});
  expense.set_money(kResidentialFinanceCosts, costs);
  expense.set_money(kRestrictedFinanceCosts, costs - deductible_finance_costs(costs, tax_year));
}

}  // namespace quay
