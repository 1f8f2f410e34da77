#pragma once

#include <string>

#include "platform/records/record.h"
#include "records/fields/property.h"
#include "rules/figure_array.h"
#include "rules/property.h"
#include "store/property.h"
#include "taxdata/figure_places.h"

namespace quay {

using PropertyAllowances = FigureArray<PropertyAllowanceFigure, 10>;

// The client's share of what one UK property brings to the page, or several do. Nothing is rounded yet.
struct Letting {
  Record page{property_page::layout()};
  PropertyAllowances allowances;
  mm_buffer receipts;  // that the property allowance can cover

  Letting& operator+=(const Letting& other);
};

// With the property allowance or rent-a-room relief neither expenses nor private use count. Expenses that can't be
// deducted for another reason are left out with a warning.
Letting read_holiday_letting(const PersonalTax::Data::LetProperty& property, bool claims_allowance, int tax_year);
Letting read_other_letting(const PersonalTax::Data::LetProperty& property, bool claims_allowance, int tax_year);

// The exempt amount of rent-a-room relief stands in place of expenses (ITTOIA 2005 s793, s797), unless the room is
// taxed as an ordinary letting.
LettingCosts costs_of_room(const PersonalTax::Data::LetProperty& property, int tax_year);
void warn_of_costs_of_rooms(const LettingCosts& costs, const mm_buffer& exempt, int tax_year);

void warn_of_answers_for_another_kind(const Record& property);
// ITA 2007 s120 to s123, s127BA. Which expenses are agricultural isn't known here.
void warn_of_loss_that_may_not_qualify(const char* business, const mm_buffer& against_income,
                                       const mm_buffer& net_capital_allowances, bool is_on_cash_basis);
void warn_of_expense_left_out(const std::string& address, const mm_buffer& amount, const std::string& other_kind = "");

}  // namespace quay
