#pragma once

#include "platform/money/money.h"

namespace quay {

// Most dividends from abroad came with a tax credit for some years: ITTOIA 2005 s397A.
bool foreign_dividends_have_tax_credit(int tax_year);

// A tenth, until 2017: ITEPA 2003 s575.
mm_buffer untaxed_part_of_foreign_pension(const mm_buffer& pension, int tax_year);

// Small foreign dividends and interest are declared on the main return; more of them need the foreign pages.
double foreign_dividends_on_main_return(int tax_year);  // up to this amount
double foreign_interest_on_main_return(int tax_year);

// Dividends and interest that count towards the limits, in two parts each, and UK taxes on them. 1 when the foreign
// pages are needed.
int DoWeTriggerForeignPages(int tax_year, double dividends, double interest, double tax_on_interest,
                            double uk_tax_on_dividends, double uk_tax_on_entity_dividends, double more_dividends,
                            double more_interest);

// Above the basic rate band. ITTOIA 2005 gave them that rate by mistake, and FA 2008 s68 took it away again.
constexpr bool remitted_dividends_have_upper_rate(int tax_year) {
  return 2006 <= tax_year && tax_year <= 2008;
}

}  // namespace quay
