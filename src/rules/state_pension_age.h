#pragma once

#include "platform/dates/dates.h"

namespace quay {

// The day from which a person can draw the state pension. No date for an unknown birthday.
DayNumber state_pension_date(bool woman, DayNumber born);

// Who was born on this day or later is too young for the tax year's winter payment.
DayNumber first_born_without_winter_payment(int tax_year);

}  // namespace quay
