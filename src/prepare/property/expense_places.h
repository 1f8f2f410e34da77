#pragma once

#include <optional>

#include "platform/records/numbered.h"
#include "rules/property.h"
#include "taxdata/figure_places.h"

namespace quay {

// Where a category of expenses goes on the UK property page.
struct ExpensePlaces {
  PropertyExpense category;
  MoneyField uk_holiday, eea_holiday;  // none: holiday lettings can't deduct it

  // Of other lettings. From 2008 the return tells their capital allowances kind by kind.
  MoneyField other;
  std::optional<PropertyAllowanceFigure> allowance = {};
  int first_tax_year = 0, last_tax_year = 9999;

  bool counts_for_other_lettings(int tax_year) const {
    return (other || allowance) && first_tax_year <= tax_year && tax_year <= last_tax_year;
  }
};

// An unknown category has no place at all.
ExpensePlaces places_of(PropertyExpense category);

}  // namespace quay
