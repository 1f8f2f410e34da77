#pragma once

#include <string>
#include <vector>

#include "platform/records/record.h"
#include "records/fields/foreign.h"
#include "store/property.h"

namespace quay {

// The client's share of what one property abroad brings to the foreign property page, or several do.
struct ForeignLetting {
  Record page{foreign_property_page::layout()};
  mm_buffer uk_tax;
  std::vector<Record> properties;  // the page has the address of the first

  struct ExpenseLeftOut {
    std::string address;
    mm_buffer amount;
  };
  std::vector<ExpenseLeftOut> left_out;  // that can't be deducted in the year

  ForeignLetting& operator+=(const ForeignLetting& other);
  // Rounds the figures and works out the totals and the profit or loss. May be called again after a change.
  void total();
  mm_buffer result() const;  // negative for a loss
};

// With `only_receipts`, as under the property allowance, neither expenses nor private use count.
ForeignLetting read_foreign_letting(const PersonalTax::Data::LetProperty& property, bool only_receipts, int tax_year);

// Its lines that aren't empty, and the country.
std::vector<std::string> address_of_foreign_property(const Record& property, int tax_year);

}  // namespace quay
