#pragma once

#include <string_view>

#include "platform/records/record.h"

namespace quay {

// Until tax year 2000 a return was refused when the tax on interest or dividends was above what the year's rate gives.
// A tax up to 50 pence too high is lowered; for a higher one the user is warned. Later years aren't checked.

enum class TaxedAmount { AfterTax, BeforeTax };
enum class TaxedIncome { Dividends, Interest };

// Of the fields of an area. The box is named in the warning.
void check_tax_limit(Record& area, std::string_view box, TaxedAmount kind, MoneyField amount, MoneyField tax,
                     TaxedIncome income);
// With a rate of the caller's own, in per cent.
void check_tax_limit(Record& area, std::string_view box, TaxedAmount kind, MoneyField amount, MoneyField tax,
                     double rate);

// The rate for interest or, in their own year 2000, for dividends.
double GetTaxLimitRate(int tax_year, TaxedIncome income);

}  // namespace quay
